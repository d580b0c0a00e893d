/*
 * Checks at two levels how longitudes and latitudes become map positions. The Albers and Robinson
 * formulas are called directly, with results in their own units. The base maps are reached by
 * name, with results ten times those in the viewport. Known cities pin absolute positions, while
 * round trips show that an inverse undoes its projection, also for places drawn in separate
 * windows.
 */
import { expect, it } from 'vitest';
import { MapProjections } from './projections.ts';
import {
  _getAlbersEqualAreaConicProjection,
  _getInverseAlbersEqualAreaConicProjection,
  _getRobinsonProjection,
} from './sphere.ts';

const { project, inverseProject } = MapProjections;

it('converts places with the Albers projection, and back', () => {
  const constants = [23, -96, 20, 60] as const;
  // On the central meridian the angle is 0, and at the latitude of origin both radii are equal, so
  // this place lands on the origin.
  expect(_getAlbersEqualAreaConicProjection(...constants, -96, 23)).toEqual({
    x: expect.closeTo(0, 9),
    y: expect.closeTo(0, 9),
  });
  const point = _getAlbersEqualAreaConicProjection(...constants, -80, 40);
  expect(point).toEqual({ x: expect.closeTo(0.200357, 5), y: expect.closeTo(0.32645, 5) });
  expect(_getInverseAlbersEqualAreaConicProjection(...constants, point.x, point.y)).toEqual({
    x: expect.closeTo(-80, 6),
    y: expect.closeTo(40, 6),
  });
});

it('converts places with the Robinson projection up to the pole, and mirrors them at the equator', () => {
  // Latitude 90 has the row index 18, but interpolation needs a following row. Rows 17 and 18 are
  // used with the fraction 1, which gives 100 * 0.5322 = 53.22 and 180 * 0.5072 = 91.296.
  expect(_getRobinsonProjection(100, 90)).toEqual({ x: expect.closeTo(53.22, 6), y: expect.closeTo(91.296, 6) });
  const north = _getRobinsonProjection(100, 30);
  expect(_getRobinsonProjection(100, -30)).toEqual({ x: north.x, y: -north.y });
});

// Map, city, longitude, latitude, and the position of the city or its label in the map's own data.
it.each([
  ['africa', 'Dakar', -17.444, 14.693, 1780, 1641],
  ['africa', 'Tunis', 10.166, 36.819, 3562, 43],
  ['africa', 'Antananarivo', 47.536, -18.914, 5972, 3842],
  ['africa', 'Port Elizabeth', 25.585, -33.918, 4559, 4931],
  ['asia', 'Tokyo', 139.692, 35.69, 5581, 2231],
  ['asia', 'Saint Petersburg', 30.314, 59.939, 1962, 983],
  ['asia', 'Suva', 178.442, -18.142, 9032, 2663],
  ['australia', 'Canberra', 149.128, -35.283, 4380, 3205],
  ['australia', 'Wellington', 174.776, -41.287, 6384, 3576],
  ['europe', 'Paris', 2.349, 48.853, 2530, 3131],
  ['europe', 'Berlin', 13.411, 52.524, 3505, 2669],
  ['europe', 'Nuuk', -51.722, 64.184, 18, -532],
  ['northAmerica', 'Bermuda', -64.75, 32.32, 5679, 3079],
  ['northAmerica', 'Barbados', -59.55, 13.18, 6456, 4215],
  ['southAmerica', 'Recife', -34.881, -8.054, 5737, 1286],
  ['southAmerica', 'Stanley', -57.859, -51.693, 4312, 4682],
])('on the map of %s, finds the position of %s', (basemap, _name, longitude, latitude, x, y) => {
  const point = project(longitude, latitude, basemap);
  // An undefined point becomes NaN, which is not less than 5, so a city that the map doesn't show
  // fails the test. The tolerance is half a unit of the viewport.
  expect(Math.hypot((point?.x ?? Number.NaN) - x, (point?.y ?? Number.NaN) - y)).toBeLessThan(5);
});

// Some rows cross the 180th meridian: on the map of the USA, 173.2 is projected as -186.8, and the
// inverse has to add the 360 degrees again.
it.each([
  ['africa', 31.2, 30],
  ['asia', 77.2, 28.6],
  ['asia', -170, 66],
  ['australia', 151.2, -33.9],
  ['australia', 174.8, -36.9],
  ['europe', -9.1, 38.7],
  ['northAmerica', -73.6, 45.5],
  ['southAmerica', -58.4, -34.6],
  ['apac', 103.8, 1.3],
  ['emea', 55.3, 25.3],
  ['latinAmerica', -99.1, 19.4],
  ['usaAndCanada', -79.4, 43.7],
  ['usa', -118.2, 34.05],
  ['usa', -149.9, 61.2],
  ['usa', 173.2, 52.8],
  ['usa', -157.9, 21.3],
  ['world', -122.4, 37.8],
  ['worldRegions', 151.2, -33.9],
])('on the map of %s, converts %d, %d to a position and back', (basemap, longitude, latitude) => {
  const point = project(longitude, latitude, basemap);
  expect(point && inverseProject(point.x, point.y, basemap)).toEqual({
    x: expect.closeTo(longitude, 6),
    y: expect.closeTo(latitude, 6),
  });
});

it('finds no positions on unknown maps, and no foreign places on the map of the USA', () => {
  expect(project(2.35, 48.86, 'atlantis')).toBeUndefined();
  expect(inverseProject(100, 200, 'atlantis')).toEqual({ x: 10, y: 20 });
  expect(project(2.35, 48.86, 'usa')).toBeUndefined();
  expect(project(2.35, 48.86, 'worldRegions')).toEqual(project(2.35, 48.86, 'world'));
});
