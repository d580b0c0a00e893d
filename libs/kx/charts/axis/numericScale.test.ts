/*
 * Checks the range and steps that `NumericScale` derives from data, bounds, step and zoom, and the
 * number of decimals that `getLabelFormatInfo` chooses for labels. The scale cases go through one
 * helper that reduces a scale to four linear numbers, so logarithmic expectations are in decades.
 */
import { getLabelFormatInfo } from 'kxs/kxplx-axis';
import { describe, expect, it } from 'vitest';
import { NumericScale, type ScaleOptions } from './numericScale.ts';

/** Returns the minimum, the maximum, the step and the number of steps. */
const readScale = (options: ScaleOptions, length = 300) => {
  // Leaves out the visible range, so zooming shows only in the step and the count. The length
  // matters only on a logarithmic axis, where it decides whether the smallest bar has room.
  const { globalMin, globalMax, majorIncrement, majorTickCount } = new NumericScale(options, length);
  return [globalMin, globalMax, majorIncrement, majorTickCount];
};

describe('the range and the steps of a numeric axis', () => {
  it.each<[string, ScaleOptions, number[]]>([
    ['above zero', { dataMin: 0, dataMax: 87 }, [0, 100, 20, 5]],
    ['with another step above the highest value', { dataMin: 0, dataMax: 100 }, [0, 120, 20, 6]],
    ['around zero', { dataMin: -37, dataMax: 87 }, [-40, 100, 20, 7]],
    ['below zero', { dataMin: -3, dataMax: -3 }, [-3.5, 0, 0.5, 7]],
    ['without data', {}, [0, 60, 10, 6]],
    ['with four intervals', { dataMin: 0, dataMax: 87, _majorTickCount: 4 }, [0, 120, 30, 4]],
    ['with given bounds', { dataMin: 0, dataMax: 87, min: 10, max: 70 }, [10, 70, 10, 6]],
    ['with equal bounds', { dataMin: 0, dataMax: 87, min: 7, max: 7 }, [0, 100, 10, 10]],
    ['with a given step', { dataMin: 0, dataMax: 87, step: 25 }, [0, 100, 25, 4]],
    [
      'with infinite bounds, which are ignored',
      { dataMin: 0, dataMax: 87, min: Number.POSITIVE_INFINITY, max: Number.NEGATIVE_INFINITY },
      [0, 100, 20, 5],
    ],
    ['with a step of zero, which is ignored', { dataMin: 0, dataMax: 87, step: 0 }, [0, 100, 20, 5]],
  ])('%s', (_name, options, expected) => {
    expect(readScale({ baselineScaling: 'zero', ...options })).toEqual(expected);
  });

  it.each<[number, number, number[]]>([
    [13, 87, [10, 90, 10, 8]],
    [1000, 1000, [700, 1300, 100, 6]],
    [5, 5, [4.7, 5.3, 0.1, 6]],
    [-5, -5, [-5.3, -4.7, 0.1, 6]],
    [0.3, 0.3, [0.27, 0.33, 0.01, 6]],
    [0.1, 0.7, [0, 0.8, 0.1, 8]],
  ])("fit closely around %d to %d if zero isn't the baseline", (dataMin, dataMax, expected) => {
    // Equal values get two steps of space on each side before rounding outward: 1000 has a step of
    // 100, widens to 800 and 1200, and ends at 700 and 1300. The comparison is exact, so leftover
    // floating-point errors would fail here.
    expect(readScale({ baselineScaling: 'min', dataMin, dataMax })).toEqual(expected);
  });

  it('count decades on a logarithmic axis, with space for the smallest bar', () => {
    const log = { scale: 'log', baselineScaling: 'zero' } as const;
    expect(readScale({ ...log, dataMin: 1, dataMax: 12345 })).toEqual([-1, 5, 1, 6]);
    // The given minimum of 1 is decade 0, exactly where the smallest bar starts. That bar would
    // have no length, so the range grows by one step to -1 despite the given bound.
    expect(readScale({ ...log, dataMin: 1, dataMax: 12345, min: 1 })).toEqual([-1, 5, 1, 6]);
    // Zero has no logarithm, so the axis becomes linear.
    expect(readScale({ ...log, dataMin: 0, dataMax: 87 })).toEqual([0, 100, 20, 5]);
  });

  it('fit the visible part after zooming', () => {
    const zoomed = { baselineScaling: 'zero', dataMin: 0, dataMax: 87, viewportMin: 20, viewportMax: 28 } as const;
    // The whole range keeps its bounds, but the step is recalculated for the visible span of 8,
    // which gives 8 steps of 1.
    expect(readScale(zoomed)).toEqual([0, 100, 1, 8]);
  });
});

// Each row holds the options, then the minimum and maximum number of decimals, which differ only
// in the logarithmic row.
it.each([
  [{ rangeType: 'data', range: { min: 0, max: 8700 } }, 0, 0],
  [{ rangeType: 'data', range: { min: 0, max: 0.87 } }, 1, 1],
  [{ rangeType: 'axis', range: { min: 0, max: 1.4e6 } }, 1, 1],
  [{ scale: 'log', rangeType: 'data', range: { min: 0.01, max: 1000 } }, 0, 4],
] as const)(
  'returns the number of decimals in the labels: %j',
  (options, minimumFractionDigits, maximumFractionDigits) => {
    expect(getLabelFormatInfo(options)).toEqual({ minimumFractionDigits, maximumFractionDigits });
  },
);
