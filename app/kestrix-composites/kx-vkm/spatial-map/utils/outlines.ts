import type { MultiPolygon, Position } from 'geojson';
import { feature } from 'topojson-client';
import type { GeometryCollection, Topology } from 'topojson-specification';
import countriesUrl from 'world-atlas/countries-50m.json?url';
import { wrapLongitude } from './projection.ts';

/** Country code of Antarctica. It surrounds the pole, which no flat map can show. */
const antarctica = '010';

/**
 * Extends a coast beyond 180 degrees at the date line. With a jump from 180 to -180, it would be drawn across the whole
 * world.
 */
function joinAtDateLine(ring: Position[]): Position[] {
  const jumps = ring.some(([x = 0], index) => {
    const step = x - (ring[index - 1]?.[0] ?? x);
    return step !== wrapLongitude(step);
  });
  return jumps ? ring.map(([x = 0, y = 0]) => [x < 0 ? x + 360 : x, y]) : ring;
}

/** Loads the outlines of all countries. They're part of the app, so this works offline. */
export async function loadOutlines(): Promise<MultiPolygon> {
  const response = await fetch(countriesUrl);
  if (!response.ok) throw new Error(`The request for the outlines failed with status ${response.status}`);
  const world: Topology<{ countries: GeometryCollection }> = await response.json();
  const polygons = feature(world, world.objects.countries).features.flatMap(({ id, geometry }) => {
    if (id === antarctica) return [];
    if (geometry.type === 'Polygon') return [geometry.coordinates];
    return geometry.type === 'MultiPolygon' ? geometry.coordinates : [];
  });
  return { type: 'MultiPolygon', coordinates: polygons.map((rings) => rings.map(joinAtDateLine)) };
}
