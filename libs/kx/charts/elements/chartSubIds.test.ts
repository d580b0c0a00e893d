/*
 * Checks that sub-IDs and locators convert into each other without loss, and what happens to IDs
 * that have no counterpart.
 */
import { expect, it } from 'vitest';
import { locatorToSubId, subIdToLocator } from './chartSubIds.ts';

// Each row is used in both directions, so a new kind of part needs one row only. The paths with
// two numbers would reveal swapped or dropped indexes.
it.each([
  ['dataItem[0][3]', { subId: 'kx-chart-item', seriesIndex: 0, itemIndex: 3 }],
  ['group[1][0]', { subId: 'kx-chart-group', indexPath: [1, 0] }],
  ['series[2]', { subId: 'kx-chart-series', index: 2 }],
  ['xAxis:title', { subId: 'kx-chart-axis-title', axis: 'xAxis' }],
  ['y2Axis:referenceObject[3]', { subId: 'kx-chart-reference-object', axis: 'y2Axis', index: 3 }],
  ['legend:section[0][1]:item[2]', { subId: 'kx-legend-item', sectionIndexPath: [0, 1], itemIndex: 2 }],
  ['tooltip', { subId: 'kx-chart-tooltip' }],
  ['pieCenterLabel', { subId: 'kx-chart-pie-center-label' }],
] as const)('converts %s to a locator and back', (subId, locator) => {
  expect(subIdToLocator(subId)).toEqual(locator);
  expect(locatorToSubId(locator)).toBe(subId);
});

it('converts an unknown locator to its own sub-ID, and an unknown sub-ID to an empty locator', () => {
  expect(locatorToSubId({ subId: 'other' })).toBe('other');
  // A legend section without an item has no locator either.
  expect([subIdToLocator('legend:section[0]'), subIdToLocator('other')]).toEqual([{}, {}]);
});
