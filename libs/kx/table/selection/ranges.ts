import { Logger } from '../../kernel/logger.ts';
import { type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import type { SelectionRange, SelectionRanges } from '../tableOptions.ts';

export interface SelectedSets {
  readonly row: KeySet;
  readonly column: KeySet;
}

/** Rows and columns that ranges refer to. Row indexes count all rows in the data, not only the displayed ones. */
export interface Selectable {
  readonly rows: readonly { readonly key: unknown; readonly index: number }[];
  readonly columns: readonly unknown[];
  indexOfRow(key: unknown): number | undefined;
  indexOfColumn(key: unknown): number;
}

export const emptySelection: SelectedSets = { row: new KeySetImpl(), column: new KeySetImpl() };

export const isEmptySelection = ({ row, column }: SelectedSets): boolean =>
  row.clear() === row && column.clear() === column;

/** Converts a selection to ranges, one for each row or column. */
export function toRanges({ row, column }: SelectedSets, selectable: Selectable): SelectionRanges {
  const rows = KeySetUtils.toArray(row).map((key): SelectionRange => {
    const index = { row: selectable.indexOfRow(key) ?? null };
    return { startIndex: index, endIndex: index, startKey: { row: key }, endKey: { row: key } };
  });
  const columns = KeySetUtils.toArray(column).map((key): SelectionRange => {
    const index = { column: selectable.indexOfColumn(key) };
    return { startIndex: index, endIndex: index, startKey: { column: key }, endKey: { column: key } };
  });
  return Object.assign([...rows, ...columns], row.isAddAll() && { inverted: true });
}

type Axis = 'row' | 'column';

/** Returns where a range starts and ends on one axis. Keys take precedence over indexes. */
function endsOf({ startIndex, endIndex, startKey, endKey }: SelectionRange, axis: Axis, selectable: Selectable) {
  const find = (key: unknown) => (axis === 'row' ? selectable.indexOfRow(key) : selectable.indexOfColumn(key));
  const toEnd = (key: unknown, index: number | null | undefined) => {
    const hasKey = key !== undefined && key !== null;
    return { isNamed: hasKey, key, index: (hasKey ? find(key) : index) ?? undefined };
  };
  return {
    start: toEnd(startKey?.[axis], startIndex?.[axis]),
    end: toEnd(endKey?.[axis], endIndex?.[axis]),
  };
}

function describeRange(axis: Axis, { startIndex, endIndex, startKey, endKey }: SelectionRange): string {
  return [
    `Error: Cannot resolve ${axis} range in selection - `,
    ` start ${axis} key: ${startKey?.[axis]}`,
    ` end ${axis} key: ${endKey?.[axis]}`,
    ` start ${axis} index: ${startIndex?.[axis]}`,
    ` end ${axis} index: ${endIndex?.[axis]}`,
  ].join('\n');
}

/** Returns the keys in a range. Undefined if the range is on the other axis. */
function keysIn(range: SelectionRange, axis: Axis, selectable: Selectable): readonly unknown[] | undefined {
  const { start, end } = endsOf(range, axis, selectable);
  if (!start.isNamed && !end.isNamed && start.index === undefined && end.index === undefined) return undefined;
  // Rows after the last displayed one aren't known yet.
  const last = axis === 'row' ? (selectable.rows.at(-1)?.index ?? -1) : selectable.columns.length - 1;
  const to = end.index === undefined ? (end.isNamed ? last : undefined) : Math.min(end.index, last);
  if (start.index !== undefined && start.index >= 0 && to !== undefined && start.index <= to) {
    const from = start.index;
    return axis === 'row'
      ? selectable.rows.filter(({ index }) => index >= from && index <= to).map(({ key }) => key)
      : selectable.columns.slice(from, to + 1);
  }
  if (axis === 'row') Logger.warn(describeRange(axis, range));
  else Logger.error(describeRange(axis, range));
  return axis === 'row' && start.isNamed && end.isNamed ? [start.key, end.key] : [];
}

/**
 * Converts ranges to keys. Rows and columns can't be selected together, so the last range decides which of the two are
 * selected.
 */
export function toSelectedSets(ranges: SelectionRanges | null | undefined, selectable: Selectable): SelectedSets {
  let selected = emptySelection;
  for (const range of ranges ?? []) {
    if (!(range.startIndex || range.startKey) || !(range.endIndex || range.endKey)) {
      Logger.error('Error: Invalid range object in selection. Both start and end objects must be specified');
      continue;
    }
    const rows = keysIn(range, 'row', selectable);
    const columns = rows ? undefined : keysIn(range, 'column', selectable);
    if (rows) selected = { row: selected.row.add(rows), column: emptySelection.column };
    else if (columns) selected = { row: emptySelection.row, column: selected.column.add(columns) };
    else Logger.error('Error: Invalid range object');
  }
  if (!ranges?.inverted) return selected;
  return { row: selected.row.addAll().delete(KeySetUtils.toArray(selected.row)), column: emptySelection.column };
}
