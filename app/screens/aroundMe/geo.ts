import type { MapBounds, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';

export type RadiusMetric = 'mi' | 'km';

export interface Radius {
  readonly value: number;
  readonly metric: RadiusMetric;
}

/** Rounded, as other apps of the company have them, so that all find the same records. */
const milesPerKilometre = 0.625;
const metresPerMile = 1610;

const earthRadius = 3959;
const radians = Math.PI / 180;
const haversine = (degrees: number) => Math.sin((degrees * radians) / 2) ** 2;

export const toMiles = ({ value, metric }: Radius): number => (metric === 'km' ? milesPerKilometre * value : value);

/** In miles. */
export function calculateDistanceBetweenTwoLatLongPoints(one: MapPoint, other: MapPoint): number {
  const narrowing = Math.cos(one.latitude * radians) * Math.cos(other.latitude * radians);
  const part = haversine(other.latitude - one.latitude) + narrowing * haversine(other.longitude - one.longitude);
  return 2 * earthRadius * Math.asin(Math.sqrt(part));
}

/** Miles from the middle of a map to its corners, so that a search by them finds all that is in sight. */
export function radiusOf({ north, south, east, west }: MapBounds): number {
  const middle = { latitude: (north + south) / 2, longitude: (east + west) / 2 };
  return calculateDistanceBetweenTwoLatLongPoints(middle, { latitude: south, longitude: west });
}

/** Metres that a pixel stands for at zoom 0, up to each latitude. */
const resolutions = [
  [20, 73551.136],
  [40, 59959.436],
  [60, 39135.742],
] as const;
const resolutionAtPoles = 13591.701;
const usualZoom = 11;

/** The least zoom at which the radius is at least as long as the map is wide. */
export function findZoomLevel(latitude: number, { value, metric }: Radius, screenWidth: number): number {
  if (screenWidth <= 0 || value <= 0) return usualZoom;
  const metres = value * (metric === 'km' ? 1000 : metresPerMile);
  const resolution = resolutions.find(([limit]) => Math.abs(latitude) <= limit)?.[1] ?? resolutionAtPoles;
  return Math.max(0, Math.ceil(Math.log2((resolution * screenWidth) / metres)));
}

/** From "latitude,longitude". Undefined for a record that has no place: the service may have zeros for that. */
export function readPoint(position: unknown): MapPoint | undefined {
  const [latitude, longitude] = typeof position === 'string' ? position.split(',').map(Number) : [];
  return latitude && longitude ? { latitude, longitude } : undefined;
}

/** The map names the pin of a point by this. Records share one exactly when it is the same. */
export const pinIdOf = ({ latitude, longitude }: MapPoint): string => `${latitude},${longitude}`;
