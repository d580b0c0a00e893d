/*
 * Checks how patterns, markers and gaps are resolved from the options of an item, its series and
 * the style defaults. The charts are tiny ones without rendering, built by `chartOf`.
 */
import { expect, it } from 'vitest';
import type { ChartOptions } from '../chartOptions.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { getDataItemGaps, getPattern } from './colors.ts';
import { getMarkerColor, getMarkerSize, isMarkerDisplayed } from './markers.ts';

/**
 * A sample only states the options it is about. The other options are spread last, so they can
 * replace the group.
 */
const chartOf = ({ series = [{ items: [1] }], ...options }: ChartOptions) =>
  new PlainChart({ groups: ['a'], series, ...options });

// The series has "smallChecker" in all samples, so a result of undefined shows that the type of
// the series matters.
it.each([
  { what: 'from the series if the item leaves it open', type: 'bar', item: 'auto', pattern: 'smallChecker' },
  { what: 'from the item', type: 'bar', item: 'largeDiamond', pattern: 'largeDiamond' },
  { what: 'none for a point of a line', type: 'line', item: 'auto', pattern: undefined },
] as const)('resolves the pattern of an item: $what', ({ type, item, pattern }) => {
  const series = [{ pattern: 'smallChecker', items: [{ value: 1, pattern: item }] }];
  expect(getPattern(chartOf({ type, series }), 0, 0)).toBe(pattern);
});

it.each([
  { type: 'scatter', isShown: true },
  { type: 'line', isShown: false },
  { type: 'line', lineType: 'none', isShown: true },
  { type: 'line', markerDisplayed: 'on', isShown: true },
] as const)('shows markers if nothing else represents the items: $type $lineType $markerDisplayed', (sample) => {
  // The sample is spread last, so its values replace "auto". Taking out `isShown` keeps the
  // expected result out of the series options.
  const { type, isShown, ...seriesOptions } = {
    lineType: 'auto' as const,
    markerDisplayed: 'auto' as const,
    ...sample,
  };
  // The two colors tell the cases apart: a displayed marker is blue, a hidden one falls back to
  // the red of its series.
  const chart = chartOf({ type, series: [{ ...seriesOptions, color: 'red', markerColor: 'blue', items: [1] }] });
  expect(isMarkerDisplayed(chart, 0, 0)).toBe(isShown);
  expect(getMarkerColor(chart, 0, 0)).toBe(isShown ? 'blue' : 'red');
});

// 8 * 0.6 is 4.8, which is rounded up to 5.
it('draws smaller markers in an overview', () => {
  expect(getMarkerSize(chartOf({ _isOverview: true, styleDefaults: { markerSize: 8 } }), 0, 0)).toBe(5);
});

// A number without a percent sign has no effect as `dataItemGaps`, whereas `sliceGaps` is a number
// already.
it.each([
  [{}, 0.5],
  [{ threeDEffect: 'on' }, 0],
  [{ dataItemGaps: '25%' }, 0.25],
  [{ dataItemGaps: 25 }, 0],
  [{ sliceGaps: 0.3 }, 0.3],
] as const)('with the styles %o, gaps between items have %d of their maximum size', (styleDefaults, gaps) => {
  expect(getDataItemGaps(chartOf({ styleDefaults }))).toBe(gaps);
});
