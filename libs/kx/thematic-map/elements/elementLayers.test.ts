/*
 * Checks three pieces of logic that need no browser: how an element's items are divided into two
 * data sets, how part locators turn into sub ids and back, and which option changes can be drawn
 * without redrawing the whole map. The suffixes of label files are tested along with them. One
 * fixture, sorted once when the module loads, serves the sorting and locator tests, so a change to
 * its items or their order changes the indexes expected in both.
 */
import { expect, it } from 'vitest';
import { getBundleSuffix } from './baseMapFiles.ts';
import { sortIntoLayers } from './elementLayers.ts';
import { findAreaDataUpdates, findPointDataUpdates } from './layerUpdates.ts';
import { locatorToSubId, subIdToLocator } from './mapLocators.ts';

/**
 * Each item stands for one case. "Paris" has both a location and coordinates, and the location
 * wins. "nowhere" lacks `y` and gets no data set. Link "a" starts at an id, so it follows "Basel"
 * into the coordinates, and "c" has no start, so it's dropped.
 */
const layers = sortIntoLayers(
  {
    areas: [{ id: 'FRA', location: 'FRA' }],
    markers: [
      { id: 'equator', x: 0, y: 0 },
      { id: 'Paris', location: 'FRA_PARIS', x: 2, y: 48 },
      { id: 'nowhere', x: 5 },
      { id: 'Basel', x: 7, y: 47 },
    ],
    links: [
      { id: 'a', startLocation: { id: 'Basel' }, endLocation: { id: 'FRA' } },
      { id: 'b', startLocation: { location: 'FRA' }, endLocation: { x: 1, y: 1 } },
      { id: 'c', endLocation: { x: 1, y: 1 } },
    ],
    selection: ['Basel', 'FRA', 'gone'],
  },
  { selectionMode: 'multiple' },
  { labelDisplay: 'auto' },
);

it('sorts data into a layer for areas and one for coordinates, and keeps selected ids without an item', () => {
  const { areaLayer, pointDataLayer } = layers;
  const idsIn = (items: readonly { readonly id?: unknown }[] = []) => items.map(({ id }) => id);
  expect(idsIn(areaLayer.areaDataLayer?.markers)).toEqual(['Paris']);
  expect(idsIn(areaLayer.areaDataLayer?.links)).toEqual(['b']);
  expect(idsIn(pointDataLayer.markers)).toEqual(['equator', 'Basel']);
  expect(idsIn(pointDataLayer.links)).toEqual(['a']);
  expect([areaLayer.areaDataLayer?.selection, pointDataLayer.selection]).toEqual([['FRA', 'gone'], ['Basel']]);
});

// Sub ids count within one data set, locators within the element's list. Marker 3, "Basel", is the
// second one with coordinates after "equator", hence `pdl1:marker[1]`.
it.each([
  [{ subId: 'kx-thematicmap-area', index: 0 }, 'adl1:area[0]'],
  [{ subId: 'kx-thematicmap-marker', index: 1 }, 'adl1:marker[0]'],
  [{ subId: 'kx-thematicmap-marker', index: 3 }, 'pdl1:marker[1]'],
  [{ subId: 'kx-thematicmap-link', index: 0 }, 'pdl1:link[0]'],
  [{ subId: 'kx-thematicmap-tooltip' }, 'tooltip'],
])("identifies the parts of an element by their indexes in the element's lists: %j", (locator, subId) => {
  expect(locatorToSubId(locator, layers)).toBe(subId);
  expect(subIdToLocator(subId, layers)).toEqual(locator);
});

it('identifies the parts of a plain widget by their data layer and index', () => {
  const locator = { subId: 'kx-thematicmap-marker', dataLayer: 'shops', index: 2 };
  expect(locatorToSubId(locator, undefined)).toBe('shops:marker[2]');
  expect(subIdToLocator('shops:marker[2]', undefined)).toEqual(locator);
});

// More specific names win: "zh-Hant-TW" tries "zh-tw" before "zh-hant" and "zh", while "de-AT"
// falls back to "de".
it.each([
  ['en-US', undefined],
  ['de-AT', 'de'],
  ['fr-CA', 'fr_CA'],
  ['nb', 'no'],
  ['he-IL', 'iw'],
  ['zh-Hant-TW', 'zh_TW'],
  ['zh-Hant', 'zh_TW'],
  ['zh', 'zh_CN'],
  ['eo', undefined],
])('loads the labels for %s from files with the suffix %s', (locale, suffix) => {
  expect(getBundleSuffix(locale)).toBe(suffix);
});

it('redraws only the data if nothing else has changed', () => {
  const data = { id: 'sales', areas: [{ location: 'FRA' }] };
  const next = { ...data, areas: [] };
  const before = [{ layer: 'countries', areaDataLayer: data }];
  expect(findAreaDataUpdates(before, [{ layer: 'countries', areaDataLayer: next }])).toEqual([
    { options: next, isAreaData: true },
  ]);
  // Undefined means that the whole map must be drawn, here because of another map layer, and below
  // because of another isolated item.
  expect(findAreaDataUpdates(before, [{ layer: 'continents', areaDataLayer: next }])).toBeUndefined();
  expect(findAreaDataUpdates(before, [{ ...before[0], areaDataLayer: { ...data, isolatedItem: 1 } }])).toBeUndefined();
  // The two layers "b" are separate objects with equal content, which doesn't count as a change.
  expect(findPointDataUpdates([data, { id: 'b' }], [next, { id: 'b' }])).toEqual([
    { options: next, isAreaData: false },
  ]);
  // An added layer can't be drawn as an update of an existing one.
  expect(findPointDataUpdates([data], [data, { id: 'b' }])).toBeUndefined();
});
