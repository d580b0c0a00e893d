import { afterEach, beforeEach, expect, it } from 'vitest';
import { SeriesColors } from './seriesColors.ts';

const { style } = document.documentElement;
const themeColors = ['#ff0000', '#00ff00', '#0000ff'];

beforeEach(() => {
  for (const [at, color] of themeColors.entries()) style.setProperty(`--series-${at + 1}`, color);
});
afterEach(() => {
  for (const at of themeColors.keys()) style.removeProperty(`--series-${at + 1}`);
});

it('keeps the color of a value in all charts, and never repeats a color within a chart', () => {
  const colors = new SeriesColors();
  const find = (...values: readonly string[]) => values.map((value) => colors.findColors('Rank', values).get(value));
  const [hot, warm, cool] = find('Hot', 'Warm', 'Cool');
  expect([hot, warm, cool].toSorted()).toEqual(themeColors.toSorted());
  expect(find('Cool', 'Hot')).toEqual([cool, hot]);
  // The theme has no fourth color, so "Cold" gets the same color as a value of another chart.
  expect(themeColors).toContain(find('Cold')[0]);
  const all = colors.findColors('Rank', ['Hot', 'Warm', 'Cool', 'Cold']);
  expect(new Set(all.values()).size).toBe(4);
  expect(all.get('Hot')).toBe(hot);
});

it('gives a value the same color, whichever chart is drawn first', () => {
  const find = (...values: readonly string[]) => new SeriesColors().findColors('Stage', values).get('Negotiation');
  expect(find('Negotiation')).toBe(find('Lost', 'Negotiation'));
});
