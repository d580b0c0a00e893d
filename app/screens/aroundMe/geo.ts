import type { MapBounds, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';

export type RadiusMetric = 'mi' | 'km';

export interface Radius {
  readonly value: number;
  readonly metric: RadiusMetric;
}

/** Rounded as in the company's other apps, so that all of them find the same records. */
const milesPerKilometre = 0.625;
const metresPerMile = 1610;

const earthRadiusInMiles = 3959;
const radiansPerDegree = Math.PI / 180;
const haversine = (degrees: number) => Math.sin((degrees * radiansPerDegree) / 2) ** 2;

export const toMiles = ({ value, metric }: Radius): number => (metric === 'km' ? milesPerKilometre * value : value);

/** Returns the distance in miles. */
export function calculateDistanceBetweenTwoLatLongPoints(one: MapPoint, other: MapPoint): number {
  const cosineProduct = Math.cos(one.latitude * radiansPerDegree) * Math.cos(other.latitude * radiansPerDegree);
  const haversineOfDistance =
    haversine(other.latitude - one.latitude) + cosineProduct * haversine(other.longitude - one.longitude);
  return 2 * earthRadiusInMiles * Math.asin(Math.sqrt(haversineOfDistance));
}

/**
 * Returns the miles from the center of a map to its corners. A search with this radius covers the whole visible area.
 */
export function radiusOf({ north, south, east, west }: MapBounds): number {
  const middle = { latitude: (north + south) / 2, longitude: (east + west) / 2 };
  return calculateDistanceBetweenTwoLatLongPoints(middle, { latitude: south, longitude: west });
}

/** Pairs of a maximum latitude and the map's resolution up to there, in meters per pixel at zoom 0. */
const resolutions = [
  [20, 73551.136],
  [40, 59959.436],
  [60, 39135.742],
] as const;
const resolutionAtPoles = 13591.701;
const defaultZoomLevel = 11;

/** Returns the lowest zoom at which the map isn't wider than the radius. */
export function findZoomLevel(latitude: number, { value, metric }: Radius, screenWidth: number): number {
  if (screenWidth <= 0 || value <= 0) return defaultZoomLevel;
  const metres = value * (metric === 'km' ? 1000 : metresPerMile);
  const resolution = resolutions.find(([limit]) => Math.abs(latitude) <= limit)?.[1] ?? resolutionAtPoles;
  return Math.max(0, Math.ceil(Math.log2((resolution * screenWidth) / metres)));
}

/** Reads "latitude,longitude". Undefined for a record without a position, which the service may return as zeros. */
export function readPoint(position: unknown): MapPoint | undefined {
  const [latitude, longitude] = typeof position === 'string' ? position.split(',').map(Number) : [];
  return latitude && longitude ? { latitude, longitude } : undefined;
}

/** Returns the id of the pin at this point. Records share a pin only if their positions are identical. */
export const pinIdOf = ({ latitude, longitude }: MapPoint): string => `${latitude},${longitude}`;
