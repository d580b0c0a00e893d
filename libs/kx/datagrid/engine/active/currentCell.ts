import { equals } from '../../../kernel/keyUtils.ts';
import type { CurrentCell } from '../../gridOptions.ts';
import type { GridHost } from '../host.ts';
import type { ActiveItem } from '../parts.ts';
import { indexAxisOf } from '../types.ts';
import { findDrawnIndex, findIndexes } from './findByKeys.ts';

type Place = CurrentCell;

/**
 * Returns the position at which the cell or header begins that covers an item, because it may span several rows,
 * columns or levels. Undefined if it isn't drawn.
 */
export function findStart({ cells, headers, frame }: GridHost, item: ActiveItem): ActiveItem | undefined {
  if (item.type === 'cell') {
    const cell = cells.at(item.row, item.column);
    return cell && { type: 'cell', row: cell.row, column: cell.column };
  }
  const { axis, level } = item;
  if (item.type === 'label') return frame.canvas.querySelector(`[data-label="${axis} ${level}"]`) ? item : undefined;
  const header = headers.at(axis, item.index, level);
  return header && { type: 'header', axis, index: header.index, level: header.level };
}

/** Describes a cell, header or label in the format of the option `currentCell`. */
export function describeItem({ cells, headers }: GridHost, item: ActiveItem): Place {
  if (item.type === 'label') return item;
  if (item.type === 'header') {
    const key = headers.at(item.axis, item.index, item.level)?.key;
    return { ...item, ...(key !== undefined && { key }) };
  }
  const { row, column } = item;
  const cell = cells.at(row, column);
  const indexes = { row, column };
  if (!cell) return { type: 'cell', indexes };
  return { type: 'cell', indexes, keys: cell.keys, extents: { row: cell.rowExtent, column: cell.columnExtent } };
}

/**
 * Whether both values refer to the same place. Ignores the extents of merged cells, which change as more or fewer of
 * their rows are drawn.
 */
export function isSamePlace(one: Place | null | undefined, other: Place): boolean {
  if (one?.type !== 'cell' || other.type !== 'cell') return equals(one, other);
  return equals(one.indexes, other.indexes) && equals(one.keys, other.keys);
}

/**
 * Finds the drawn cell, header or label to which a value of the option `currentCell` refers. Keys take precedence over
 * indexes.
 */
export function findDrawn(host: GridHost, place: Place): ActiveItem | undefined {
  const item = resolvePlace(host, place);
  return item && findStart(host, item);
}

function resolvePlace(host: GridHost, place: Place): ActiveItem | undefined {
  if (place.type === 'label') return place;
  // Recognizes headers by their axis, since applications may omit the type.
  if ('axis' in place) {
    const { axis, key, index, level = 0 } = place;
    const header = key === undefined ? undefined : host.headers.of(axis).find((each) => equals(each.key, key));
    if (header) return { type: 'header', axis, index: header.index, level: header.level };
    return key === undefined && index !== undefined ? { type: 'header', axis, index, level } : undefined;
  }
  const { keys, indexes } = place;
  const row = keys ? findDrawnIndex(host, 'row', keys.row) : indexes?.row;
  const column = keys ? findDrawnIndex(host, 'column', keys.column) : indexes?.column;
  return row === undefined || column === undefined ? undefined : { type: 'cell', row, column };
}

/** Like `findDrawn`, but also finds places that aren't drawn. */
export async function findAnywhere(host: GridHost, place: Place): Promise<ActiveItem | undefined> {
  const item = resolvePlace(host, place);
  if (item || place.type === 'label') return item;
  if ('axis' in place) {
    const { axis, key, level = host.headers.levelCount(axis) - 1 } = place;
    const indexAxis = indexAxisOf(axis);
    const index = (await findIndexes(host, { [indexAxis]: key }))?.[indexAxis];
    return index === undefined ? undefined : { type: 'header', axis, index, level };
  }
  const { row, column } = (await findIndexes(host, place.keys ?? {})) ?? {};
  return row === undefined || column === undefined ? undefined : { type: 'cell', row, column };
}
