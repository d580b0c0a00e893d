import type { MapBounds, MapPoint } from '../types.ts';

/** The visible part of a map. North is always at the top. */
export interface MapView extends MapPoint {
  readonly zoom: number;
}

export interface Pixels {
  readonly x: number;
  readonly y: number;
}

/** At lower levels, the vector map would shift to keep the poles hidden, and no longer match its pins. */
export const minZoom = 3;
export const maxZoom = 18;

/** Width of the world at zoom level 0, in pixels. */
const worldSize = 512;
/** Latitude at which the square of the projection ends. */
const maxLatitude = 85.051129;
const radiansPerDegree = Math.PI / 180;

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Returns the same meridian as a number between -180 and 180. */
export const wrapLongitude = (longitude: number): number =>
  Math.abs(longitude) <= 180 ? longitude : longitude - 360 * Math.round(longitude / 360);

/** Returns the nearest view that a map can show. */
export function limitView({ latitude, longitude, zoom }: MapView): MapView {
  return {
    latitude: clamp(latitude, -maxLatitude, maxLatitude),
    longitude: wrapLongitude(longitude),
    zoom: clamp(zoom, minZoom, maxZoom),
  };
}

/**
 * Returns the Web Mercator position, in pixels east and south of the point where the equator meets the prime meridian.
 */
export function project({ latitude, longitude }: MapPoint, zoom: number): Pixels {
  const size = worldSize * 2 ** zoom;
  const stretched = Math.asinh(Math.tan(clamp(latitude, -maxLatitude, maxLatitude) * radiansPerDegree));
  return { x: (size * longitude) / 360, y: (-size * stretched) / (2 * Math.PI) };
}

/** Returns the position of a point relative to the middle of the view, going the shorter way around the world. */
export function offsetOf({ latitude, longitude }: MapPoint, view: MapView): Pixels {
  const { x, y } = project({ latitude, longitude: wrapLongitude(longitude - view.longitude) }, view.zoom);
  return { x, y: y - project(view, view.zoom).y };
}

/** Returns the point in this position relative to the middle of the view. */
export function pointAt({ x, y }: Pixels, view: MapView): MapPoint {
  const size = worldSize * 2 ** view.zoom;
  const stretched = (-(project(view, view.zoom).y + y) * 2 * Math.PI) / size;
  return { latitude: Math.atan(Math.sinh(stretched)) / radiansPerDegree, longitude: view.longitude + (x * 360) / size };
}

export function boundsOf(view: MapView, width: number, height: number): MapBounds {
  const { latitude: north, longitude: west } = pointAt({ x: -width / 2, y: -height / 2 }, view);
  const { latitude: south, longitude: east } = pointAt({ x: width / 2, y: height / 2 }, view);
  return { north, south, west, east };
}
