import 'kxs/kxdatagrid';
import type { CellContext } from 'kxs/kxdatagrid';
import {
  type DataGridProvider,
  DataGridProviderAddEvent,
  DataGridProviderRefreshEvent,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
  type GridProviderEvents,
  type GridProviderRequest,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from 'kxs/kxeventtarget';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { randomFrom } from '../testing/random.testing.ts';
import { bodyOf, type Grid, reduceMotion, scroll, showGrid } from './datagrid.testing.ts';

const page = useTestPage();

const rowHeight = 30;
const columnCount = 40;

interface Row {
  readonly id: number;
  readonly changed: Map<number, string>;
}

/** Simple model of the grid's content: rows that are inserted, removed, changed and sorted. */
class Model extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  rows: Row[] = [];
  made = 0;
  selected: { readonly row: Row; readonly column: number } | undefined;

  make(): Row {
    return { id: this.made++, changed: new Map() };
  }

  textAt(row: number, column: number): string {
    const at = this.rows[row];
    return at?.changed.get(column) ?? `${at?.id}/${column}`;
  }

  async fetchByOffset({ rowOffset, columnOffset, rowCount, columnCount: requestedCount }: GridProviderRequest) {
    const rows = Math.min(rowCount, this.rows.length - rowOffset);
    const columns = Math.min(requestedCount, columnCount - columnOffset);
    const databody = Array.from({ length: rows * columns }, (_each, at) => {
      const [rowIndex, columnIndex] = [rowOffset + Math.floor(at / columns), columnOffset + (at % columns)];
      return { rowIndex, columnIndex, data: this.textAt(rowIndex, columnIndex) };
    });
    const columnHeader = Array.from({ length: columns }, (_each, at) => ({
      index: columnOffset + at,
      data: `C${columnOffset + at}`,
    }));
    return {
      rowOffset,
      rowCount: rows,
      columnOffset,
      columnCount: columns,
      totalRowCount: this.rows.length,
      totalColumnCount: columnCount,
      results: { databody, columnHeader },
    };
  }
}

function renderer({ cell, mode, parentElement }: CellContext): void {
  const text = String(Reflect.get(Object(cell), 'data'));
  if (mode === 'edit') parentElement.append(Object.assign(document.createElement('input'), { value: text }));
  else parentElement.append(text);
}

interface Seen {
  readonly element: HTMLElement;
  readonly row: number;
  readonly column: number;
}

/** Returns the visible cells, with the row and column that match their position on the page. */
function cellsIn(grid: Grid): readonly Seen[] {
  const body = bodyOf(grid);
  const { top, left, width, height } = body.getBoundingClientRect();
  const headers = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-column-header-cell')];
  const columns = new Map(
    headers.map((header) => [
      Math.round(header.getBoundingClientRect().left),
      Number.parseInt(header.textContent.slice(1), 10),
    ]),
  );
  const first = top + (headers[0]?.offsetHeight ?? 0);
  return [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-cell')].flatMap((element) => {
    const box = element.getBoundingClientRect();
    const isSeen = box.bottom > first && box.top < top + height && box.right > left && box.left < left + width;
    const row = Math.round((box.top - first + body.scrollTop) / rowHeight);
    return isSeen ? [{ element, row, column: columns.get(Math.round(box.left)) ?? -1 }] : [];
  });
}

it('shows the same cells as a simple model, whatever the user does and however the data changes', {
  timeout: 240_000,
}, async () => {
  // Animated rows would slow down each step.
  reduceMotion();
  const random = randomFrom(35);
  const model = new Model();
  model.rows = Array.from({ length: 100_000 }, () => model.make());
  const column = { sortable: 'enable', resizable: { width: 'enable' }, style: 'width: 100px; height: 40px' } as const;
  const options = {
    data: model,
    header: { row: { style: 'height: 30px' }, column },
    cell: { renderer },
    selectionMode: { cell: 'single' },
    editMode: 'cellNavigation',
  } as const;
  // Small, since most of the time goes into laying out and painting cells, and their number depends on the size of the
  // grid.
  const grid = await showGrid(page, options, '340px');
  const pick = <Item>(items: readonly Item[]): Item => {
    const item = items[random(items.length)];
    if (!item) throw new Error('The grid shows nothing');
    return item;
  };
  const whole = () => {
    const { left, right, top, bottom } = bodyOf(grid).getBoundingClientRect();
    return cellsIn(grid).filter(({ element }) => {
      const box = element.getBoundingClientRect();
      return box.left >= left && box.right <= right - 20 && box.top >= top + 40 && box.bottom <= bottom - 20;
    });
  };
  grid.addEventListener('kxSortRequest', () => {
    const { selected } = model;
    const at = selected ? model.rows.indexOf(selected.row) : -1;
    model.rows.reverse();
    // The selection refers to a position, and the grid can't know which row is there now.
    const row = model.rows[at];
    model.selected = row && selected && { ...selected, row };
    model.dispatchEvent(new DataGridProviderRefreshEvent());
  });
  const select = ({ element, row, column: at }: Seen) => {
    element.click();
    const chosen = model.rows[row];
    if (chosen) model.selected = { row: chosen, column: at };
  };
  const steps: Readonly<Record<string, () => unknown>> = {
    'scroll a little': () =>
      scroll(grid, {
        top: bodyOf(grid).scrollTop + random(450) - 200,
        left: bodyOf(grid).scrollLeft + random(300) - 140,
      }),
    'scroll far': () => scroll(grid, { top: random(model.rows.length * rowHeight), left: random(columnCount * 100) }),
    select: () => select(pick(whole())),
    sort: () => pick([...grid.querySelectorAll<HTMLElement>('.kx-datagrid-sort-icon')]).click(),
    edit: async () => {
      const cell = pick(whole());
      select(cell);
      cell.element.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, cancelable: true }));
      await expect.poll(() => grid.querySelector('input'), { interval: 2 }).not.toBeNull();
      const text = `new ${random(1000)}`;
      model.rows[cell.row]?.changed.set(cell.column, text);
      const range = { rowOffset: cell.row, columnOffset: cell.column, rowCount: 1, columnCount: 1 };
      model.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [range] }));
      grid.querySelector('input')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', bubbles: true }));
    },
    resize: () => {
      const { element } = pick(whole());
      const { left } = element.getBoundingClientRect();
      const headers = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-column-header-cell')];
      const header = headers.find((each) => Math.round(each.getBoundingClientRect().left) === Math.round(left));
      const box = header?.getBoundingClientRect();
      if (!header || !box) return;
      const by = random(60) - 25;
      const send = (type: string, target: EventTarget, x: number) => {
        const place = { clientX: x, clientY: box.top + 10, pointerId: 5, button: 0, buttons: 1 };
        target.dispatchEvent(new PointerEvent(type, { ...place, bubbles: true, cancelable: true }));
      };
      send('pointerdown', header, box.right - 2);
      send('pointermove', header, box.right - 2 + by);
      send('pointerup', header, box.right - 2 + by);
    },
    'insert rows': () => {
      const at = pick([random(model.rows.length), pick(cellsIn(grid)).row]);
      const count = 1 + random(4);
      model.rows.splice(at, 0, ...Array.from({ length: count }, () => model.make()));
      model.dispatchEvent(new DataGridProviderAddEvent({ axis: 'row', ranges: [{ offset: at, count }] }));
    },
    'remove rows': () => {
      const count = 1 + random(4);
      const at = Math.min(pick([random(model.rows.length), pick(cellsIn(grid)).row]), model.rows.length - count);
      const removed = model.rows.splice(at, count);
      if (model.selected && removed.includes(model.selected.row)) model.selected = undefined;
      model.dispatchEvent(new DataGridProviderRemoveEvent({ axis: 'row', ranges: [{ offset: at, count }] }));
    },
  };
  const done: string[] = [];
  for (let step = 0; step < 500; step++) {
    const [name, run] = pick(Object.entries(steps));
    done.push(name);
    await run();
    await page.settle();
    const cells = cellsIn(grid);
    const read = ({ element }: Seen) => `${element.textContent}${element.classList.contains('kx-selected') ? '*' : ''}`;
    const { selected } = model;
    const describeCell = ({ row, column: at }: Seen) =>
      `${model.textAt(row, at)}${selected?.column === at && selected.row === model.rows[row] ? '*' : ''}`;
    expect(cells.map(read), `after ${step} ${done.slice(-4)}`).toEqual(cells.map(describeCell));
    const [rows, columns] = [new Set(cells.map(({ row }) => row)), new Set(cells.map((cell) => cell.column))];
    expect(cells.length, `without gaps after ${step} ${done.slice(-4)}`).toBe(rows.size * columns.size);
    expect(rows.size).toBeGreaterThanOrEqual(9);
  }
});
