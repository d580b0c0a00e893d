/*
 * Checks the calculations behind the nearby screen with fixed inputs: zoom levels, distances,
 * reading of positions, the order of records and the list of recent searches. The tests share no
 * state and need no app.
 */
import { expect, test } from 'vitest';
import { withRecentSearch } from './addressSearch.ts';
import {
  calculateDistanceBetweenTwoLatLongPoints,
  findZoomLevel,
  type Radius,
  radiusOf,
  readPoint,
  toMiles,
} from './geo.ts';
import { sortList } from './locatedRecords.ts';

const miles = (value: number): Radius => ({ value, metric: 'mi' });
const kilometres = (value: number): Radius => ({ value, metric: 'km' });

// For latitude 10, the radius is 25 * 1610 = 40250 metres, and log2(73551.136 * 400 / 40250) is
// about 9.5, rounded up to 10. Latitude -40 shows that the sign is ignored and the limit of 40 is
// included, since the next resolution would give 9. A width of 0 gives the default of 11.
test.for<[latitude: number, radius: Radius, width: number, zoom: number]>([
  [10, miles(25), 400, 10],
  [45, miles(25), 400, 9],
  [20, miles(25), 400, 10],
  [-40, miles(25), 400, 10],
  [85, miles(25), 400, 8],
  [52, kilometres(10), 400, 11],
  [52, miles(25), 0, 11],
])('at latitude %d, a radius of %j on a map of %d pixels needs zoom %d', ([latitude, radius, width, zoom]) => {
  expect(findZoomLevel(latitude, radius, width)).toBe(zoom);
});

test('returns radiuses and distances in miles', () => {
  expect([toMiles(kilometres(10)), toMiles(miles(10))]).toEqual([6.25, 10]);
  const [cork, dublin] = [
    { latitude: 51.9, longitude: -8.47 },
    { latitude: 53.35, longitude: -6.26 },
  ];
  // With 0 digits, the result may differ by less than half a mile.
  expect(calculateDistanceBetweenTwoLatLongPoints(cork, dublin)).toBeCloseTo(136.6, 0);
  // The center of this view is Cork and its north-east corner is Dublin. The radius is still
  // larger than the distance between them, because it is measured to the south-west corner, and
  // degrees of longitude are wider further south.
  const view = { north: 53.35, south: 50.45, west: -10.68, east: -6.26 };
  expect(radiusOf(view)).toBeCloseTo(138.6, 0);
});

test.for([
  ['52.1,-8.6', { latitude: 52.1, longitude: -8.6 }],
  // The service returns zeros for records without a position.
  ['0,-8.6', undefined],
  ['', undefined],
  [null, undefined],
] as const)('reads the position "%s" as %j', ([position, point]) => {
  expect(readPoint(position)).toEqual(point);
});

test('sorts by distance, then by type, then by title', () => {
  const found = [
    { objectName: 'accounts', geoDistance: 1, title: 'Account' },
    { objectName: 'contacts', geoDistance: 1, title: 'Zoe' },
    { objectName: 'contacts', geoDistance: 1, title: 'Émile' },
    { objectName: 'opportunities', geoDistance: 1, title: 'Deal' },
    { objectName: 'accounts', geoDistance: 0.5, title: 'Near' },
    { objectName: 'leads', geoDistance: 1, title: 'Lead' },
  ] as const;
  // "Account" comes last despite its title, because type counts before title. Comparing character
  // codes would put "Émile" after "Zoe".
  const titles = sortList(found, ({ title }) => title).map(({ title }) => title);
  expect(titles).toEqual(['Near', 'Deal', 'Lead', 'Émile', 'Zoe', 'Account']);
});

test('keeps the last five searched places, without duplicates', () => {
  const entries = [...'abcde'].map((fullAddress) => ({ fullAddress }));
  const after = (fullAddress: string) =>
    withRecentSearch(entries, { fullAddress })
      .map((entry) => entry.fullAddress)
      .join('');
  // A new place pushes out the oldest, "e". A known place moves to the front, and the others keep
  // their order.
  expect([after('f'), after('c')]).toEqual(['fabcd', 'cabde']);
});
