/** Column in the fixed layout. */
export interface SharedColumn {
  /** Undefined for columns that share the remaining width. */
  readonly width?: number | undefined;
  readonly weight: number;
  readonly minWidth: number;
  readonly maxWidth: number;
  readonly isHidden: boolean;
}

interface Share {
  readonly column: SharedColumn;
  readonly index: number;
}

/**
 * Distributes the width that fixed columns leave among the others, by weight and within their limits. The last column
 * gets the remainder from rounding. If no width is left, each column gets its minimum, and the table is wider than its
 * container.
 */
export function shareWidths(columns: readonly SharedColumn[], available: number): readonly number[] {
  const widths = columns.map(({ width, minWidth, isHidden }) => width ?? (isHidden ? 0 : minWidth));
  let free = available - columns.reduce((sum, { width }) => sum + (width ?? 0), 0);
  let open: readonly Share[] = columns
    .map((column, index) => ({ column, index }))
    .filter(({ column }) => column.width === undefined && !column.isHidden);
  while (free > 0 && open.length > 0) {
    const bounded = share(open, free, widths);
    if (!bounded) return widths;
    open = open.filter((each) => each !== bounded);
    free -= widths[bounded.index] ?? 0;
  }
  return widths;
}

/**
 * Writes the columns' shares into `widths`, up to the first one outside its limits. Returns that column, whose width is
 * then final.
 */
function share(open: readonly Share[], free: number, widths: number[]): Share | undefined {
  let weight = open.reduce((sum, { column }) => sum + column.weight, 0);
  let left = free;
  for (const each of open) {
    const { minWidth, maxWidth, weight: own } = each.column;
    const width = Math.floor((own / weight) * left);
    widths[each.index] = Math.max(minWidth, Math.min(maxWidth, width));
    if (width < minWidth || width > maxWidth) return each;
    weight -= own;
    left -= width;
  }
  return undefined;
}
