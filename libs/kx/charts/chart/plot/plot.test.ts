/*
 * Checks the helpers that decide what a plot draws and where: thinning of dense series, outlines
 * of stacked areas, removal of covered markers and places for labels. They get plain numbers,
 * coordinates and rectangles, so no chart has to be built. The expected values follow from pixel
 * limits inside the helpers, so a change to those limits shows up here.
 */
import { describe, expect, it } from 'vitest';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { ChartCoord } from '../shapes/linePoints.ts';
import { findPlace, placeLabel, type Side } from './labelPlaces.ts';
import type { MarkerInfo } from './markerInfo.ts';
import { findHiddenPoints, getBucketSize } from './pointFilter.ts';
import { dropHiddenMarkers, sortMarkerInfos } from './scatterFilter.ts';
import { stackOutline } from './seriesCoords.ts';

describe('a series that is denser than the screen', () => {
  // A line gets 2 px per bucket, so 2 * 1000 / 300 rounds to 7; bars get 0.5 px, which rounds to
  // 2. At zoom 4 a line would have 2 points per bucket, below its minimum of 3, so the size falls
  // back to 1.
  it.each([
    { count: 1000, length: 300, zoom: 1, areBars: false, size: 7 },
    { count: 1000, length: 300, zoom: 1, areBars: true, size: 2 },
    { count: 1000, length: 300, zoom: 4, areBars: false, size: 1 },
    { count: 300, length: 300, zoom: 1, areBars: false, size: 1 },
    { count: 1000, length: 300, zoom: 0, areBars: false, size: 1 },
  ])(
    'uses buckets of $size for $count items on $length px, at zoom $zoom',
    ({ count, length, zoom, areBars, size }) => {
      expect(getBucketSize(count, length, zoom, areBars)).toBe(size);
    },
  );

  it('keeps its peaks', () => {
    const values = Array.from({ length: 1000 }, (_, index) => Math.sin(index / 9) * 50 + ((index * 7919) % 13));
    // Both peaks share one bucket: with size 7, it spans the indices 511 to 517, and they are its
    // first and last points.
    values[511] = 400;
    values[517] = -400;
    const hidden = new Set(findHiddenPoints(values, 7, false));
    // 1000 values make 143 buckets with at most two kept points each, hence 286.
    expect(values.length - hidden.size).toBeLessThanOrEqual(286);
    const shown = values.filter((_, index) => !hidden.has(index));
    expect([Math.max(...shown), Math.min(...shown)]).toEqual([400, -400]);
  });

  // Each list fits into one bucket. The first of equal values is kept, and gaps are never
  // reported. Bars compare with 0, so 3, 9, 4 has no lowest point and keeps just the 9.
  it.each([
    { values: [3, 9, 9, 1, 1], areBars: false, hidden: [0, 2, 4] },
    { values: [undefined, 5, undefined], areBars: false, hidden: [] },
    { values: [3, 9, 4], areBars: true, hidden: [0, 2] },
    { values: [-3, 2, -9], areBars: true, hidden: [0] },
  ])('hides the points with the indices $hidden of $values', ({ values, areBars, hidden }) => {
    expect(findHiddenPoints(values, 5, areBars)).toEqual(hidden);
  });
});

/** Heights by group. Undefined for a gap. */
function coordsOf(heights: readonly (number | undefined)[]): readonly ChartCoord[] {
  return heights.map((height, groupIndex) => ({
    x: height === undefined ? undefined : 10 * groupIndex,
    y1: height ?? 0,
    y2: height ?? 0,
    groupIndex,
    group: groupIndex,
    filtered: false,
  }));
}

describe('the outline of an area', () => {
  // Without an x, a baseline point stays out of the outline until an area reaches its group, but
  // its height is still where edges drop to.
  const baseline = coordsOf([100, 100, 100, 100]).map((coord) => ({ ...coord, x: undefined, filtered: true }));
  const edgesOf = (coords: readonly ChartCoord[]) => coords.map(({ x, y1, y2 }) => (x === undefined ? [] : [y1, y2]));

  it('drops beside a gap, to the baseline or to the area below', () => {
    const lower = stackOutline(baseline, coordsOf([80, 70, undefined, 60]), false);
    expect(edgesOf(lower)).toEqual([[100, 80], [70, 100], [], [100, 100]]);
    const upper = stackOutline(
      stackOutline(baseline, coordsOf([80, 70, 75, 60]), false),
      coordsOf([50, 40, undefined, 30]),
      false,
    );
    // The second point arrives at its own 40 and leaves at 70, the height of the area below,
    // because a gap follows. In the gap the lower outline shows through as 75.
    expect(edgesOf(upper)).toEqual([
      [100, 50],
      [40, 70],
      [75, 75],
      [60, 100],
    ]);
  });

  it('has no vertical edges in a polar chart', () => {
    const polarOutline = stackOutline(baseline, coordsOf([80, 70, 75, 60]), true);
    expect(edgesOf(polarOutline)).toEqual([
      [80, 80],
      [70, 70],
      [75, 75],
      [60, 60],
    ]);
  });
});

describe('overlapping markers', () => {
  const marker = (x: number, size: number, y = 50): MarkerInfo => ({
    seriesIndex: 0,
    groupIndex: 0,
    itemIndex: undefined,
    x,
    y,
    size,
    markerDisplayed: true,
  });
  const getVisibleSizes = (infos: readonly MarkerInfo[], alpha = 1) =>
    dropHiddenMarkers(sortMarkerInfos(infos), () => alpha).map(({ size }) => size);

  it('are dropped when smaller ones cover them completely', () => {
    // A marker of size 9 hides 3.6 px around its center, so the nine together hide 42 to 58 in
    // both directions. The large marker needs 45 to 55. Without the first one, the corner at 45
    // stays open.
    const cover = [46, 50, 54].flatMap((x) => [46, 50, 54].map((y) => marker(x, 9, y)));
    expect(getVisibleSizes([marker(50, 10), ...cover])).toEqual(cover.map(() => 9));
    expect(getVisibleSizes([marker(50, 10), ...cover], 0.1)).toHaveLength(10);
    expect(getVisibleSizes([marker(50, 10), ...cover.slice(1)])).toHaveLength(9);
  });

  it('are kept when only two of them are at the same position', () => {
    // A marker of size 10 hides only 16 to 24 but spans 15 to 25, so an equal one behind it
    // survives.
    expect(getVisibleSizes([marker(20, 10), marker(20, 10)])).toEqual([10, 10]);
    expect(getVisibleSizes([marker(20, 4), marker(20, 40)])).toEqual([40, 4]);
  });
});

describe('a label', () => {
  const plotArea = new Rectangle(0, 0, 100, 100);
  const size = { w: 20, h: 10 };
  it.each<[item: Rectangle, side: Side, isSolid: boolean, place: string]>([
    [new Rectangle(40, 40, 20, 60), 'top', true, 'top'],
    [new Rectangle(40, 5, 20, 95), 'top', true, 'inTop'],
    [new Rectangle(45, 5, 9, 9), 'top', false, 'bottom'],
    [new Rectangle(0, 40, 95, 20), 'right', true, 'inRight'],
  ])('of an item at %j with the preferred side %s (solid: %s) is placed at: %s', (item, side, isSolid, place) => {
    expect(findPlace(item, size, side, plotArea, isSolid)).toBe(place);
  });

  it('is centered on its side', () => {
    const item = new Rectangle(40, 40, 20, 20);
    // The label keeps 4 px distance: 40 - 10 - 4 = 26. Inside the left edge, 40 + 4 = 44.
    expect(placeLabel(item, size, 'top')).toEqual(new Rectangle(40, 26, 20, 10));
    expect(placeLabel(item, size, 'inLeft')).toEqual(new Rectangle(44, 45, 20, 10));
  });
});
