/*
 * Checks that parts of a scroll range are moved or widened without leaving the whole range.
 */
import { expect, it } from 'vitest';
import { keepInside, widen } from './scrollRange.ts';

const whole = { min: 0, max: 10_000 };

it.each([
  ['already inside', [20, 30], [20, 30]],
  ['before the start', [-5, 5], [0, 10]],
  ['after the end', [9995, 10_005], [9990, 10_000]],
  ['longer than the whole range', [-5000, 6000], [0, 10_000]],
] as const)('keeps a part inside the whole range: %s', (_what, [min, max], [from, to]) => {
  expect(keepInside({ min, max }, whole)).toEqual({ min: from, max: to });
});

it.each([
  [[0, 10], 0, 612],
  [[9990, 10_000], 9388, 10_000],
  [[5000, 5010], 4699, 5311],
  [[1000, 2000], 1000, 2000],
] as const)(
  'draws the thumb for the visible part %j from %d to %d (at least 12 of 196 pixels)',
  ([min, max], from, to) => {
    // The extent is about 612. [0, 10] lacks 602, grows to [-301, 311] and is moved to [0, 612].
    // [1000, 2000] is long enough and stays.
    const thumb = widen({ min, max }, (12 / 196) * 10_000, whole);
    expect([thumb.min, thumb.max].map(Math.round)).toEqual([from, to]);
  },
);
