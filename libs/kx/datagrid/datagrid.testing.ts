import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import 'kxs/kxdatagrid';
import type { useTestPage } from 'kxs/kxtestpage';
import { onTestFinished, vi } from 'vitest';

export type Grid = HTMLElementTagNameMap['kx-data-grid'];

type Fetch = ArrayDataGridDataSource['fetchCells'];

/** Cells that say where they stand, from a source that writes down what it is asked for and can be slow or fail. */
export class NumberSource extends ArrayDataGridDataSource {
  /** The first row and column of each request, and how many it asked for. */
  readonly asked: { readonly row: readonly [number, number]; readonly column: readonly [number, number] }[] = [];
  /** Holds answers back until it is called off. */
  answer: (send: () => void, fail: () => void) => void = (send) => send();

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
    if (rows && columns) this.asked.push({ row: [rows.start, rows.count], column: [columns.start, columns.count] });
    this.answer(
      () => super.fetchCells(ranges, callbacks, receivers),
      () => callbacks.error?.('The line is down'),
    );
  }
}

function readCell(row: { readonly id: number }, name: string | symbol): unknown {
  if (name === 'id') return row.id;
  return typeof name === 'string' && name.startsWith('C') ? `${row.id}/${name.slice(1)}` : undefined;
}

/** As for users who want no motion, until the test is over. */
export function reduceMotion(): void {
  const media = window.matchMedia;
  const query = vi.spyOn(window, 'matchMedia');
  query.mockImplementation((text) => media(text.includes('reduced-motion') ? 'all' : text));
  onTestFinished(() => query.mockRestore());
}

/** A grid with rows of 30 px, columns of 100 px, and headers of 40 px above them. */
export async function showGrid(
  page: ReturnType<typeof useTestPage>,
  given: Partial<Grid>,
  blockSize = '640px',
): Promise<Grid> {
  const header = { row: { style: 'height: 30px; width: 60px' }, column: { style: 'width: 100px; height: 40px' } };
  const grid = Object.assign(document.createElement('kx-data-grid'), { scrollPolicy: 'scroll', header, ...given });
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

/** Waits until the grid has done what a scroll event asks for. */
export async function scroll(grid: Grid, place: { readonly top?: number; readonly left?: number }): Promise<void> {
  const body = bodyOf(grid);
  const before = [body.scrollTop, body.scrollLeft];
  const hasScrolled = new Promise((resolve) => grid.addEventListener('kxScroll', resolve, { once: true }));
  body.scrollTo({ ...place, behavior: 'instant' });
  if (before[0] !== body.scrollTop || before[1] !== body.scrollLeft) await hasScrolled;
}

/** What stands at a place of the grid, seen from its start corner. */
export function textAt(grid: Grid, x: number, y: number): string | undefined {
  const { left, right, top } = grid.getBoundingClientRect();
  const isRtl = document.documentElement.dir === 'rtl';
  const found = document.elementFromPoint(isRtl ? right - x : left + x, top + y);
  return found?.closest('.kx-datagrid-cell, .kx-datagrid-header-cell, .kx-datagrid-end-header-cell')?.textContent;
}
