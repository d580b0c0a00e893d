/*
 * Checks that findSeriesColors gives a value the same color across charts and restarts, and avoids
 * duplicates within one chart. Three custom properties on the root element act as the theme, and
 * afterEach removes them again.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { useOfflineApp } from '../../../common/offlineApp.testing.ts';
import { findSeriesColors } from './seriesColors.ts';

const { style } = document.documentElement;
const themeColors = ['#ff0000', '#00ff00', '#0000ff'];

const app = useOfflineApp();

beforeEach(() => {
  for (const [at, color] of themeColors.entries()) style.setProperty(`--series-${at + 1}`, color);
});
afterEach(() => {
  for (const at of themeColors.keys()) style.removeProperty(`--series-${at + 1}`);
});

it('uses the colors in their order, and keeps the color of a value in all charts and after a restart', async () => {
  const find = (...values: readonly string[]) => {
    const colors = findSeriesColors('Rank', values);
    return values.map((value) => colors.get(value));
  };
  const [red, green, blue] = themeColors;
  expect(find('Hot', 'Warm', 'Cool')).toEqual([red, green, blue]);
  await app.restart();
  expect(find('Cool', 'Hot')).toEqual([blue, red]);
  // The theme has no fourth color, so "Cold" gets the same color as a value of another chart.
  expect(find('Cold')).toEqual([red]);
  // "Cold" is at place 3, and 3 % 3 leads to red, which "Hot" already has here. It gets the first
  // unused color, the lighter red rgb(255, 115, 115).
  const [cold, ...others] = find('Cold', 'Hot', 'Warm', 'Cool');
  expect(others).toEqual(themeColors);
  expect(themeColors).not.toContain(cold);
});
