/*
 * Checks how openMapProvider turns GeoJSON features into path strings, label pairs and positions
 * whose y is negated.
 */
import { expect, it } from 'vitest';
import { openMapProvider } from './mapSource.ts';

/**
 * One closed ring: the last point repeats the first, as GeoJSON requires.
 */
const square = (x: number, y: number, size: number) => [
  [
    [x, y],
    [x + size, y],
    [x + size, y + size],
    [x, y + size],
    [x, y],
  ],
];

/**
 * The small island comes first, so taking the first part instead of the largest would fail. The
 * second feature has no code and falls back to its own id; the Point has no outline and is
 * skipped.
 */
const provider = {
  geo: {
    type: 'FeatureCollection',
    features: [
      {
        type: 'Feature' as const,
        properties: { code: 'N', name: 'Northland' },
        geometry: { type: 'MultiPolygon', coordinates: [square(100, 10, 1), square(0, 10, 10)] },
      },
      { type: 'Feature' as const, id: 7, properties: {}, geometry: { type: 'Polygon', coordinates: square(0, 0, 10) } },
      { type: 'Feature' as const, id: 8, properties: {}, geometry: { type: 'Point', coordinates: [1, 1] } },
    ],
  },
  propertiesKeys: { id: 'code' },
};

it('converts features with an outline to areas, with north at the top', () => {
  const { areas, labels, findPlace } = openMapProvider(provider);
  expect(areas['7']).toBe('M0 0L10 0L10 -10L0 -10L0 0Z');
  expect(labels).toEqual({ 7: ['7', '7'], N: ['N', 'Northland'] });
  // In the middle of the mainland, not between the mainland and its island.
  expect(findPlace({ location: 'N' })).toEqual({ x: 5, y: -15 });
  expect(findPlace({ x: 10, y: 20 })).toEqual({ x: 10, y: -20 });
  // An unknown location and a missing y both give undefined.
  expect([findPlace({ location: 'S' }), findPlace({ x: 10 })]).toEqual([undefined, undefined]);
});
