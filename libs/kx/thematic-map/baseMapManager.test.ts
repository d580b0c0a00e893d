/*
 * Checks how BaseMapManager merges queued records and looks up areas and cities. Each test gets a
 * new manager with an empty queue, pushes small records into it as a map script would, and then
 * calls getters, which process the queue.
 */
import { beforeEach, expect, it } from 'vitest';
import { BaseMapManager } from './baseMapManager.ts';
import type { AreaLayerRecord, CityLayerRecord, LabelBundleRecord } from './baseMapRecord.ts';

const countries: AreaLayerRecord = [
  'europe',
  'countries',
  { FRA: ['FRA', 'France'], DEU: ['DEU', 'Germany'] },
  { FRA: 'M0 0L9 0L9 9Z', DEU: 'M9 0L18 0L18 9Z' },
  { null: 'FRA,DEU' },
  { FRA: [[2, 2, 4, 2]], DEU: [[11, 2, 5, 0]] },
  1,
  [0, 0, 18, 9],
];
/**
 * The level 4 marks a layer of cities. getCityCoordinates returns a point only for records with
 * this level.
 */
const cities: CityLayerRecord = [
  'europe',
  'cities',
  { DEU_COLOGNE: [null, 'Cologne'], DEU_BERLIN: [null, 'Berlin'] },
  { DEU_COLOGNE: [10, 5], DEU_BERLIN: [17, 2] },
  null,
  null,
  4,
  [0, 0, 18, 9],
];
const german: LabelBundleRecord = ['europe', 'countries', { DEU: ['D', 'Deutschland'] }];

let manager: BaseMapManager;

beforeEach(() => {
  manager = new BaseMapManager();
});

it('has no data of a layer whose script has not run', () => {
  expect(manager.getLayerIds('europe', 'countries')).toEqual({});
  expect(manager.getCityCoordinates('europe', 'DEU_COLOGNE')).toBeUndefined();
});

it.each(['before', 'after'])('uses the labels of a bundle that is registered %s its layer', (when) => {
  // These are the manager's own arrays. It empties them in place, so records pushed later through
  // these variables still reach it.
  const [maps, , bundles] = manager._UNPROCESSED_MAPS;
  if (when === 'before') bundles.push(german);
  else maps.push(countries);
  // Processes the queue while it holds only one of the two records, so the other one must be
  // merged into a layer that is already stored.
  manager.getLayerIds('europe', 'countries');
  if (when === 'before') maps.push(countries);
  else bundles.push(german);

  expect(manager.getAreaLabels('europe', 'countries')).toEqual({
    FRA: ['FRA', 'France'],
    DEU: ['D', 'Deutschland'],
  });
});

it('finds areas and cities by their ids', () => {
  manager._UNPROCESSED_MAPS[0].push(countries, cities);

  expect(Object.keys(manager.getLayerIds('europe', 'countries'))).toEqual(['FRA', 'DEU']);
  // The label box of DEU is [11, 2, 5, 0], so the center is 11 + 5 / 2 = 13.5 and 2 + 0 / 2 = 2.
  expect(manager.getAreaCenter('europe', 'countries', 'DEU')).toEqual([13.5, 2]);
  expect(manager.getPathForArea('europe', 'countries', 'FRA')).toBe('M0 0L9 0L9 9Z');
  expect(manager.getCityCoordinates('europe', 'DEU_COLOGNE')).toEqual([10, 5]);
  expect(manager.getCityLabel('europe', 'DEU_COLOGNE')).toBe('Cologne');
  // Every plain object inherits "constructor", so a lookup that isn't limited to own keys would
  // return a function here.
  expect(manager.getPathForArea('europe', 'countries', 'constructor')).toBeUndefined();
});

it('takes over records that scripts have registered before the manager exists', () => {
  expect(new BaseMapManager([[countries], [], [german]]).getAreaLabels('europe', 'countries').DEU?.[1]).toBe(
    'Deutschland',
  );
});
