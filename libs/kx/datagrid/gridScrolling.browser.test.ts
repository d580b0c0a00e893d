/*
 * Browser tests that scroll, resize, hide and move a live grid, and then check which text stands
 * at a given point. The data sources record their requests and can hold back or fail a response,
 * which lets a test decide what arrives late. Many expected texts are computed from the scroll
 * offset, with rows 30 pixels high, columns 100 wide, column headers 40 high and row headers 60
 * wide. A change to those sizes therefore breaks the arithmetic in many tests at once.
 */
import { Cube, CubeAggregation, CubeDataGridDataSource } from 'kxs/kxcube';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it, vi } from 'vitest';
import { addResizeListener } from '../kernel/dom/resize/resizeListeners.ts';
import { bodyOf, NumberSource, scroll, showGrid, textAt } from './datagrid.testing.ts';
import { CellProvider } from './sources/cellProvider.testing.ts';

const page = useTestPage();

// The direction is set on the root element, which outlives a test, so it would leak into the next
// one.
afterEach(() => document.documentElement.removeAttribute('dir'));

it("doesn't fetch rows that the user jumps over", async () => {
  const data = new NumberSource(100_000, 20);
  const grid = await showGrid(page, { data });
  expect(textAt(grid, 70, 50)).toBe('0/0');
  // Empties the list in place, so that only requests caused by the jump are counted. Row 50,000 is
  // at 50,000 × 30 = 1,500,000 pixels.
  data.requests.length = 0;
  await scroll(grid, { top: 1_500_000 });
  await page.settle();
  expect(data.requests[0]?.row[0]).toBe(50_000);
  expect(data.requests.filter(({ row }) => row[0] < 50_000)).toEqual([]);
  expect([textAt(grid, 70, 50), textAt(grid, 10, 50)]).toEqual(['50000/0', '50000']);
});

it.each(['ltr', 'rtl'])('shows the right cells wherever the user scrolls (%s)', async (dir) => {
  document.documentElement.dir = dir;
  const grid = await showGrid(page, { data: new NumberSource(100_000, 60) });
  // In a right-to-left page, scrollLeft starts at 0 and becomes negative towards the end.
  const sign = dir === 'rtl' ? -1 : 1;
  const places = [
    [0, 700],
    [90, 1400],
    [3000, 1400],
    [3030, 0],
    [2_999_400 + 10, 5600],
    [2_990_000, 2000],
    [0, 0],
  ] as const;
  for (const [top, left] of places) {
    await scroll(grid, { top, left: left * sign });
    await page.settle();
    // Reads the offsets back, because the browser may stop short of the requested position.
    const { scrollTop, scrollLeft } = bodyOf(grid);
    // The checked point lies at 250, 345. Without the headers that is 190 pixels across and 305
    // down in the cells. At top 3030 and left 0 this gives row floor(3335 / 30) = 111 and column
    // 1.
    const [row, column] = [Math.floor((scrollTop + 305) / 30), Math.floor((Math.abs(scrollLeft) + 190) / 100)];
    expect(textAt(grid, 250, 345)).toBe(`${row}/${column}`);
    expect(textAt(grid, 10, 345)).toBe(String(row));
    expect(textAt(grid, 250, 20)).toBe(`C${column}`);
  }
  // The data has six million cells, so this fails if cells that were scrolled past pile up in the
  // document.
  expect(grid.querySelectorAll('.kx-datagrid-cell').length).toBeLessThan(1000);
});

it('shows the latest position when a response is late, and retries after a failure', async () => {
  const data = new NumberSource(100_000, 3);
  const grid = await showGrid(page, { data });
  const delayedResponses: { readonly send: () => void; readonly fail: () => void }[] = [];
  // Responses now wait in a list until the test sends them or lets them fail.
  data.respond = (send, fail) => delayedResponses.push({ send, fail });
  await scroll(grid, { top: 300_000 });
  await expect.poll(() => delayedResponses.length).toBe(1);
  // The user moves on from row 10,000 to row 20,000 while the first response is still outstanding.
  await scroll(grid, { top: 600_000 });
  delayedResponses.shift()?.send();
  // The list was emptied by shift, so a length of 1 means that a new request has arrived, and the
  // next line checks that it is for row 20,000.
  await expect.poll(() => delayedResponses.length).toBe(1);
  expect(data.requests.at(-1)?.row[0]).toBe(20_000);
  // Silences the expected error message and lets the test count it.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  delayedResponses.shift()?.fail();
  await expect.element(grid.querySelector<HTMLElement>('[role="alert"]') ?? grid).toBeVisible();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(bodyOf(grid).scrollTop).toBe(600_000);
  // Must come before the click, or the retried request would be held back as well.
  data.respond = (send) => send();
  grid.querySelector<HTMLElement>('[role="alert"] button')?.click();
  await page.settle();
  expect(textAt(grid, 70, 50)).toBe('20000/0');
  expect(grid.querySelector('[role="alert"]')).toBeNull();
});

it('fetches the missing rows when the user retries after a failure', async () => {
  const data = new NumberSource(2000, 3);
  const grid = await showGrid(page, { data });
  const log = vi.spyOn(console, 'error').mockReturnValue();
  data.respond = (_send, fail) => fail();
  // A short way, to row 15, so that rows loaded earlier lie close to the missing ones.
  await scroll(grid, { top: 450 });
  await expect.poll(() => log.mock.calls.length).toBe(1);
  log.mockRestore();
  const { scrollHeight } = bodyOf(grid);
  // The failure mustn't shrink the scrollable area: there is still room for all 2000 rows.
  expect(scrollHeight).toBeGreaterThanOrEqual(2000 * 30);
  data.respond = (send) => send();
  grid.querySelector<HTMLElement>('[role="alert"] button')?.click();
  await page.settle();
  await scroll(grid, { top: 1200 });
  await page.settle();
  expect(textAt(grid, 70, 50)).toBe('40/0');
});

it("doesn't scroll to the application's position if the user has scrolled in the meantime", async () => {
  const data = new NumberSource(100_000, 5);
  const grid = await showGrid(page, { data, scrollPosition: { y: 1_500_000 } });
  expect(textAt(grid, 70, 50)).toBe('50000/0');
  const delayedResponses: (() => void)[] = [];
  data.respond = (send) => delayedResponses.push(send);
  // The application asks for row 200, but its response is held back until the user has scrolled to
  // row 30,000 (900,000 / 30).
  grid.scrollPosition = { rowIndex: 200 };
  await expect.poll(() => delayedResponses.length).toBe(1);
  await scroll(grid, { top: 900_000 });
  // Set before the old responses are released, so that requests which follow from them are
  // answered at once.
  data.respond = (send) => send();
  for (const send of delayedResponses) send();
  await page.settle();
  expect([textAt(grid, 70, 50), grid.scrollPosition]).toMatchObject(['30000/0', { rowIndex: 30_000, y: 900_000 }]);
});

it('returns to the last rows when a provider has fewer rows than it reports', async () => {
  const data = new CellProvider(Array.from({ length: 100 }, (_each, index) => `R${index}`));
  // Bound before the method is replaced; the wrapper below would otherwise call itself without
  // end.
  const fetch = data.fetchByOffset.bind(data);
  // The provider claims 5000 rows but has 100, so the first jump, to row 4000, lands where there
  // is no data.
  data.fetchByOffset = async (request) => ({ ...(await fetch(request)), totalRowCount: 5000 });
  const grid = await showGrid(page, { data });
  await scroll(grid, { top: 120_000 });
  await page.settle();
  expect(textAt(grid, 110, 300)).toMatch(/^R\d+\/0$/);
  // Jumping past the end again and again must lead to the same last row each time.
  for (let times = 0; times < 3; times++) {
    await scroll(grid, { top: 150_000 });
    await page.settle();
  }
  expect(textAt(grid, 110, 620)).toBe('R99/0');
  // Room for the 100 real rows and the 40 pixels of the header, and no longer for 5000.
  expect(bodyOf(grid).scrollHeight).toBe(100 * 30 + 40);
});

it('fills the visible area when the grid grows while the user scrolls', async () => {
  const grid = await showGrid(page, { data: new NumberSource(1000, 30) });
  await scroll(grid, { top: 900 });
  grid.style.blockSize = '5000px';
  await page.settle();
  // The number of the lowest row in the document. parseInt stops at the slash, so '193/4' counts
  // as 193.
  const last = () =>
    Math.max(...[...grid.querySelectorAll('.kx-datagrid-cell')].map((cell) => Number.parseInt(cell.textContent, 10)));
  // (900 + 4900) / 30 is 193.3, so row 194 or a later one has to be drawn. The 100 pixels left out
  // of the new height allow for the headers.
  await expect.poll(last).toBeGreaterThan((900 + 4900) / 30);
});

it('shows cells that were loaded while the grid was removed from the document', async () => {
  const data = new NumberSource(50, 5);
  const delayedResponses: (() => void)[] = [];
  data.respond = (send) => delayedResponses.push(send);
  // Header sizes in pixels are left out, so that the grid has to measure the headers.
  const showing = showGrid(page, { data, header: {} });
  await expect.poll(() => delayedResponses.length).toBe(1);
  const grid = page.host.querySelector('kx-data-grid');
  // The grid leaves the document while its first request is outstanding, and the response arrives
  // before it is put back.
  grid?.remove();
  data.respond = (send) => send();
  delayedResponses[0]?.();
  await showing;
  page.host.append(await showing);
  await page.settle();
  expect(textAt(await showing, 130, 60)).toBe('0/0');
});

it('keeps its cells and its scroll position when it is hidden or moved in the document', async () => {
  const data = new NumberSource(500, 30);
  const grid = await showGrid(page, { data });
  await scroll(grid, { top: 3000, left: 500 });
  await page.settle();
  const getVisibleText = () => textAt(grid, 110, 50);
  const { length } = data.requests;
  const frame = document.createElement('div');
  page.host.append(frame);
  // Appending an element that is already in the document removes it first, and the browser then
  // forgets its scroll offset. The text is checked right after this, with no wait, so the grid has
  // to restore the position at once.
  frame.append(grid);
  expect(getVisibleText()).toBe('100/5');
  // This listener is called after the grid's own listener.
  const resizeReported = new Promise((resolve) => addResizeListener(grid, resolve, 50, true));
  frame.hidden = true;
  await resizeReported;
  frame.hidden = false;
  await expect.poll(getVisibleText).toBe('100/5');
  await page.settle();
  // Moving, hiding and showing the grid again must not cost a single request.
  expect(data.requests).toHaveLength(length);
  frame.hidden = true;
  // The data changes while the grid is hidden; the new request has to be made by the time it is
  // visible again.
  data.handleEvent('change', { source: data, operation: 'refresh' });
  // Waits until the browser has rendered the page without the grid.
  for (const _frame of [1, 2]) await new Promise(requestAnimationFrame);
  frame.hidden = false;
  await expect.poll(() => data.requests.length).toBeGreaterThan(length);
});

it('leaves half of a narrow screen to the cells, however wide the headers are', async () => {
  const grid = await showGrid(page, { data: new NumberSource(50, 5) });
  const widthOfHeader = () => grid.querySelector<HTMLElement>('.kx-datagrid-row-header-cell')?.offsetWidth;
  // Rounded down, because offsetWidth is a whole number even if the available width is odd.
  const half = () => Math.floor(bodyOf(grid).clientWidth / 2);
  grid.style.inlineSize = '100px';
  await expect.poll(widthOfHeader).toBe(half());
  await expect.poll(() => textAt(grid, half() + 5, 50)).toBe('0/0');
  grid.style.inlineSize = '400px';
  await expect.poll(widthOfHeader).toBe(60);
});

it('draws a merged cell as one element, without other cells behind it', async () => {
  const data = new CellProvider(Array.from({ length: 500 }, (_each, index) => `R${index}`));
  // Covers rows 50 to 109 and columns 6 to 14. The places below approach this block from several
  // sides, so that its first row or column is often out of view.
  data.merged = [{ rowIndex: 50, rowExtent: 60, columnIndex: 6, columnExtent: 9, data: 'All' }];
  const grid = await showGrid(page, { data });
  const places = [
    [900, 0],
    [1500, 0],
    [1500, 500],
    [2100, 900],
    [3200, 1300],
    [2900, 1300],
    [2300, 700],
    [1200, 300],
  ] as const;
  for (const [top, left] of places) {
    await scroll(grid, { top, left });
    await page.settle();
    const { scrollTop, scrollLeft } = bodyOf(grid);
    const cells = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-cell')];
    const merged = cells.filter(({ textContent }) => textContent === 'All');
    // None at all is fine too, as the merged cell can be out of view.
    expect(merged.length, `at ${top}, ${left}`).toBeLessThanOrEqual(1);
    for (const y of [5, 155, 305, 455]) {
      // The point is 105 pixels into the cells. At top 1500 and left 500 with y = 5, it is in row
      // 50 and column 6, the first corner of the merged cell.
      const [row, column] = [Math.floor((scrollTop + y) / 30), Math.floor((scrollLeft + 105) / 100)];
      const isMerged = row >= 50 && row < 110 && column >= 6 && column < 15;
      expect(textAt(grid, 165, 40 + y), `at ${top}, ${left}`).toBe(isMerged ? 'All' : `R${row}/${column}`);
    }
    // If the cells tile a rectangle, their areas add up to the area of that rectangle. A cell
    // hidden behind the merged one makes the sum too large, and a gap makes it too small.
    const area = cells.reduce((sum, { offsetWidth, offsetHeight }) => sum + offsetWidth * offsetHeight, 0);
    const boxes = cells.map(({ offsetLeft, offsetTop, offsetWidth, offsetHeight }) => [
      offsetLeft,
      offsetTop,
      offsetLeft + offsetWidth,
      offsetTop + offsetHeight,
    ]);
    const edge = (at: number, pick: (...values: number[]) => number) => pick(...boxes.map((each) => each[at] ?? 0));
    expect(area).toBe((edge(2, Math.max) - edge(0, Math.min)) * (edge(3, Math.max) - edge(1, Math.min)));
  }
});

it.each(['ltr', 'rtl'])(
  'keeps the name of a group visible while any part of the group is visible (%s)',
  async (dir) => {
    document.documentElement.dir = dir;
    // Six areas with ten products each, and twelve months for each product. Index 250 gives Area
    // 2, P0, Quarter 3 and Month 1.
    const deals = Array.from({ length: 720 }, (_each, index) => ({
      area: `Area ${Math.floor(index / 120)}`,
      product: `P${Math.floor(index / 12) % 10}`,
      quarter: `Quarter ${Math.floor((index % 12) / 3)}`,
      month: `Month ${index % 3}`,
      amount: 1,
    }));
    const layout = [
      { axis: 0, levels: [{ attribute: 'quarter' }, { attribute: 'month' }] },
      { axis: 1, levels: [{ attribute: 'area' }, { attribute: 'product' }] },
    ];
    const cube = new Cube(deals, layout, [{ attribute: 'amount', aggregation: CubeAggregation.SUM }]);
    const grid = await showGrid(page, { data: new CubeDataGridDataSource(cube) });
    const nameAt = (x: number, y: number) => {
      const { left, right, top } = grid.getBoundingClientRect();
      const found = document.elementFromPoint(dir === 'rtl' ? right - x : left + x, top + y);
      // Gives undefined if no group name is at that point, so a name that scrolled away with its
      // group fails the comparison.
      return found?.closest('.kx-datagrid-group-name')?.textContent;
    };
    for (const [top, left] of [
      [0, 0],
      [430, 120],
      [1250, 440],
      [0, 50],
    ] as const) {
      await scroll(grid, { top, left: dir === 'rtl' ? -left : left });
      await page.settle();
      const { scrollTop } = bodyOf(grid);
      // A quarter is three columns or 300 pixels wide, and an area is ten rows or 300 pixels high.
      // At top 1250 and left 440 the names are therefore Area 4 and Quarter 1.
      expect([nameAt(140, 20), nameAt(20, 95)]).toEqual([
        `Quarter ${Math.floor(left / 300)}`,
        `Area ${Math.floor(scrollTop / 300)}`,
      ]);
    }
  },
);

it('scrolls to the last of many rows and columns by default, and keeps only nearby cells in the document', async () => {
  const grid = await showGrid(page, { data: new NumberSource(2000, 600), scrollPolicy: 'auto' });
  // Far beyond both ends, as 2000 rows and 600 columns take 60,000 pixels each.
  await scroll(grid, { top: 1_000_000, left: 1_000_000 });
  await page.settle();
  const cells = [...grid.querySelectorAll('.kx-datagrid-cell')];
  expect(cells.map((cell) => cell.textContent)).toContain('1999/599');
  expect(cells.length).toBeLessThan(1000);
});
