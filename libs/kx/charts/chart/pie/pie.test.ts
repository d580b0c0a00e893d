/*
 * Checks the sizes and angles of a pie, the placement of labels beside it, and the text of
 * percentages. The geometry tests share one frame of 400 by 300 px and a flat pie with room for
 * labels, from which the cases derive variants by overriding single properties. The expected
 * numbers follow from those two constants, so changing either one shifts most cases. Labels and
 * slices are small stand-alone objects, and nothing is rendered.
 */
import { describe, expect, it } from 'vitest';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { _calculateFeeler, _refineInitialLayout, PieLabelInfo, type Side } from './labels/labelColumns.ts';
import { generateSlicePercentageString } from './labels/sliceTexts.ts';
import {
  _orderSlicesForRendering,
  coverThinSlices,
  findThinSlices,
  getPieGeometry,
  getSpans,
  isInSlice,
} from './pieGeometry.ts';

const frame = new Rectangle(0, 0, 400, 300);
const flat = { isSolid: false, hasLabelsOutside: true, innerRadius: 0 };

// The shorter side of 300 px gives a radius of 0.38 × 300 = 114 with labels outside, else 0.45 ×
// 300 = 135. A solid pie is 300 × 0.1 = 30 deep, and its center moves up by half of that, from 150
// to 135. Only the listed properties are compared.
it.each([
  ['with room for labels', flat, { cx: 200, cy: 150, radiusX: 114, radiusY: 114, depth: 0 }],
  ['that fills its frame', { ...flat, hasLabelsOutside: false }, { radiusX: 135, radiusY: 135 }],
  ['that is solid', { ...flat, isSolid: true }, { cy: 135, radiusX: 114, depth: 30 }],
  ['with a hole', { ...flat, innerRadius: 0.5 }, { innerRadius: 57 }],
])('calculates the size of a pie %s', (_, kind, expected) => {
  expect(getPieGeometry(frame, kind)).toMatchObject(expected);
});

describe('slices', () => {
  it('are arranged clockwise, and drawn from back to front', () => {
    const spans = getSpans([25, 25, 12.5, 37.5]);
    expect(spans.map(({ start, extent }) => [start, extent])).toEqual([
      [0, 90],
      [-90, 90],
      [-135, 45],
      [-270, 135],
    ]);
    // The running extents are 90, 180, 225 and 360. A slice that ends at exactly 180 still counts
    // as right, so 0 and 1 come first, and the left ones follow in reverse.
    expect(_orderSlicesForRendering(spans)).toEqual([0, 1, 3, 2]);
  });

  it.each([
    ['center', 0, 0, 0, false],
    ['hole', 0.4, 5, 0.5, false],
    ['ring', 0.6, 5, 0.5, true],
    ['other side', 0.6, 175, 0, false],
    ['outside the pie', 1.01, 5, 0, false],
  ])('include or exclude points near three o’clock: %s', (_, share, angle, innerRadius, isHit) => {
    const geometry = getPieGeometry(frame, { ...flat, innerRadius });
    const radians = (angle * Math.PI) / 180;
    const [x, y] = [
      geometry.cx + geometry.radiusX * share * Math.cos(radians),
      geometry.cy - geometry.radiusY * share * Math.sin(radians),
    ];
    // The slice spans three o'clock, from 350 to 370 degrees. A point at 5 degrees is 15 past the
    // start once -345 is wrapped, so it's inside; one at 175 is 185 past it.
    expect(isInSlice(geometry, { start: 350, extent: 20 }, x, y)).toBe(isHit);
  });

  it('are left out if they are thinner than a line, but some of many thin ones are still drawn', () => {
    const radius = 100;
    const spans = getSpans(Array(2000).fill(1));
    // Each slice is about 0.31 px long, so only every fifth one is at least 1.5 px from the last
    // drawn one. That leaves 400, between the two limits.
    const thin = findThinSlices(spans, radius);
    const drawn = 2000 - thin.size;
    expect(drawn).toBeLessThanOrEqual((2 * Math.PI * radius) / 1.5);
    expect(drawn).toBeGreaterThan(300);
    // Thin slices keep their own spans in the result, so they must be filtered out or the sum
    // would count them twice.
    const covering = coverThinSlices(spans, (index) => thin.has(index)).filter((_, index) => !thin.has(index));
    expect(covering.reduce((sum, { extent }) => sum + extent, 0)).toBeCloseTo(360);
    // A narrow slice on its own is kept, because the edge of the last drawn one is half a circle
    // away.
    expect(findThinSlices(getSpans([1000, 1, 1000]), radius).size).toBe(0);
  });
});

describe('labels beside a pie', () => {
  const side: Side = { isLeft: false, geometry: getPieGeometry(frame, flat), frame };
  const labelAt = (angle: number, y: number, height = 15) =>
    Object.assign(new PieLabelInfo(angle), { x: 320, y, width: 40, height });

  it('stay next to their slices if they don’t collide', () => {
    const labels = [labelAt(45, 60), labelAt(350, 160)];
    expect(_refineInitialLayout(labels, side).collision).toBe('none');
    expect(labels.map(({ y, hasFeeler }) => [y, hasFeeler])).toEqual([
      [60, false],
      [160, false],
    ]);
  });

  it.each([
    ['a few', 6],
    ['more than there is room for', 40],
  ])('are stacked in order if they collide: %s', (_, count) => {
    // The labels are 15 px high but only 1 px apart, so they overlap.
    const labels = Array.from({ length: count }, (_each, index) => labelAt(60 - index, 50 + index));
    const { labels: stacked, collision } = _refineInitialLayout(labels, side);
    expect(collision).toBe('half');
    stacked.slice(1).forEach((label, index) => {
      // `slice(1)` shifts the indices by one, so this is the label before `label`. The tolerance
      // below absorbs rounding errors.
      const above = stacked[index];
      expect(label.y).toBeGreaterThanOrEqual((above?.y ?? 0) + 15 - 1e-9);
    });
    expect(stacked.every(({ hasFeeler }) => hasFeeler)).toBe(true);
  });

  it('have a line that starts in the direction of the slice', () => {
    const label = labelAt(60, 20);
    const { start, elbow, end } = _calculateFeeler(label, side).points;
    // The arguments are swapped to measure from twelve o'clock: a slice at 60 degrees is 30
    // degrees from there, or π/6.
    expect(Math.atan2(elbow.x - start.x, start.y - elbow.y)).toBeCloseTo(Math.PI / 6);
    // The elbow is level with the middle of the label: 20 + 15 / 2 = 27.5.
    expect([elbow.y, end.x < label.x]).toEqual([27.5, true]);
  });
});

it.each([
  [0.005, 200, '0.500%'],
  [0.05, 200, '5.00%'],
  [0.5, 200, '50.0%'],
  [1, 200, '100%'],
  [0.05, 140, '5.0%'],
  [1, 140, '100%'],
])('formats a share of %d in a pie %d px wide as %s', (share, diameter, text) => {
  const chart = new PlainChart({ type: 'pie', series: [{ items: [1] }] });
  const slice = {
    getVal: () => share * 80,
    getData: () => ({ seriesIndex: 0, seriesLabel: 'Hot' }),
    getPieChart: () => ({
      getChart: () => chart,
      getTotalValue: () => 80,
      getGeometry: () => ({ radiusX: diameter / 2 }),
    }),
  };
  expect(generateSlicePercentageString(slice)).toBe(text);
});
