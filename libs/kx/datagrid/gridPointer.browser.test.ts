/*
 * Browser tests that press, drag, tap and click on a live grid and then read back its selection,
 * focus or editors. Each test builds a grid with showGrid, looks up elements by their text or
 * sub-ID, sends input, and waits where the grid needs time to draw. Synthetic pointer events give
 * exact control over targets and order, but they run listeners only. Where the browser's own focus
 * or keyboard behaviour counts, the tests go through userEvent instead.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { observableArray } from 'kxs/kxobservable';
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Grid, NumberSource, showGrid } from './datagrid.testing.ts';

const page = useTestPage();

/**
 * Compares the whole text, so '2' finds the header of row 2 and not the cell '2/2'. It throws when
 * nothing matches, so a cell that isn't drawn fails the test here, with its text in the message.
 */
function find(grid: Grid, text: string): HTMLElement {
  const all = grid.querySelectorAll<HTMLElement>('.kx-datagrid-cell, .kx-datagrid-header-cell');
  const found = [...all].find(({ textContent }) => textContent === text);
  if (!found) throw new Error(`The grid does not show ${text}`);
  return found;
}

/** Drags the mouse from one element over others. */
function drag(from: HTMLElement, ...over: readonly HTMLElement[]): void {
  // Measures the target when the event is sent, because an earlier event of the same drag may have
  // moved it. The default of 1 for buttons means that the main button is held down.
  const send = (type: string, target: HTMLElement, buttons = 1) => {
    const { left, top, width, height } = target.getBoundingClientRect();
    const place = { clientX: left + width / 2, clientY: top + height / 2 };
    target.dispatchEvent(
      new PointerEvent(type, { ...place, buttons, pointerType: 'mouse', bubbles: true, cancelable: true }),
    );
  };
  send('pointerdown', from);
  for (const target of over) send('pointerover', target);
  // Released over the last element, or over the first one if the mouse went nowhere else, with no
  // button held any more.
  send('pointerup', over.at(-1) ?? from, 0);
}

const rangesIn = ({ selection }: Grid) => selection?.map(({ startIndex, endIndex }) => [startIndex, endIndex]);

it('selects the cells or whole columns over which the mouse is dragged', async () => {
  const grid = await showGrid(page, { data: new NumberSource(50, 4), selectionMode: { cell: 'multiple' } });
  // The range runs from the pressed cell 2/2 to the last cell 4/0, with its corners put in order:
  // rows 2 to 4, columns 0 to 2. Passing over 1/1 leaves no trace, so row 1 isn't in the result.
  drag(find(grid, '2/2'), find(grid, '1/1'), find(grid, '4/0'));
  await page.settle();
  expect(rangesIn(grid)).toEqual([
    [
      { row: 2, column: 0 },
      { row: 4, column: 2 },
    ],
  ]);
  // The mouse goes to C0 and back to C1, so column 0 drops out again and columns 1 to 2 remain.
  // The end row is -1 and not 49, because a whole column is a range with an open end.
  drag(find(grid, 'C2'), find(grid, 'C0'), find(grid, 'C1'));
  await page.settle();
  expect(rangesIn(grid)).toEqual([
    [
      { row: 0, column: 1 },
      { row: -1, column: 2 },
    ],
  ]);
});

it.each([
  ['2', '4/1'],
  ['2/1', '4'],
  ['4', '2/1'],
])('selects all rows from %s to %s with the Shift key', async (from, to) => {
  const grid = await showGrid(page, { data: new NumberSource(9, 3), selectionMode: { row: 'multiple' } });
  await userEvent.click(find(grid, from));
  await userEvent.keyboard('{Shift>}');
  await userEvent.click(find(grid, to));
  await userEvent.keyboard('{/Shift}');
  expect(rangesIn(grid)?.map((range) => range.map((corner) => corner?.row))).toEqual([[2, 4]]);
});

it('selects the row of a pressed header, even if the row moves out of view during the press', async () => {
  const rows = observableArray(Array.from({ length: 500 }, (_none, id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, selectionMode: { row: 'multiple' } });
  // The node is kept in a variable, so the release reaches the same element after its row has
  // moved from index 2 to index 499.
  const header = grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis: 'row', index: 2 });
  const press = { pointerType: 'mouse', bubbles: true, buttons: 1 };
  header?.dispatchEvent(new PointerEvent('pointerdown', press));
  rows.value = [...rows.value.filter(({ id }) => id !== 2), { id: 2 }];
  await page.settle();
  header?.dispatchEvent(new PointerEvent('pointerup', press));
  // Compares keys, because another row stands at index 2 by now.
  expect(grid.selection?.map(({ startKey, endKey }) => [startKey?.row, endKey?.row])).toEqual([[2, 2]]);
});

// In the first case row 2 moves from index 2 to index 8; in the second, row 900 pushes it to index
// 3. Either way the user aimed at row 2, so row 2 must be selected.
it.each([
  ['has just left the pointer', (ids: readonly number[]) => [0, 1, ...ids.slice(3, 9), 2, ...ids.slice(9)]],
  ['was there before a new row', (ids: readonly number[]) => ids.toSpliced(2, 0, 900)],
])('selects the row that %s', async (_title, change) => {
  const rows = observableArray(Array.from({ length: 50 }, (_none, id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, selectionMode: { row: 'multiple' } });
  for (const subId of ['kx-datagrid-cell', 'kx-datagrid-header']) {
    await page.look();
    const previous = rows.value;
    const node = grid.getNodeBySubId({ subId, axis: 'row', index: 2, rowIndex: 2, columnIndex: 0 });
    // Measured before the data changes, since the click has to land where the row used to be.
    const { left, top } = node instanceof Element ? node.getBoundingClientRect() : new DOMRect();
    rows.value = change(previous.map(({ id }) => id)).map((id) => ({ id }));
    // The click must come while the rows are still moving, so this waits until an animation runs.
    await expect.poll(() => grid.getAnimations({ subtree: true }).length).toBeGreaterThan(0);
    await clickAt(left + 20, top + 15);
    expect([subId, grid.selection?.map(({ startKey }) => startKey?.row)]).toEqual([subId, [2]]);
    rows.value = previous;
  }
});

it('edits a cell on a double tap, even if it is drawn again in between, but only if editing is allowed', async () => {
  const renderer = ({ mode }: { mode: string }) => document.createElement(mode === 'edit' ? 'input' : 'i');
  const rows = observableArray([{ id: 1, name: 'Cork' }]);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, cell: { renderer } });
  // After each tap the data changes, and the loop waits until the tapped element has left the
  // document. The second tap therefore hits a new element. Polling every millisecond keeps the
  // pause between the taps short.
  const tapTwice = async () => {
    for (const name of ['Mallow', 'Youghal']) {
      const content = grid.querySelector('.kx-datagrid-cell i');
      for (const type of ['pointerdown', 'pointerup', 'click'])
        content?.dispatchEvent(new PointerEvent(type, { pointerType: 'touch', bubbles: true, cancelable: true }));
      rows.value = [{ id: 1, name }];
      await vi.waitUntil(() => !content?.isConnected, { interval: 1 });
    }
    await page.settle();
  };
  await tapTwice();
  expect(grid.querySelector('input')).toBeNull();
  grid.editMode = 'cellNavigation';
  await page.settle();
  await tapTwice();
  await expect.poll(() => grid.querySelector('input')).not.toBeNull();
});

it('keeps the focus in the active cell when the application refuses another one', async () => {
  const grid = await showGrid(page, { data: new NumberSource(5, 4), selectionMode: { cell: 'multiple' } });
  await userEvent.click(find(grid, '1/1'));
  // Added after the first click, as otherwise 1/1 couldn't become the active cell either.
  grid.addEventListener('kxBeforeCurrentCell', (event) => event.preventDefault());
  for (const text of ['2/2', 'C2']) {
    await userEvent.click(find(grid, text));
    expect(document.activeElement).toBe(find(grid, '1/1'));
  }
});

it('leaves the user in a field that they select text in, or while they use the scroll bar', async () => {
  // Cell 1/1 shows an input even outside edit mode; the other cells do so only while they are
  // edited. The value is taken from a data property if there is one, and otherwise from the data
  // itself.
  const renderer = ({ data, mode }: { data: unknown; mode?: string }) => {
    const value = String(Object(data).data ?? data);
    if (mode !== 'edit' && value !== '1/1') return { insert: value };
    return { insert: Object.assign(document.createElement('input'), { value }) };
  };
  const grid = await showGrid(page, {
    data: new NumberSource(50, 3),
    selectionMode: { cell: 'multiple' },
    cell: { renderer },
    editMode: 'cellNavigation',
  });
  // The drag starts inside the input, so it belongs to the text there. The range stays in row 1
  // and doesn't grow to 0/0.
  drag(page.find('input'), find(grid, '0/0'));
  await page.settle();
  expect(rangesIn(grid)).toEqual([[expect.objectContaining({ row: 1 }), expect.objectContaining({ row: 1 })]]);
  await userEvent.dblClick(find(grid, '3/0'));
  await page.settle();
  const databody = page.find('.kx-datagrid-databody');
  // Scroll bars that lie over the content take up no width, so this makes the grid see a bar of 15
  // pixels. The press below, 5 pixels from the right edge, then falls on it.
  Object.defineProperty(databody, 'clientWidth', { value: databody.offsetWidth - 15 });
  const { right, top } = databody.getBoundingClientRect();
  const place = { clientX: right - 5, clientY: top + 50, bubbles: true, cancelable: true };
  databody.dispatchEvent(new PointerEvent('pointerdown', { ...place, pointerType: 'mouse' }));
  await page.settle();
  // The double click opened an editor in 3/0, which has to survive the press. The input of 1/1 is
  // in the list too, hence toContain.
  expect([...grid.querySelectorAll('input')].map(({ value }) => value)).toContain('3/0');
  // The browser mustn't move the focus either.
  expect(databody.dispatchEvent(new MouseEvent('mousedown', place))).toBe(false);
});
