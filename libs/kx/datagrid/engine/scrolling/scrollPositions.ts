import { findCommonDistance } from 'vdom-components/utils';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { GridScrollPosition } from '../../gridOptions.ts';
import { findIndexes, isSet, lookUpIndexes } from '../active/findByKeys.ts';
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

const keyOfRow = ({ cells, headers, parts, windows }: GridHost, row: number): unknown =>
  cells.at(row, windows.column.indexAt(parts.viewport.left))?.keys.row ?? headers.at('row', row)?.key;

/**
 * Asks the source where the visible rows are now, and returns one that has moved like most of them. Undefined if most
 * are still in their places, or if the user is at the very start of the data.
 */
export async function findMove(host: GridHost): Promise<{ readonly from: number; readonly to: number } | undefined> {
  const { top } = host.parts.viewport;
  const first = host.windows.row.indexAt(top);
  if (top === 0 && first === 0) return undefined;
  const moves: { readonly from: number; readonly to: number }[] = [];
  // Another user may have moved only the first one. Looking up all rows could take long.
  for (const from of [first, first + 1, first + 2]) {
    const key = keyOfRow(host, from);
    const to = isSet(key) ? (await lookUpIndexes(host, { row: key, column: null }))?.row : undefined;
    if (to === first && from === first) return undefined;
    if (to !== undefined) moves.push({ from, to });
  }
  const distance = findCommonDistance(moves.map(({ from, to }) => to - from));
  return distance === 0 ? undefined : moves.find(({ from, to }) => to - from === distance);
}

/** Returns the user's position in the format of the option `scrollPosition`. */
export function describePosition(host: GridHost): GridScrollPosition {
  const { windows, cells, headers, parts } = host;
  const { left: x, top: y } = parts.viewport;
  const [rowIndex, columnIndex] = [windows.row.indexAt(y), windows.column.indexAt(x)];
  const rowKey = keyOfRow(host, rowIndex);
  const columnKey = cells.at(rowIndex, columnIndex)?.keys.column ?? headers.at('column', columnIndex)?.key;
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
