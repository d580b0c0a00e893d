/*
 * Translates between locators and the elements of a table, in both directions. A locator names a
 * kind of part by its sub-ID and gives its position by row and column index. Whatever can't be
 * matched gives null in either direction.
 */
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';

const subId = {
  cell: 'kx-table-cell',
  header: 'kx-table-header',
  ascending: 'kx-table-sort-ascending',
  descending: 'kx-table-sort-descending',
  footer: 'kx-table-footer',
} as const;

const iconClass = { [subId.ascending]: tableClass.ascendingIcon, [subId.descending]: tableClass.descendingIcon };

/**
 * A missing or unreadable index becomes NaN. It fails the checks for `index >= 0` and finds no
 * cell in a list, so the result is null.
 */
const indexIn = (locator: SubIdLocator, name: string) => Number.parseInt(String(locator[name]), 10);

/** Finds a part of a table by its locator, for test automation. */
export function nodeOf({ table, rows, frame }: TableHost, locator: SubIdLocator | null): Element | null {
  // Without a sub-ID, the locator stands for the table itself.
  if (!locator?.subId) return table;
  const index = indexIn(locator, 'index');
  switch (locator.subId) {
    case subId.cell: {
      const row = rows.at(indexIn(locator, 'rowIndex'));
      return (row && frame.cellsOf(row)[indexIn(locator, 'columnIndex')]) ?? null;
    }
    case subId.header:
      return (index >= 0 && frame.headerCell(index)) || null;
    case subId.ascending:
    case subId.descending:
      return (index >= 0 && frame.headerCell(index)?.querySelector(`.${iconClass[locator.subId]}`)) || null;
    case subId.footer:
      return (index >= 0 && frame.footerCell(index)) || null;
    default:
      return null;
  }
}

/** With `isHeaderOnly`, returns the header cell's locator for a sort icon. */
export function locatorOf({ rows, frame }: TableHost, node: Node, isHeaderOnly = false): SubIdLocator | null {
  // The column is needed for every kind of locator, so a node outside all columns has none.
  const index = frame.columnAt(node);
  if (index === undefined || index < 0) return null;
  const row = rows.containing(node);
  if (row) return { subId: subId.cell, rowIndex: rows.indexOf(row), columnIndex: index };
  if (frame.footerRow.contains(node)) return { subId: subId.footer, index };
  if (!frame.headerRow.contains(node)) return null;
  // A text node has no `closest`, so the search for a sort icon starts at its parent.
  const icon = node instanceof Element ? node : node.parentElement;
  const sorted = [subId.ascending, subId.descending].find((name) => icon?.closest(`.${iconClass[name]}`));
  return { subId: isHeaderOnly || !sorted ? subId.header : sorted, index };
}
