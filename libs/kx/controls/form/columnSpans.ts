/**
 * How many columns each field of a form gets, in their order. One that wants more than are left in its row begins the next
 * row, or else makes do with those.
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

/** Makes the label of a field that spans several columns as wide as those of fields in one. */
export function getLabelWidth(
  labelWidth: string,
  { colspan, columnGap }: { readonly colspan: number; readonly columnGap: string },
): string {
  const [, value] = /^([\d.]+)(?:vw|vmin|vmax|%)$/.exec(labelWidth) ?? [];
  if (colspan <= 1 || value === undefined) return labelWidth;
  return `calc((${labelWidth} / ${colspan}) - (${columnGap} * ${colspan - 1} * ${value} / ${colspan} / 100))`;
}
