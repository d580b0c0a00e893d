import { ColorAttributeGroupHandler } from 'kxs/kxattributegrouphandler';
import { Color } from 'kxs/kxcolor';
import { Runtime } from 'vkcore';

/** Share of white in the lighter colors, which a chart uses if the theme has too few colors. */
const tint = 0.45;

function lighten(color: string): string {
  const parsed = new Color(color);
  const channels = [parsed.getRed(), parsed.getGreen(), parsed.getBlue()];
  return `rgb(${channels.map((channel) => Math.round(channel + (255 - channel) * tint)).join(', ')})`;
}

/**
 * Returns a number that only depends on the value, so that users see the same colors every day, whichever report they open
 * first.
 */
function hash(value: unknown): number {
  let sum = 0;
  for (const character of String(value)) sum = (sum * 129 + (character.codePointAt(0) ?? 0)) % 1_000_003;
  return sum;
}

/** Assigns the colors of series, so that a value such as "Hot" has the same color in all reports. */
export class SeriesColors {
  /** Colors by series name and value. */
  readonly #assigned = new Map<string, Map<unknown, string>>();

  static getInstance(): SeriesColors {
    return Runtime.current.get(SeriesColors);
  }

  /**
   * Returns the colors of a chart's values. Two values that were first drawn in different charts may have the same
   * color. In a chart with both, the second one gets another color. `seriesName` is the name of the column with the
   * values, such as "Rank".
   */
  findColors(seriesName: string, values: readonly unknown[]): ReadonlyMap<unknown, string> {
    const assigned = this.#assigned.get(seriesName) ?? new Map<unknown, string>();
    this.#assigned.set(seriesName, assigned);
    const themeColors = ColorAttributeGroupHandler.__processAttrDiv(document.documentElement);
    const allColors = [...themeColors, ...themeColors.map(lighten)];
    const colors = new Map<unknown, string>();
    const usedColors = new Set<string>();
    const use = (value: unknown, color: string) => {
      colors.set(value, color);
      usedColors.add(color);
    };
    for (const value of values) {
      const color = assigned.get(value);
      if (color && !usedColors.has(color)) use(value, color);
    }
    const takenColors = new Set(assigned.values());
    for (const value of values) {
      if (colors.has(value)) continue;
      const unusedColors = allColors.filter((color) => !usedColors.has(color));
      const first = hash(value) % themeColors.length;
      const color =
        [...themeColors.slice(first), ...themeColors.slice(0, first)].find((each) => !takenColors.has(each)) ??
        unusedColors[0] ??
        allColors[colors.size % allColors.length] ??
        'currentColor';
      use(value, color);
      takenColors.add(color);
      if (!assigned.has(value)) assigned.set(value, color);
    }
    return colors;
  }
}
