const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/**
 * Returns the width of each column in percent, based on the widths in the headings. Columns with a width of undefined
 * or 0 share the remaining space. If the requested widths are impossible, all columns are equally wide.
 */
export function columnWidths(requestedWidths: readonly (number | undefined)[]): readonly number[] {
  const equalWidths = requestedWidths.map(() => 100 / requestedWidths.length);
  const widths = requestedWidths.map((width) => Number(width) || 0);
  const total = sum(widths);
  const unspecifiedCount = widths.filter((width) => width === 0).length;
  if (widths.some((width) => width < 0 || width > 100)) return equalWidths;
  if (unspecifiedCount === 0) return widths.map((width) => (width * 100) / total);
  return total < 100 ? widths.map((width) => width || (100 - total) / unspecifiedCount) : equalWidths;
}
