import { findCommonDistance } from 'vdom-components/utils';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { GridScrollPosition } from '../../gridOptions.ts';
import { findIndexes, isSet, lookUpIndexes } from '../active/findByKeys.ts';
import type { GridHost } from '../host.ts';
import { isVisible } from './visibleCells.ts';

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

interface Move {
  readonly from: number;
  readonly to: number;
}

/** Asks the source where a row is now. */
async function findMoveOf(host: GridHost, from: number): Promise<Move | undefined> {
  const key = keyOfRow(host, from);
  const to = isSet(key) ? (await lookUpIndexes(host, { row: key, column: null }))?.row : undefined;
  return to === undefined ? undefined : { from, to };
}

/**
 * Asks the source where the visible rows are now, and returns one that has moved like most of them. If the row that the
 * user is in would leave the view, returns that one. Undefined if most are still in their places, or if the user is at
 * the very start of the data.
 */
export async function findMove(host: GridHost): Promise<Move | undefined> {
  const { top, height } = host.parts.viewport;
  const { row: rows } = host.windows;
  const first = rows.indexAt(top);
  if (top === 0 && first === 0) return undefined;
  const moves: Move[] = [];
  // Another user may have moved only the first one. Looking up all rows could take long.
  for (const from of [first, first + 1, first + 2]) {
    const move = await findMoveOf(host, from);
    if (move?.to === first && from === first) return undefined;
    if (move) moves.push(move);
  }
  const distance = findCommonDistance(moves.map(({ from, to }) => to - from));
  if (distance === 0) return undefined;
  const { current } = host.parts.active;
  const isInView = current?.type === 'cell' && isVisible(host, 'row', current.row);
  const own = isInView ? await findMoveOf(host, current.row) : undefined;
  const visibleCount = height / rows.average;
  const ownPlace = own && own.to - first - (distance ?? 0);
  const wouldLeave = ownPlace !== undefined && (ownPlace < 0 || ownPlace >= visibleCount);
  // If another user has moved this row far away, the others stay.
  if (own && wouldLeave && Math.abs(own.to - own.from) < visibleCount) return own;
  return moves.find(({ from, to }) => to - from === distance);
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
