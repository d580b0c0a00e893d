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
  let remainingWidth = available - columns.reduce((sum, { width }) => sum + (width ?? 0), 0);
  // Columns whose width isn't final yet.
  let openColumns: readonly Share[] = columns
    .map((column, index) => ({ column, index }))
    .filter(({ column }) => column.width === undefined && !column.isHidden);
  while (remainingWidth > 0 && openColumns.length > 0) {
    const limitedColumn = share(openColumns, remainingWidth, widths);
    if (!limitedColumn) return widths;
    openColumns = openColumns.filter((each) => each !== limitedColumn);
    remainingWidth -= widths[limitedColumn.index] ?? 0;
  }
  return widths;
}

/**
 * Writes the columns' shares into `widths`, up to the first one outside its limits. Returns that column, whose width is
 * then final.
 */
function share(openColumns: readonly Share[], availableWidth: number, widths: number[]): Share | undefined {
  let weight = openColumns.reduce((sum, { column }) => sum + column.weight, 0);
  let remainingWidth = availableWidth;
  for (const each of openColumns) {
    const { minWidth, maxWidth, weight: columnWeight } = each.column;
    const width = Math.floor((columnWeight / weight) * remainingWidth);
    widths[each.index] = Math.max(minWidth, Math.min(maxWidth, width));
    if (width < minWidth || width > maxWidth) return each;
    weight -= columnWeight;
    remainingWidth -= width;
  }
  return undefined;
}
