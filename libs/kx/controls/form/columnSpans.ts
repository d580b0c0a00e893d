/**
 * Returns the number of columns for each field of a form. A field that doesn't fit into the rest of its row starts a
 * new row if `isWrapping` is true. Otherwise it gets the columns that are left.
 */
export function fitSpans(wantedSpans: readonly number[], columns: number, isWrapping: boolean): readonly number[] {
  let remaining = columns;
  return wantedSpans.map((span) => {
    const limitedSpan = Math.min(span, columns);
    if (remaining === 0 || (isWrapping && limitedSpan > remaining)) remaining = columns;
    const fitted = Math.min(limitedSpan, remaining);
    remaining -= fitted;
    return fitted;
  });
}

/**
 * Returns the label width of a field that spans several columns. It makes the label as wide as those of fields with one
 * column.
 */
export function getLabelWidth(
  labelWidth: string,
  { colspan, columnGap }: { readonly colspan: number; readonly columnGap: string },
): string {
  const [, value] = /^([\d.]+)(?:vw|vmin|vmax|%)$/.exec(labelWidth) ?? [];
  if (colspan <= 1 || value === undefined) return labelWidth;
  return `calc((${labelWidth} / ${colspan}) - (${columnGap} * ${colspan - 1} * ${value} / ${colspan} / 100))`;
}
