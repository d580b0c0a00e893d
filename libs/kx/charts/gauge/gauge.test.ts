/*
 * Checks the calculations behind the gauges without drawing anything: thresholds, steps, the
 * read-only flag, and the layouts of rings, bars and ratings. The tables give sizes and
 * coordinates in pixels that can be worked out by hand. Results that can have rounding errors are
 * compared approximately, the others exactly.
 */
import { expect, it } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { layOutBar } from './barLayout.ts';
import { adjustForStep, getBands, getValThresholdIdx, isReadOnly, sortThresholds } from './gaugeData.ts';
import { gaugeDefaults } from './gaugeDefaults.ts';
import type { StatusMeterOptions } from './gaugeOptions.ts';
import { layOutRating } from './ratingLayout.ts';
import { getRingValueAt } from './ring.ts';
import { layOutRing } from './ringLayout.ts';

it('thresholds split the range in ascending order, and include their own maximum', () => {
  const thresholds = sortThresholds([{ max: 67 }, {}, { max: 27 }]);
  expect(thresholds).toEqual([{ max: 27 }, { max: 67 }, {}]);
  const indexOf = (value: number) => getValThresholdIdx({ thresholds }, value);
  // The threshold without a maximum takes all values above 67, even 400, which is beyond the usual
  // range.
  expect([0, 27, 27.5, 67, 68, 400].map(indexOf)).toEqual([0, 0, 1, 1, 2, 2]);
  const ends = (options: StatusMeterOptions) => getBands(options).map(({ from, to }) => [from, to]);
  // The last band extends to the end of the range, although its threshold has the maximum 50.
  expect(ends({ min: 0, max: 100, thresholds: [{ max: 27 }, { max: 50 }] })).toEqual([
    [0, 27],
    [27, 100],
  ]);
  // The first threshold ends below the minimum of 30. Its band is empty but stays in the list, so
  // that the index of a band still matches its threshold.
  expect(ends({ min: 30, max: 100, thresholds })).toEqual([
    [30, 30],
    [30, 67],
    [67, 100],
  ]);
});

it('thresholds can contain null entries, and numbers as text', () => {
  // JSON.parse returns any, so the malformed entries get past the type check. Values that can be
  // converted are kept in the right type, the others are dropped.
  const given = JSON.parse('[null, { "max": "50", "color": 4 }, { "max": "far", "shortDesc": 7 }]');
  expect(sortThresholds(given)).toEqual([{ max: 50 }, { shortDesc: '7' }]);
});

// Steps count from the minimum: with the minimum 5 and the step 10, 11 is nearer to 15 than to 5.
// In the last case the steps are 0, 4 and 8, as 12 would be out of range. The exact comparison
// also means that 0.3 mustn't come out as 0.30000000000000004.
it.each([
  [{ min: 0, max: 100 }, 33.3, 33.3],
  [{ min: 0, max: 100 }, 120, 100],
  [{ min: 0, max: 1, step: 0.1 }, 0.32, 0.3],
  [{ min: 5, max: 25, step: 10 }, 11, 15],
  // The end of the range isn't on a step.
  [{ min: 0, max: 10, step: 4 }, 10, 8],
])('in a gauge with %j, pointing at %d sets the value %d', (options, pointed, value) => {
  expect(adjustForStep(options, pointed)).toBe(value);
});

// An empty string means true, like an HTML boolean attribute without a value.
it.each([
  [true, true],
  ['true', true],
  ['', true],
  [false, false],
  ['false', false],
])('readOnly %j means %j', (given, isFixed) => {
  expect(isReadOnly(given)).toBe(isFixed);
});

const fullRing = { startAngle: 90, angleExtent: 360, innerRadius: 0.5, isMirrored: false };

// The expected numbers are the center and the diameter. An arc within one quarter puts the center
// in a corner, so a space of 98 by 98 allows a diameter of 196. The speedometer with radius 50
// reaches 50 · sin 45° = 35.3553 below its center, hence the height 85.3553.
it.each([
  ['a whole ring', fullRing, [100, 60], [50, 30, 60]],
  ['an upper half', { ...fullRing, startAngle: 170, angleExtent: 160 }, [98, 48], [49, 48, 96]],
  ['the upper right quarter', { ...fullRing, startAngle: 80, angleExtent: 70 }, [98, 98], [0, 98, 196]],
  [
    'the upper left quarter, mirrored',
    { ...fullRing, startAngle: 80, angleExtent: 70, isMirrored: true },
    [98, 98],
    [98, 98, 196],
  ],
  // The ends are 45 degrees below the center.
  ['a speedometer', { ...fullRing, startAngle: 225, angleExtent: 270 }, [100, 85.3553], [50, 50, 100]],
] as const)('%s is as large as its space allows', (_name, options, [width, height], expected) => {
  const { cx, cy, diameter } = layOutRing(new Rectangle(0, 0, width, height), options);
  for (const [index, value] of [cx, cy, diameter].entries())
    expect(value).toBeCloseTo(expected[index] ?? Number.NaN, 3);
});

it('pointing at a ring sets the value there, and pointing at its gap sets the nearer end', () => {
  // The ring starts at the lower left, and y grows downward. The top is 135 of 270 degrees from
  // the start, which gives 50, and the left side 45 degrees, which gives a sixth of the range.
  const options = { startAngle: 225, angleExtent: 270, min: 0, max: 100 };
  const getValueAt = (x: number, y: number, isMirrored = false) =>
    getRingValueAt(options, { cx: 0, cy: 0 }, isMirrored, x, y);
  expect(getValueAt(0, -10)).toBeCloseTo(50);
  expect(getValueAt(-10, 0)).toBeCloseTo(100 / 6);
  expect(getValueAt(10, 0, true)).toBeCloseTo(100 / 6);
  expect([getValueAt(-1, 10), getValueAt(1, 10)]).toEqual([0, 100]);
});

/**
 * With this threshold display the plot area is hidden by default, so bars start at zero instead of
 * the minimum.
 */
const bar: StatusMeterOptions = { ...gaugeDefaults, orientation: 'horizontal', thresholdDisplay: 'onIndicator' };

// For -50 to 50 on 100 pixels, zero is at 50 and -20 at 30, and each end moves in by 0.5. A bar
// only 1 pixel long moves in by 0.25, so half a pixel remains. The range 7 to 7 is replaced by 0
// to 100.
it.each([
  [{ min: -50, max: 50, value: -20 }, false, [49.5, 30.5]],
  [{ min: -50, max: 50, value: -20, plotArea: { rendered: 'on' } }, false, [0.5, 29.5]],
  [{ min: 0, max: 100, value: 40 }, true, [99.5, 60.5]],
  [{ min: -90, max: -10, value: -50 }, false, [99.5, 50.5]],
  [{ min: 0, max: 100, value: 1 }, false, [0.25, 0.75]],
  [{ min: 7, max: 7, value: 7 }, false, [7, 7]],
] as const)('with %j and right-to-left %j, the bar extends over %j', (options, isRightToLeft, [from, to]) => {
  const { indicator } = layOutBar({ ...bar, ...options }, new Rectangle(0, 0, 100, 10), isRightToLeft);
  expect(indicator.x1).toBeCloseTo(from);
  expect(indicator.x2).toBeCloseTo(to);
});

// The expected numbers are the width and height of a shape, then the bounds. With "fit", a margin
// of 1 pixel leaves a height of 38, and five squares take 190 of 200 pixels, so they start at 5.
// Without the aspect ratio, the shapes share the full 198 pixels.
it.each([
  [{ size: 'fit' }, [200, 40], [38, 38, 5, 1, 190, 38]],
  [{ size: 'fit', preserveAspectRatio: 'none' }, [200, 40], [39.6, 38, 1, 1, 198, 38]],
  [{ size: 'medium' }, [200, 40], [40, 40, 0, 0, 200, 40]],
  [{ size: 'fit', orientation: 'vertical' }, [40, 200], [38, 38, 1, 5, 38, 190]],
] as const)('lays out a rating of five shapes with %j', (options, [width, height], expected) => {
  const layout = layOutRating({ max: 5, __layout: gaugeDefaults.__layout, ...options }, width, height);
  const { x, y, w, h } = layout.bounds;
  const actual = [layout.shapeWidth, layout.shapeHeight, x, y, w, h];
  for (const [index, value] of actual.entries()) expect(value).toBeCloseTo(expected[index] ?? Number.NaN);
});
