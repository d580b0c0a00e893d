import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import 'kxs/kxdatagrid';
import type { useTestPage } from 'kxs/kxtestpage';
import { onTestFinished, vi } from 'vitest';

export type Grid = HTMLElementTagNameMap['kx-data-grid'];

type Fetch = ArrayDataGridDataSource['fetchCells'];

/** Source whose cells contain their row and column, such as "3/0". Records requests, and can respond late or fail. */
export class NumberSource extends ArrayDataGridDataSource {
  /** Rows and columns of each request, as start index and count. */
  readonly requests: { readonly row: readonly [number, number]; readonly column: readonly [number, number] }[] = [];
  /** Sends a response or an error. Tests replace it to delay responses or to fail. */
  respond: (send: () => void, fail: () => void) => void = (send) => send();

  constructor(rowCount: number, columnCount: number) {
    const columns = Array.from({ length: columnCount }, (_each, index) => `C${index}`);
    const rows = Array.from({ length: rowCount }, (_each, id) => ({ id }));
    const read = { get: (row: { id: number }, name: string | symbol) => readCell(row, name) };
    super(
      rows.map((row) => new Proxy(row, read)),
      { columns, rowHeader: 'id' },
    );
  }

  override fetchCells(...[ranges, callbacks, receivers]: Parameters<Fetch>): ReturnType<Fetch> {
    const [rows, columns] = ranges;
    if (rows && columns) this.requests.push({ row: [rows.start, rows.count], column: [columns.start, columns.count] });
    this.respond(
      () => super.fetchCells(ranges, callbacks, receivers),
      () => callbacks.error?.('No connection'),
    );
  }
}

function readCell(row: { readonly id: number }, name: string | symbol): unknown {
  if (name === 'id') return row.id;
  return typeof name === 'string' && name.startsWith('C') ? `${row.id}/${name.slice(1)}` : undefined;
}

/** Simulates a user who prefers reduced motion, until the test ends. */
export function reduceMotion(): void {
  const media = window.matchMedia;
  const query = vi.spyOn(window, 'matchMedia');
  query.mockImplementation((text) => media(text.includes('reduced-motion') ? 'all' : text));
  onTestFinished(() => query.mockRestore());
}

/** Shows a grid with rows of 30 px, columns of 100 px and column headers of 40 px. */
export async function showGrid(
  page: ReturnType<typeof useTestPage>,
  options: Partial<Grid>,
  blockSize = '640px',
): Promise<Grid> {
  const header = { row: { style: 'height: 30px; width: 60px' }, column: { style: 'width: 100px; height: 40px' } };
  const grid = Object.assign(document.createElement('kx-data-grid'), { scrollPolicy: 'scroll', header, ...options });
  Object.assign(grid.style, { blockSize, inlineSize: '460px' });
  page.host.append(grid);
  await page.settle();
  return grid;
}

export function bodyOf(grid: Grid): HTMLElement {
  const body = grid.querySelector<HTMLElement>('.kx-datagrid-databody');
  if (!body) throw new Error('The grid has no body');
  return body;
}

/** Scrolls, and waits until the grid has handled the event. */
export async function scroll(grid: Grid, place: { readonly top?: number; readonly left?: number }): Promise<void> {
  const body = bodyOf(grid);
  const previousPosition = [body.scrollTop, body.scrollLeft];
  const scrolled = new Promise((resolve) => grid.addEventListener('kxScroll', resolve, { once: true }));
  body.scrollTo({ ...place, behavior: 'instant' });
  if (previousPosition[0] !== body.scrollTop || previousPosition[1] !== body.scrollLeft) await scrolled;
}

/** Returns the text of the cell or header at a point, measured from the start corner of the grid. */
export function textAt(grid: Grid, x: number, y: number): string | undefined {
  const { left, right, top } = grid.getBoundingClientRect();
  const isRtl = document.documentElement.dir === 'rtl';
  const found = document.elementFromPoint(isRtl ? right - x : left + x, top + y);
  return found?.closest('.kx-datagrid-cell, .kx-datagrid-header-cell, .kx-datagrid-end-header-cell')?.textContent;
}
