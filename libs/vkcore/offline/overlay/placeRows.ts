import { createComparison } from '../../model/childSort.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { ListedRecords } from './listChanges.ts';

/**
 * Moves changed rows to their places in the list's order, and adds those that the page lacks. All other rows keep the
 * server's order, which the device can't always reproduce. If the order is unknown, adds missing rows at the top.
 */
export function placeRows(page: CollectionOfRows, changedRows: readonly Row[], { shape, sort }: ListedRecords): void {
  if (changedRows.length === 0) return;
  const { rows } = page;
  const compareValues = createComparison(page.sort ?? sort ?? [], shape.fields);
  if (!compareValues) {
    page.setRows([...changedRows.filter((row) => !rows.includes(row)), ...rows]);
    return;
  }
  const compare = (a: Row, b: Row) => compareValues(a.currentValues, b.currentValues);
  const changed = new Set(changedRows);
  const result = rows.filter((row) => !changed.has(row));
  const findPlace = (isAfter: (row: Row) => boolean) => {
    const index = result.findIndex(isAfter);
    return index < 0 ? result.length : index;
  };
  const places = changedRows.map((row) => {
    const [first, last] = [
      findPlace((other) => compare(other, row) >= 0),
      findPlace((other) => compare(other, row) > 0),
    ];
    const index = rows.indexOf(row);
    // Among equal rows, it stays where it was.
    const current = index < 0 ? last : rows.slice(0, index).filter((other) => !changed.has(other)).length;
    return { row, place: Math.min(Math.max(current, first), last) };
  });
  places.sort((a, b) => a.place - b.place || compare(a.row, b.row));
  for (const { row, place } of places.toReversed()) result.splice(place, 0, row);
  page.setRows(result);
}
