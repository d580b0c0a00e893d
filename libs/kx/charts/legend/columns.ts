export interface ColumnRoom {
  readonly width: number;
  /** Infinity if the legend scrolls. */
  readonly height: number;
  /** True if the items fill the whole width of each row. False if they are in as few columns as possible. */
  readonly isRowFlow: boolean;
}

interface ItemSizes {
  readonly count: number;
  readonly itemWidth: number;
  readonly symbolWidth: number;
  readonly rowHeight: number;
  readonly rowGap: number;
  readonly columnGap: number;
}

export interface Columns {
  readonly rows: number;
  readonly columns: number;
  readonly width: number;
}

const none: Columns = { rows: 0, columns: 0, width: 0 };

/** Returns the number of rows and columns. Both are 0 if there is no space for a single item. */
export function _calcColumns({ width, height, isRowFlow }: ColumnRoom, sizes: ItemSizes): Columns {
  const { count, itemWidth, symbolWidth, rowHeight, rowGap, columnGap } = sizes;
  const fittingRows = Math.floor((height + rowGap) / (rowHeight + rowGap));
  if (count === 0 || fittingRows <= 0) return none;
  let [rows, columns] = [count, 1];
  if (isRowFlow) {
    const fittingColumns = Math.floor((width + columnGap) / (itemWidth + columnGap));
    columns = Math.min(Math.max(fittingColumns, 1), count);
    rows = Math.min(fittingRows, Math.ceil(count / columns));
  } else {
    rows = Math.min(fittingRows, count);
  }
  columns = Math.ceil(count / rows);
  rows = Math.ceil(count / columns);
  const columnWidth = Math.min(itemWidth, (width - columnGap * (columns - 1)) / columns);
  return columnWidth < symbolWidth ? none : { rows, columns, width: columnWidth };
}
