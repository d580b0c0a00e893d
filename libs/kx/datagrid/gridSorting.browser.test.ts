/*
 * Checks how a data grid sorts by its column headers, and what happens to its focus, selection,
 * scroll position and open editors while rows are sorted or changed. The tests click a header's
 * sort icon, change the rows or delay the data, and then compare texts at fixed points, selection
 * keys and scroll offsets. One source holds back each sort until a test finishes it or lets it
 * fail, which makes overlapping sorts repeatable. For late answers, the fetch methods of an array
 * provider are wrapped with a delay. The tests for changing rows start from a grid that is already
 * sorted by id.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatetimepicker';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { bodyOf, type Grid, NumberSource, scroll, showGrid, textAt } from './datagrid.testing.ts';

const page = useTestPage();

type Sort = NumberSource['sort'];

/** Sorts only when a test tells it to. */
class SlowSource extends NumberSource {
  /**
   * Has one entry for each sort that the grid has requested, in the order of the requests. An
   * entry stays after it is finished, so the length also tells how many requests there were.
   */
  readonly sorts: { readonly key: unknown; readonly finish: () => void; readonly fail: () => void }[] = [];

  override sort(...[criteria, callbacks, receivers]: Parameters<Sort>): void {
    this.sorts.push({
      key: criteria?.key,
      // The rows keep their order until this runs, because the real sort starts only here, with
      // the arguments of the original request.
      finish: () => super.sort(criteria, callbacks, receivers),
      fail: () => callbacks?.error?.('No connection'),
    });
  }
}

afterEach(() => document.getElementById('__kx_messaging_popup_pool')?.remove());

/**
 * These sizes explain the points at which the tests read texts. The first cell begins at 60, 40,
 * so 70, 50 is in the first row and column, 170 is in the second column, and each further row is
 * 30 px lower.
 */
const sortable = {
  row: { style: 'width: 60px; height: 30px' },
  column: { sortable: 'enable', style: 'width: 100px; height: 40px' },
} as const;

const iconOf = (grid: Grid, name: string): HTMLElement => {
  const headers = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-column-header-cell')];
  // Compares only the beginning of the text, so a header is found even if more than its name is in
  // it.
  const icon = headers.find((header) => header.textContent.startsWith(name))?.querySelector('.kx-datagrid-sort-icon');
  if (!(icon instanceof HTMLElement)) throw new Error(`${name} can't be sorted by`);
  return icon;
};

/**
 * Lists the headers that are marked as sorted, each with its direction. An empty list means that
 * the grid shows its data as unsorted.
 */
const sortedIn = (grid: Grid) =>
  [...grid.querySelectorAll<HTMLElement>('[data-sort-dir]')].map(
    (header) => `${header.firstChild?.textContent} ${header.dataset.sortDir}`,
  );

it('sorts by the last column that was chosen during another sort, and skips the ones in between', async () => {
  const data = new SlowSource(50, 4);
  const grid = await showGrid(page, { data, header: sortable });
  const events: unknown[] = [];
  grid.addEventListener('kxSort', (event) => event instanceof CustomEvent && events.push(event.detail.header));
  // The three clicks come without a pause, while the sort by C0 is still pending. The source gets
  // only that first request, and the headers show only C0 until it is finished.
  for (const name of ['C0', 'C1', 'C2']) iconOf(grid, name).click();
  expect(data.sorts.map(({ key }) => key)).toEqual(['C0']);
  expect(sortedIn(grid)).toEqual(['C0 ascending']);
  data.sorts[0]?.finish();
  // The request that was waiting is sent some time after the first sort has ended, hence the
  // polling. It is for C2, and C1 never reaches the source.
  await expect.poll(() => data.sorts.length).toBe(2);
  data.sorts[1]?.finish();
  await page.settle();
  expect(data.sorts.map(({ key }) => key)).toEqual(['C0', 'C2']);
  expect(events).toEqual(['C0', 'C2']);
  expect(sortedIn(grid)).toEqual(['C2 ascending']);
});

it('scrolls to the new position of the active cell or, without one, to the first row', async () => {
  const grid = await showGrid(page, { data: new NumberSource(1000, 4), header: sortable });
  const sort = async (name: string) => {
    iconOf(grid, name).click();
    await page.settle();
  };
  await userEvent.click(grid.querySelectorAll('.kx-datagrid-cell')[0] ?? grid);
  // Scrolls about 300 rows down, which takes the active cell out of view. Otherwise the return to
  // it after the sort would prove nothing.
  await scroll(grid, { top: 9000 });
  await sort('C1');
  expect([textAt(grid, 70, 50), grid.querySelector('.kx-datagrid-active')?.textContent]).toEqual(['0/0', '0/0']);
  // A second click on the same icon reverses the order. The active cell 0/0 moves from the first
  // to the last of 1000 rows, whose top is at 999 * 30 = 29970 px, so the grid has to scroll
  // almost to its end.
  await sort('C1');
  expect(grid.querySelector('.kx-datagrid-active')?.textContent).toBe('0/0');
  expect(grid.currentCell).toMatchObject({ indexes: { row: 999, column: 0 } });
  expect(bodyOf(grid).scrollTop).toBeGreaterThan(29_000);
  // Without an active cell there is nothing to follow, so the grid returns to the top and must not
  // make a cell active by itself.
  grid.currentCell = null;
  await sort('C2');
  expect([textAt(grid, 170, 50), bodyOf(grid).scrollTop, grid.currentCell]).toEqual(['0/1', 0, null]);
});

it('keeps the active header and the selection on their row when the grid is sorted', async () => {
  const data = new NumberSource(12, 4);
  const grid = await showGrid(page, { data, header: sortable, selectionMode: { cell: 'multiple' } });
  const headerOf = (name: string) =>
    [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-row-header-cell')].find((each) => each.textContent === name);
  headerOf('2')?.click();
  await page.settle();
  expect(grid.selection).toMatchObject([{ startIndex: { row: 2 }, endIndex: { row: 2 } }]);
  iconOf(grid, 'C1').click();
  await page.settle();
  const rowHeaders = [...grid.querySelectorAll('.kx-datagrid-row-header-cell')].map(({ textContent }) => textContent);
  // Asks the source for the new position, so the test doesn't depend on how the source compares
  // its values.
  const row = data.rows.findIndex((each) => Reflect.get(each, 'id') === 2);
  // Makes sure that the sort has really moved the row. If it were still at index 2, the checks
  // below would pass even without any tracking.
  expect([row === 2, rowHeaders.includes('2')]).toEqual([false, true]);
  expect(grid.currentCell).toMatchObject({ type: 'header', axis: 'row', index: row });
  expect(grid.selection).toMatchObject([{ startIndex: { row }, endIndex: { row } }]);
});

it("sorts new data immediately, even if the previous sort hasn't finished", async () => {
  const grid = await showGrid(page, { data: new SlowSource(50, 4), header: sortable });
  iconOf(grid, 'C1').click();
  // The sort of the first source is never finished. If the grid still waited for it, the click on
  // C2 would send no request to the new source.
  const data = new SlowSource(50, 4);
  grid.data = data;
  await page.settle();
  iconOf(grid, 'C2').click();
  expect(data.sorts.map(({ key }) => key)).toEqual(['C2']);
  data.sorts[0]?.finish();
  await page.settle();
  expect(sortedIn(grid)).toEqual(['C2 ascending']);
});

it('shows the previous order when a sort has failed', async () => {
  const data = new SlowSource(50, 4);
  const grid = await showGrid(page, { data, header: sortable });
  // The grid logs the failure. The mock keeps it out of the test's output and lets the test check
  // that it is logged exactly once.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  iconOf(grid, 'C1').click();
  data.sorts[0]?.fail();
  await page.settle();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(sortedIn(grid)).toEqual([]);
  expect(textAt(grid, 70, 50)).toBe('0/0');
});

describe('while rows change in a sorted grid', () => {
  // Numbers from 1000 have four digits even for 1500 rows, which end at r2499. The ids therefore
  // have the same order as text and as numbers.
  const rowsOf = (count: number) => Array.from({ length: count }, (_each, index) => ({ id: `r${1000 + index}` }));
  const keysIn = ({ selection }: Grid) => selection?.map(({ startKey, endKey }) => [startKey?.row, endKey?.row]);
  // Sorted by text, so that the result doesn't depend on the order of the cells in the document.
  const selectedTexts = (grid: Grid) =>
    [...grid.querySelectorAll('.kx-datagrid-cell.kx-selected')].map(({ textContent }) => textContent).sort();
  // Finds only cells that are drawn at the moment. If there is none with this id, a click goes to
  // the grid itself.
  const cellOf = (grid: Grid, id: string) =>
    [...grid.querySelectorAll('.kx-datagrid-cell')].find(({ textContent }) => textContent === id) ?? grid;

  // The rows are sorted by id in ascending order when this returns, so the next click on the same
  // icon makes the order descending.
  async function showSorted(count: number) {
    const rows = observableArray<{ readonly id: string; readonly note?: string }>(rowsOf(count));
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const grid = await showGrid(page, { data, header: sortable, selectionMode: { cell: 'multiple' } });
    iconOf(grid, 'id').click();
    await page.settle();
    return { rows, grid, data };
  }

  const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

  /** Makes the provider respond late. */
  function slowDown<Row extends object>(data: ArrayDataProvider<Row>, time = 150) {
    // The provider is asked at once, and only its answer is held back. By the time an answer
    // arrives, the rows may have changed again.
    const delay = <Answer>(answer: Promise<Answer>) => wait(time).then(() => answer);
    // The original methods have to be bound before they are replaced. Looked up later on the
    // object, they would be the mocks, which would call themselves without end.
    const [fetchFirst, fetchByOffset] = [data.fetchFirst.bind(data), data.fetchByOffset.bind(data)];
    vi.spyOn(data, 'fetchByOffset').mockImplementation((parameters) => delay(fetchByOffset(parameters)));
    vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => {
      // This method returns an async iterable rather than a promise, so the delay applies to each
      // step of the iteration.
      const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => delay(iterator.next()) }) };
    });
  }

  it('keeps the selected rows selected', async () => {
    const { rows, grid } = await showSorted(9);
    await userEvent.click(cellOf(grid, 'r1002'));
    await userEvent.click(cellOf(grid, 'r1004'), { modifiers: ['ControlOrMeta'] });
    // In ascending order r0 comes before r1000, so the selected rows move from the indexes 2 and 4
    // to 3 and 5. The selection has to follow their keys.
    rows.value = [{ id: 'r0' }, ...rows.value];
    await page.look();
    expect(selectedTexts(grid)).toEqual(['r1002', 'r1004']);
    expect(grid.selection?.map(({ startIndex }) => startIndex?.row)).toEqual([3, 5]);
    await userEvent.click(cellOf(grid, 'r1006'), { modifiers: ['ControlOrMeta'] });
    expect(selectedTexts(grid)).toEqual(['r1002', 'r1004', 'r1006']);
    // Removing a selected row drops its range, while the ranges of the other two stay on their
    // keys.
    rows.value = rows.value.filter(({ id }) => id !== 'r1004');
    await page.settle();
    expect(keysIn(grid)).toEqual([
      ['r1002', 'r1002'],
      ['r1006', 'r1006'],
    ]);
  });

  it('keeps the visible rows in view', async () => {
    const { rows, grid } = await showSorted(300);
    await scroll(grid, { top: 3000 });
    await page.settle();
    iconOf(grid, 'id').click();
    await page.settle();
    await scroll(grid, { top: 2100 });
    await page.settle();
    // At 2100 px, 70 rows are above the view. In descending order the first visible row is
    // therefore r1229.
    const first = textAt(grid, 70, 50);
    // Copies have the same keys and values but are new objects, so the provider reports a change
    // although nothing should look different.
    rows.value = rows.value.map((row) => ({ ...row }));
    await page.settle();
    expect([textAt(grid, 70, 50), bodyOf(grid).scrollTop]).toEqual([first, 2100]);
  });

  it('keeps the visible rows in view if the active row has stayed in view during the sort', async () => {
    const { rows, grid } = await showSorted(300);
    // Row r1150 has index 150 in ascending and 299 - 150 = 149 in descending order. With 147 rows
    // above the view, it is close to the top both before and after the sort.
    await scroll(grid, { top: 147 * 30 });
    await page.settle();
    await userEvent.click(cellOf(grid, 'r1150'));
    iconOf(grid, 'id').click();
    await page.settle();
    const before = [textAt(grid, 70, 50), bodyOf(grid).scrollTop];
    // The scroll position has to name the row that is now at the top, and not the one that was
    // there before the sort.
    expect(grid.scrollPosition?.rowKey).toBe(before[0]);
    rows.value = rows.value.map((row) => ({ ...row }));
    await page.settle();
    expect([textAt(grid, 70, 50), bodyOf(grid).scrollTop]).toEqual(before);
  });

  it.each([9, 1500])('shows its %i rows although they change faster than the provider responds', async (count) => {
    const { rows, grid, data } = await showSorted(count);
    slowDown(data);
    iconOf(grid, 'id').click();
    const shown: unknown[] = [];
    for (let round = 0; round < 50; round++) {
      // A new change comes every 40 ms, but an answer takes 150 ms, so each answer is already
      // outdated when it arrives. A grid that waited for a current one would show nothing new
      // during the loop.
      rows.value = rows.value.map((row, at) => (at === 3 ? { ...row, round } : row));
      await wait(40);
      shown.push(textAt(grid, 70, 50));
    }
    const first = `r${999 + count}`;
    // Once the last id has appeared at the top, no other text and no gap may follow. If it never
    // appears, indexOf returns -1, the slice has only the last text, and the comparison fails as
    // well.
    expect(new Set(shown.slice(shown.indexOf(first)))).toEqual(new Set([first]));
    await page.settle();
  });

  it.each([9, 1500])(
    'always shows the last value of a cell in its %i rows, however late the provider responds',
    async (count) => {
      const { rows, grid, data } = await showSorted(count);
      rows.value = rows.value.map((row) => ({ ...row, note: 'first' }));
      await page.settle();
      slowDown(data);
      const shown = new Set<unknown>();
      for (const note of ['second', 'third']) {
        rows.value = rows.value.map((row, at) => (at === 3 ? { ...row, note } : row));
        // Ten looks at intervals of 20 ms take at least 200 ms, which is longer than the
        // provider's 150 ms. They cover the time both before and after the answer.
        for (let round = 0; round < 10; round++) {
          await wait(20);
          shown.add(textAt(grid, 170, 50 + 3 * 30));
        }
      }
      await page.settle();
      // A Set keeps the order in which values were first added. The old text 'first' is missing,
      // so the new value must be visible by the first look, long before the provider responds.
      expect([...shown]).toEqual(['second', 'third']);
    },
  );

  it.each([0, 700])('lets the user finish an edit that began %i ms after a slow sort', async (time) => {
    const { grid, data } = await showSorted(300);
    grid.cell = {
      renderer: ({ mode, data: text, parentElement }) => {
        const value = String(text);
        parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value }) : value);
      },
    };
    grid.editMode = 'cellEdit';
    const written: unknown[] = [];
    grid.addEventListener('kxBeforeEditEnd', () => written.push(grid.querySelector('input')?.value));
    await page.settle();
    await userEvent.click(cellOf(grid, 'r1001'));
    // Slow enough for a double click before the rows arrive, even on a busy machine.
    slowDown(data, 600);
    iconOf(grid, 'id').click();
    // The provider needs 600 ms, so 0 begins the edit before its first answer and 700 after that.
    await wait(time);
    await userEvent.dblClick(cellOf(grid, 'r1004'));
    await userEvent.keyboard('x');
    // Leaves time for three answers of 600 ms while the edit is open. The x is typed before them
    // and the y after them, and both must end up in the same input, giving r1004xy.
    await wait(1800);
    await userEvent.keyboard('y{Enter}');
    await page.settle();
    expect([written, textAt(grid, 70, 50)]).toEqual([['r1004xy'], 'r1299']);
  });

  it('shows new data as unsorted', async () => {
    const { grid } = await showSorted(9);
    expect(sortedIn(grid)).toEqual(['id ascending']);
    // The reversed rows start with r1004. If the grid kept the earlier sort, r1000 would be at the
    // top.
    grid.data = new ArrayDataProvider(rowsOf(5).reverse(), { keyAttributes: 'id' });
    await page.settle();
    expect([sortedIn(grid), textAt(grid, 70, 50)]).toEqual([[], 'r1004']);
  });
});

it("keeps a cell's calendar open when another row of a sorted grid changes", async () => {
  const rows = observableArray([...'abc'].map((id, people) => ({ id, people })));
  const options = { value: '2026-03-10', datePicker: { showOn: 'image' } } as const;
  const renderer = () => Object.assign(document.createElement('kx-input-date'), options);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, header: sortable, cell: { renderer, style: 'width: 200px' } });
  iconOf(grid, 'people').click();
  await page.settle();
  const field = grid.querySelector('kx-input-date') ?? expect.unreachable();
  await userEvent.click(field.querySelector('[role=button]') ?? field);
  await page.settle();
  // The value of c grows from 2 to 7, so it stays last and no row has to move. The open calendar
  // belongs to another row, whose field must not be replaced.
  rows.value = rows.value.map((row) => (row.id === 'c' ? { ...row, people: 7 } : row));
  await page.settle();
  // The keys go to the next month and choose the day there. They reach the field only if its
  // calendar is still open and has the focus.
  await userEvent.keyboard('{PageDown}{Enter}');
  await page.settle();
  expect(field.value).toBe('2026-04-10');
});

it("moves only the changed row of a sorted grid, and keeps the focus in another row's button", async () => {
  const rows = observableArray([...'abcd'].map((id, people) => ({ id, people })));
  const renderer = ({ data }: { readonly data: unknown }) =>
    Object.assign(document.createElement('button'), { textContent: String(data) });
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, header: sortable, cell: { renderer } });
  iconOf(grid, 'people').click();
  await page.settle();
  const [button] = [...grid.querySelectorAll('button')].filter(({ textContent }) => textContent === 'b');
  await userEvent.click(button ?? grid);
  const handleBlur = vi.fn();
  // Unlike blur, focusout bubbles, so the grid hears it from its buttons. Even a short loss of the
  // focus would be noticed, which the check of the active element alone could miss.
  grid.addEventListener('focusout', handleBlur);
  // By people the order becomes b 1, c 2, d 3, a 7, e 9. Only a has to move and e is new, so the
  // button in b can stay where it is in the document.
  rows.value = [{ id: 'e', people: 9 }, ...rows.value.map((row) => (row.id === 'a' ? { ...row, people: 7 } : row))];
  await page.settle();
  expect(document.activeElement).toBe(button);
  expect(handleBlur).not.toHaveBeenCalled();
  const topOf = (id: string) =>
    [...grid.querySelectorAll('button')].find(({ textContent }) => textContent === id)?.getBoundingClientRect().top ??
    0;
  // Sorts the letters by the vertical position of their buttons, because the order on the screen
  // matters here and not the one in the document.
  expect([...'abcde'].sort((one, other) => topOf(one) - topOf(other)).join('')).toBe('bcdae');
});
