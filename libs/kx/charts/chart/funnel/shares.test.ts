/*
 * Checks the numbers behind funnels and pyramids without rendering a chart. The funnel cases
 * compare shares and gap sizes with expected values. The pyramid cases pass the shares on to the
 * outline function and measure the resulting path, so they cover both steps together.
 */
import { describe, expect, it } from 'vitest';
import { getPyramidOutline } from './pyramidOutline.ts';
import { getFunnelShares, getPyramidShares, getSliceGap } from './shares.ts';

type Row = readonly [value: number | undefined, target?: number];

/**
 * The position of a row becomes its series index, which lets the tests see which series were left
 * out.
 */
const valuesOf = (rows: readonly Row[]) => rows.map(([value, target], series) => ({ series, value, target }));
const round = (number: number | undefined) => (number === undefined ? undefined : Math.round(number * 1000) / 1000);

describe('a funnel', () => {
  // Each expected row holds the series, the start, the size and the fill. In the second case the
  // sizes are 100, 60 and 40 of 200, so the last series takes 0.2 and starts at 0.8.
  it.each<[string, readonly Row[], readonly (readonly (number | undefined)[])[]]>([
    [
      'returns the last series first',
      [[60], [30], [10]],
      [
        [2, 0.9, 0.1, undefined],
        [1, 0.6, 0.3, undefined],
        [0, 0, 0.6, undefined],
      ],
    ],
    [
      'sizes slices by their targets, and fills them by their values',
      [[50, 100], [undefined, 60], [40]],
      [
        [2, 0.8, 0.2, undefined],
        [1, 0.5, 0.3, 0],
        [0, 0, 0.5, 0.5],
      ],
    ],
    ['leaves out slices that are too thin to see, but counts them', [[100_000], [1]], [[0, 0, 1, undefined]]],
    ['has no slice for a target of 0', [[50, 0], [10]], [[1, 0, 1, undefined]]],
    ['is empty without positive values', [[0], [-5], [undefined]], []],
  ])('%s', (_, rows, expected) => {
    const shares = getFunnelShares(valuesOf(rows)).map((share) => [
      share.series,
      round(share.startPercent),
      round(share.valuePercent),
      share.fillPercent,
    ]);
    expect(shares).toEqual(expected);
  });

  // With 101 slices, 0.25 * 700 / 100 = 1.75 wins even over the minimum gap of 2. A single slice
  // has no gaps to share the room, so the limit is infinite and 700 / 70 = 10 remains.
  it.each([
    ['round, five slices', 0.5, 5, 1 / 36, 700 / 72],
    ['flat, five slices', 0.5, 5, 1 / 70, 5],
    ['many slices share a quarter of the length', 1, 101, 1 / 36, 1.75],
    ['a single slice', 1, 1, 1 / 70, 10],
    ['gaps turned off', 0, 5, 1 / 70, 0],
  ])('calculates the gaps: %s', (_, gaps, count, ratio, expected) => {
    expect(getSliceGap(gaps, 700, count, ratio)).toBeCloseTo(expected);
  });
});

describe('a pyramid', () => {
  const geometry = { pyramidWidth: 200, pyramidHeight: 100, gap: 2, isRightToLeft: false };

  it('sizes the areas of the slices by their values, and ends in a point', () => {
    // The negative value is dropped, which leaves a total of 100, and the last series keeps its
    // index 3.
    const shares = getPyramidShares(valuesOf([[30], [-10], [10], [60]]));
    expect(shares.map(({ series }) => series)).toEqual([0, 2, 3]);
    const areas = shares.map((share) => {
      // The same numDrawnSeries can serve all slices here, because it has no effect on the outline
      // when the gap is 0.
      const { front } = getPyramidOutline(
        { ...geometry, gap: 0, seriesCount: 4, numDrawnSeries: 0 },
        { ...share, ratio3d: 0 },
      );
      // Cuts off the leading M and the closing Z, which leaves the four corners separated by L.
      const corners = front
        .slice(1, -1)
        .split('L')
        .map((corner) => corner.split(' ').map(Number));
      // The corners run from the upper right to the lower right, the lower left and the upper
      // left.
      const [[x1 = 0, top = 0] = [], [x2 = 0, bottom = 0] = [], [x3 = 0] = [], [x4 = 0] = []] = corners;
      // Area of a trapezoid: the mean of the upper and lower widths, times the height.
      return ((x1 - x4 + (x2 - x3)) / 2) * (bottom - top);
    });
    const whole = areas.reduce((sum, area) => sum + area);
    expect(areas.map((area) => round(area / whole))).toEqual([0.3, 0.1, 0.6]);
  });

  it('is a triangle with a single series, and mirrored in right-to-left languages', () => {
    const whole = { startPercent: 0, valuePercent: 1, ratio3d: 0 };
    const one = { ...geometry, seriesCount: 1, numDrawnSeries: 0 };
    // The base takes 98% of the width of 200, which is 196, and is centered from 2 to 198.
    expect(getPyramidOutline(one, whole).front).toBe('M100 0L198 100L2 100L100 0Z');
    const solid = (isRightToLeft: boolean) =>
      getPyramidOutline({ ...one, isRightToLeft }, { ...whole, ratio3d: 1 }).bounds.getCenter().x;
    // The front's center moves by 0.2 * 0.98 * 200 / 2 = 19.6, to 80.4 or, mirrored, to 119.6.
    expect(solid(false) + solid(true)).toBeCloseTo(200);
    expect(solid(false)).toBeLessThan(100);
  });
});
