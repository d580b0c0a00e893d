import type { MultiPolygon, Position } from 'geojson';
import { feature } from 'topojson-client';
import type { GeometryCollection, Topology } from 'topojson-specification';
import countriesUrl from 'world-atlas/countries-50m.json?url';
import { wrapLongitude } from './projection.ts';

/** It goes round the pole, which no flat map reaches. */
const antarctica = '010';

/** A coast that jumps from 180 to -180 would be drawn across the whole world: it goes on beyond 180 instead. */
function joinAtDateLine(ring: Position[]): Position[] {
  const jumps = ring.some(([x = 0], index) => {
    const step = x - (ring[index - 1]?.[0] ?? x);
    return step !== wrapLongitude(step);
  });
  return jumps ? ring.map(([x = 0, y = 0]) => [x < 0 ? x + 360 : x, y]) : ring;
}

/** The countries of the world. They come with the app, so they need no connection. */
export async function loadOutlines(): Promise<MultiPolygon> {
  const response = await fetch(countriesUrl);
  if (!response.ok) throw new Error(`The outlines of the map came with status ${response.status}`);
  const world: Topology<{ countries: GeometryCollection }> = await response.json();
  const polygons = feature(world, world.objects.countries).features.flatMap(({ id, geometry }) => {
    if (id === antarctica) return [];
    if (geometry.type === 'Polygon') return [geometry.coordinates];
    return geometry.type === 'MultiPolygon' ? geometry.coordinates : [];
  });
  return { type: 'MultiPolygon', coordinates: polygons.map((rings) => rings.map(joinAtDateLine)) };
}
