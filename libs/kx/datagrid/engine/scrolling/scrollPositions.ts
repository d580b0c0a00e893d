import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { GridScrollPosition } from '../../gridOptions.ts';
import { findIndexes, isSet } from '../active/findByKeys.ts';
import type { GridHost } from '../host.ts';

/**
 * Returns the first row and column to show. If a key no longer exists, uses the index or the pixels of the position.
 */
export async function findStartPlace(host: GridHost, position: GridScrollPosition): Promise<GridPlace<number>> {
  const { windows, read } = host;
  const { rowKey, columnKey, rowIndex, columnIndex, x, y } = position;
  const hasKey = (isSet(rowKey) || isSet(columnKey)) && read('scrollToKey') !== 'never';
  const found = hasKey ? await findIndexes(host, { row: rowKey, column: columnKey }) : undefined;
  const findIndex = (index: number | null | undefined, position: number | null | undefined, axis: GridAxis) =>
    Math.max(0, found?.[axis] ?? index ?? (isSet(position) ? Math.round(position / windows[axis].average) : 0));
  return { row: findIndex(rowIndex, y, 'row'), column: findIndex(columnIndex, x, 'column') };
}

/**
 * Removes the keys from a position at the very start of the data. Users then stay there, and see rows and columns that
 * are inserted before the first one.
 */
export const keepAtStart = (position: GridScrollPosition): GridScrollPosition => ({
  ...position,
  ...(position.y === 0 && position.rowIndex === 0 && { rowKey: null }),
  ...(position.x === 0 && position.columnIndex === 0 && { columnKey: null }),
});

/** Returns the user's position in the format of the option `scrollPosition`. */
export function describePosition({ windows, cells, headers, parts }: GridHost): GridScrollPosition {
  const { left: x, top: y } = parts.viewport;
  const [rowIndex, columnIndex] = [windows.row.indexAt(y), windows.column.indexAt(x)];
  const { keys } = cells.at(rowIndex, columnIndex) ?? {};
  const rowKey = keys?.row ?? headers.at('row', rowIndex)?.key;
  const columnKey = keys?.column ?? headers.at('column', columnIndex)?.key;
  return {
    x,
    y,
    rowIndex,
    columnIndex,
    ...(rowKey !== undefined && { rowKey }),
    ...(columnKey !== undefined && { columnKey }),
    offsetX: x - windows.column.positionOf(columnIndex),
    offsetY: y - windows.row.positionOf(rowIndex),
  };
}
