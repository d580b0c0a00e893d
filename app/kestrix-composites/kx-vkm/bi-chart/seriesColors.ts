import { ColorAttributeGroupHandler } from 'kxs/kxattributegrouphandler';
import { Color } from 'kxs/kxcolor';
import { webstore } from 'vkcore';
import { isValues } from '../../../templates/record.ts';
import { Constants } from '../../../vocabulary/index.ts';

/** Share of white in the lighter colors, which a chart uses if the theme has too few colors. */
const tint = 0.45;

function lighten(color: string): string {
  const parsed = new Color(color);
  const channels = [parsed.getRed(), parsed.getGreen(), parsed.getBlue()];
  return `rgb(${channels.map((channel) => Math.round(channel + (255 - channel) * tint)).join(', ')})`;
}

/** Stores the values of a series, and returns all that the user has seen so far, in the order of their appearance. */
function rememberValues(seriesName: string, values: readonly string[]): readonly string[] {
  const store = webstore.WebStoreFactory.getLocalStore();
  const stored = store.get(Constants.SERIES_VALUES);
  const valuesBySeries = isValues(stored) ? stored : {};
  const known = [valuesBySeries[seriesName] ?? []].flat().map(String);
  const all = [...new Set([...known, ...values])];
  if (all.length > known.length) store.set(Constants.SERIES_VALUES, { ...valuesBySeries, [seriesName]: all });
  return all;
}

/**
 * Returns the colors of a chart's values. A value such as "Hot" has the same color in all reports, and on the next day.
 * Only if another value of the chart already has this color, it gets another one. `seriesName` is the name of the
 * column with the values, such as "Rank".
 */
export function findSeriesColors(seriesName: string, values: readonly unknown[]): ReadonlyMap<unknown, string> {
  const known = rememberValues(seriesName, values.map(String));
  const themeColors = ColorAttributeGroupHandler.__processAttrDiv(document.documentElement);
  const allColors = [...themeColors, ...themeColors.map(lighten)];
  const placeOf = (value: unknown) => known.indexOf(String(value));
  const colors = new Map<unknown, string>();
  for (const value of values.toSorted((one, other) => placeOf(one) - placeOf(other))) {
    const usedColors = new Set(colors.values());
    const color = themeColors[placeOf(value) % themeColors.length] ?? 'currentColor';
    colors.set(value, usedColors.has(color) ? (allColors.find((each) => !usedColors.has(each)) ?? color) : color);
  }
  return colors;
}
