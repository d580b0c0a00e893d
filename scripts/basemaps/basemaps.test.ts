/*
 * Checks the scripts with base maps and their translations by running them in an empty context and
 * reading what they register. `records` holds the layers of all maps and is loaded once for the
 * whole file, while tests about loading run their own selection of scripts. The other tests
 * compare layers with each other, with their bounds, and with the projections that place
 * coordinates on them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createContext, runInContext } from 'node:vm';
import { expect, it } from 'vitest';
import { PathUtils } from '../../libs/kx/plx/geom/pathUtils.ts';
import type { BaseMapQueue, BaseMapRecord } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { MapProjections } from '../../libs/kx/thematic-map/projections.ts';
import { root } from '../install.mjs';
import type { Position, Ring } from './atlas.ts';
import { isInside } from './labelBox.ts';
import { boxAround } from './outlines.ts';

const folder = join(root, 'app/dev/basemaps');

const scriptsIn = (path: string) => readdirSync(path).filter((name) => name.endsWith('.js'));

/** Runs scripts on an otherwise empty page. Returns the data that they have registered. */
function run(...names: string[]): BaseMapQueue {
  const page = createContext({});
  for (const name of names) runInContext(readFileSync(join(folder, name), 'utf8'), page);
  // The data leaves the context as text, so that it consists of this context's own arrays and
  // objects.
  return JSON.parse(runInContext('JSON.stringify(PlxBaseMapManager._UNPROCESSED_MAPS)', page));
}

const [records] = run(...scriptsIn(folder));
const find = (basemap: string, layer: string): BaseMapRecord | undefined =>
  records.find((record) => record[0] === basemap && record[1] === layer);

/** Returns the corners of each ring. The path contains the steps from one corner to the next. */
const cornersOf = (path: string): readonly Ring[] =>
  path
    .split('z')
    .slice(0, -1)
    .map((ring) => {
      // Drops the command letters and keeps the numbers, two for each corner.
      const numbers = PathUtils.createPathArray(ring).filter((part) => typeof part === 'number');
      // The sum starts anew for each ring, so its first pair is a position and the others are
      // steps: 10, 20, 5, 0, 0, 5 gives the corners (10, 20), (15, 20) and (15, 25).
      let [x, y] = [0, 0];
      return Array.from({ length: numbers.length / 2 }, (_, corner): Position => {
        x += numbers[2 * corner] ?? 0;
        y += numbers[2 * corner + 1] ?? 0;
        return [x, y];
      });
    });

/**
 * Whether a point is inside an area or close to it. Outlines are simplified, so a harbor can be slightly off its coast.
 */
function isOnOrNear(rings: readonly Ring[], [x, y]: Position): boolean {
  // The point itself and eight points around it, 5 units away in each direction.
  const nearest = [-5, 0, 5].flatMap((dx) => [-5, 0, 5].map((dy) => [x + dx, y + dy] as const));
  // A point in a hole is inside two rings, the outer edge and that of the hole, so only an odd
  // number counts as inside. A corner less than 5 units away is also enough, which helps with
  // islands smaller than the grid.
  return (
    nearest.some(([nearX, nearY]) => rings.filter((ring) => isInside(ring, nearX, nearY)).length % 2 === 1) ||
    rings.flat().some((corner) => Math.hypot(corner[0] - x, corner[1] - y) < 5)
  );
}

it('registers the countries of Africa on a page that has not loaded the map manager yet', () => {
  const [maps, ...others] = run('kxthematicmap-africa-countries.js');
  expect(others).toEqual([[], []]);
  expect(maps).toHaveLength(1);
  const [record] = maps;
  expect(record).toHaveLength(8);
  expect(record?.slice(0, 2)).toEqual(['africa', 'countries']);
  // The pattern covers 2 + 54 + 1 = 57 ids, as many as the next test expects for Africa.
  expect(record?.[4]?.null).toMatch(/^DZA,CPV,(\w{3},){54}MLI$/);
});

it.each([
  ['africa', 'countries', 57],
  ['asia', 'countries', 54],
  ['australia', 'countries', 2],
  ['europe', 'countries', 46],
  ['northAmerica', 'countries', 34],
  ['southAmerica', 'countries', 15],
  ['usa', 'states', 51],
])('the areas on the map of %s fill its bounds: %s', (basemap, layer, count) => {
  const record = find(basemap, layer);
  // Layers with 4 at this place hold the points of cities instead of paths.
  if (!record || record[6] === 4) throw new Error('No such layer');
  const [, , labels, paths, , boxes, , bounds] = record;
  expect(Object.keys(paths)).toHaveLength(count);
  // Comparing the lists of keys also requires the same order.
  expect(Object.keys(labels)).toEqual(Object.keys(paths));
  expect(Object.keys(boxes ?? {})).toEqual(Object.keys(paths));

  const [x, y, width, height] = boxAround(Object.values(paths).flatMap((path) => cornersOf(path).flat()));
  const edges = [x, y, x + width, y + height];
  // Turns position and size into edges: bounds of 10, 20, 100, 50 become 10, 20, 110, 70. Each
  // edge may be off by up to 40 units, and larger gaps appear in the failure message.
  const expected = [bounds[0], bounds[1], bounds[0] + bounds[2], bounds[1] + bounds[3]];
  expect(edges.map((edge, index) => Math.abs(edge - (expected[index] ?? 0))).filter((gap) => gap > 40)).toEqual([]);
});

it.each([
  ['africa', []],
  ['asia', ['FJI_SUVA', 'NCL_NOUMEA', 'ROC_TAIPEI', 'SLB_HONIARA']],
  ['australia', []],
  [
    'europe',
    ['ARM_YEREVAN', 'AZE_BAKU', 'GGY_ST__PETER_PORT', 'GRL_NUUK', 'IMN_DOUGLAS', 'SRB_BELGRADE', 'VAT_VATICAN_CITY'],
  ],
  ['northAmerica', []],
  ['southAmerica', ['ANT_WILLEMSTAD']],
  ['usa', []],
  // Nassau's island is too small to be drawn, and Saint Helier belongs to a separate country here.
  ['world', ['ANT_WILLEMSTAD', 'BHS_NASSAU', 'GBR_SAINT_HELIER', 'ROC_TAIPEI']],
])('each city of %s is in the area that its id begins with', (basemap, exceptions) => {
  const cities = find(basemap, 'cities');
  const areas = find(basemap, basemap === 'usa' ? 'states' : 'countries');
  if (cities?.[6] !== 4 || !areas || areas[6] === 4) throw new Error('No such layer');
  const paths = areas[3];
  // The id "FJI_SUVA" belongs to the area "FJI". If the map has no such area, the path is empty
  // and the city counts as misplaced.
  const misplaced = Object.entries(cities[3]).filter(
    ([id, point]) => !isOnOrNear(cornersOf(paths[id.split('_')[0] ?? ''] ?? ''), point),
  );
  // The list must match exactly, so the test also fails when an exception is no longer needed.
  expect(misplaced.map(([id]) => id)).toEqual(exceptions);
});

it.each([
  ['world', 'FRA', 2.35, 48.86],
  ['africa', 'EGY', 31.24, 30.04],
  ['usa', 'CO', -104.99, 39.74],
])('on the map of %s, coordinates in %s are projected into that area', (basemap, id, longitude, latitude) => {
  const areas = find(basemap, basemap === 'usa' ? 'states' : 'countries');
  // These are the places of Paris, Cairo and Denver. They show that the projections use the same
  // units and origin as the drawn paths.
  const point = MapProjections.project(longitude, latitude, basemap);
  if (!point || !areas || areas[6] === 4) throw new Error('No such layer or place');
  expect(isOnOrNear(cornersOf(areas[3][id] ?? ''), [point.x, point.y])).toBe(true);
});

it('translates only labels of the same layer, and only if they differ from the English ones', () => {
  const names = scriptsIn(join(folder, 'resourceBundles'));
  // The map comes first, because translations can't register without one. The bundles arrive in
  // the order of `names`, so the same index finds the file of a bundle.
  const [, , bundles] = run('kxthematicmap-africa-cities.js', ...names.map((name) => `resourceBundles/${name}`));
  expect(bundles).toHaveLength(516);
  const faultyLabels = bundles.flatMap(([basemap, layer, labels], index) => {
    const english = find(basemap, layer)?.[2];
    // "AfricaCountriesBundle_da.js" fits the map "africa" and the layer "countries", since case is
    // ignored.
    const isNamed = names[index]?.toLowerCase().startsWith(`${basemap}${layer}bundle_`.toLowerCase());
    // The text of a label is its second element. A label is useless if the English layer lacks its
    // id or has the same text.
    const uselessLabels = Object.keys(labels).filter((id) => !english?.[id] || english[id]?.[1] === labels[id]?.[1]);
    // A file whose name doesn't fit its content is reported by name, along with its useless
    // labels.
    return isNamed ? uselessLabels : [names[index], ...uselessLabels];
  });
  expect(faultyLabels).toEqual([]);
});

// A map script creates the manager's queue if it's missing, but a translation relies on it.
it('registering a translation throws on a page without any map', () => {
  expect(() => run('resourceBundles/AfricaCountriesBundle_da.js')).toThrow();
});
