/**
 * Returns the number of columns for each field of a form. A field that doesn't fit into the rest of its row starts a
 * new row if `isWrapping` is true. Otherwise it gets the columns that are left.
 */
export function fitSpans(wanted: readonly number[], columns: number, isWrapping: boolean): readonly number[] {
  let left = columns;
  return wanted.map((span) => {
    const whole = Math.min(span, columns);
    if (left === 0 || (isWrapping && whole > left)) left = columns;
    const fitted = Math.min(whole, left);
    left -= fitted;
    return fitted;
  });
}

/** Returns a label width for a field with several columns that matches the labels of fields with one column. */
export function getLabelWidth(
  labelWidth: string,
  { colspan, columnGap }: { readonly colspan: number; readonly columnGap: string },
): string {
  const [, value] = /^([\d.]+)(?:vw|vmin|vmax|%)$/.exec(labelWidth) ?? [];
  if (colspan <= 1 || value === undefined) return labelWidth;
  return `calc((${labelWidth} / ${colspan}) - (${columnGap} * ${colspan - 1} * ${value} / ${colspan} / 100))`;
}
