/*
 * Provides sample data and helpers for browser tests of the table. Tests get a table from
 * showTable, which resolves once the page has settled, and pass it to functions that read its
 * content as plain strings or find a row.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxtable';
import { putFingerDown, type useTestPage } from 'kxs/kxtestpage';
import { vi } from 'vitest';

type Table = HTMLElementTagNameMap['kx-table'];

export interface Town {
  readonly id: string;
  readonly people: number;
}

/**
 * Ordered by id but not by people, so sorting by people visibly moves rows: Dingle, Mallow,
 * Galway, Kerry, Cork.
 */
export const towns: readonly Town[] = [
  { id: 'Cork', people: 222 },
  { id: 'Dingle', people: 2 },
  { id: 'Galway', people: 85 },
  { id: 'Kerry', people: 156 },
  { id: 'Mallow', people: 13 },
];

export const providerOf = (rows: readonly Town[]) => new ArrayDataProvider(rows, { keyAttributes: 'id' });

/** Shows a table of towns, and waits for its rows. */
export async function showTable(page: ReturnType<typeof useTestPage>, properties: Partial<Table> = {}): Promise<Table> {
  const table = document.createElement('kx-table');
  const columns = [
    { id: 'id', headerText: 'Town', field: 'id' },
    { id: 'people', headerText: 'People', field: 'people' },
  ];
  // The given properties come last, so a test can replace the data or the columns.
  Object.assign(table, { data: providerOf(towns), columns, ...properties });
  table.style.blockSize = '400px';
  page.host.append(table);
  await page.settle();
  return table;
}

/** Returns the text of each visible row. */
export const textsIn = (table: Table, selector = '.kx-table-body-row'): readonly string[] =>
  [...table.querySelectorAll<HTMLTableRowElement>(selector)]
    .filter((row) => row.checkVisibility())
    .map((row) => [...row.cells].map((cell) => cell.textContent.trim()).join(' '))
    .map((text) => text.trim());

/**
 * Reads abbr, because the text of a header cell can also contain the name of a sort icon.
 */
export const headersIn = (table: Table) => [...table.querySelectorAll('th')].map((cell) => cell.abbr);

export function rowOf(table: Table, text: string): HTMLTableRowElement {
  const rows = [...table.querySelectorAll<HTMLTableRowElement>('.kx-table-body-row')];
  // Matches any part of the row's text, and the first match wins.
  const row = rows.find((each) => each.textContent.includes(text));
  if (!row) throw new Error(`There is no row ${text}`);
  return row;
}

/** Simulates a long press that starts to drag the element. */
export function startDragging(element: Element) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const finger = putFingerDown(element);
    vi.advanceTimersByTime(400);
    finger.move(element, 0.9);
    return finger;
  } finally {
    // Also runs if the gesture fails. Otherwise the timers of later tests would stand still.
    vi.useRealTimers();
  }
}
