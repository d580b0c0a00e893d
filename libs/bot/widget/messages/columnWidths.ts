const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/**
 * Returns the width of each column in percent, based on the widths in the headings. Columns with a width of undefined
 * or 0 share the remaining space.
 */
export function columnWidths(wanted: readonly (number | undefined)[]): readonly number[] {
  const even = wanted.map(() => 100 / wanted.length);
  const widths = wanted.map((width) => Number(width) || 0);
  const total = sum(widths);
  const openCount = widths.filter((width) => width === 0).length;
  if (widths.some((width) => width < 0 || width > 100)) return even;
  if (openCount === 0) return widths.map((width) => (width * 100) / total);
  return total < 100 ? widths.map((width) => width || (100 - total) / openCount) : even;
}
