/*
 * Removes rows, or turns the page, while the user is working in a collection, and checks where the
 * next keys and clicks end up. Each test mounts a component, brings the focus or a popup to a
 * certain row with user input, changes the data and then examines focus, selection or reported
 * actions. Several tests press the same key twice, once soon after the removal and once after a
 * pause. The order and length of those pauses are therefore part of what is tested.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxdatagrid';
import 'kxs/kxlistview';
import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import 'kxs/kxnavigationlist';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import 'kxs/kxselectsingle';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const townData = new ArrayDataProvider([{ value: 1, label: 'Cork' }], { keyAttributes: 'value' });

const controls = {
  menu: '<kx-menu-button>Menu<kx-menu slot="menu"><kx-option>Call</kx-option></kx-menu></kx-menu-button>',
  select: '<kx-select-single label-hint="Town"></kx-select-single>',
};

/**
 * Five components with two controls make ten cases, and the filter below leaves nine of them.
 */
const cases = ['kx-list-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table', 'kx-data-grid'].flatMap((tag) =>
  Object.entries(controls).map(([control, markup]) => ({ tag, control, markup })),
);

// Arrow keys move to another cell of a grid instead of opening the select.
it.each(cases.filter(({ tag, control }) => tag !== 'kx-data-grid' || control === 'menu'))(
  'after a row of a $tag is removed while its $control is open, arrow keys continue from the next row',
  async (each) => {
    const { tag, control, markup } = each;
    const rows = observableArray(Array.from({ length: 8 }, (_none, id) => ({ id })));
    await page.show(
      `<${tag}><template slot="itemTemplate" data-kx-as="item"><p :title="[[item.data.id]]">${markup}</p></template></${tag}>`,
    );
    const element = page.find(tag);
    // Tables and grids get their cells from this function instead of the template. It sets the
    // same title, so a row can be found by its id in each component.
    const draw = ({ data }: { readonly data: unknown }) =>
      Object.assign(document.createElement('p'), { title: String(data), innerHTML: markup });
    Object.assign(element.style, { display: 'block', blockSize: '500px', inlineSize: '400px' });
    Object.assign(element, {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      ...(tag === 'kx-table' && { columns: [{ field: 'id', renderer: draw }] }),
      ...(tag === 'kx-data-grid' && { cell: { renderer: (cell: { data: unknown }) => ({ insert: draw(cell) }) } }),
    });
    await page.settle();
    // The select elements exist only once the rows have been drawn, so they get their options
    // after the first wait.
    for (const select of element.querySelectorAll('kx-select-single')) Object.assign(select, { data: townData });
    await page.settle();
    await userEvent.click(element.querySelector('p[title="3"] :is(button, input)') ?? element, { force: true });
    // Moves the focus to the list of the select.
    if (control === 'select') await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    await page.settle();
    // The focus must be in the popup, outside the collection, for the removal to test how it finds
    // its way back.
    expect(element.contains(document.activeElement)).toBe(false);
    let isCovered = false;
    // The cover may be gone again by the time the page settles, so the observer looks for it
    // whenever children are added to or removed from the host, and the flag stays true once it has
    // been seen.
    const observer = new MutationObserver(() => {
      isCovered ||= document.querySelector('.kx-popup-cover') !== null;
    });
    observer.observe(page.host, { childList: true });
    rows.value = rows.value.filter(({ id }) => id !== 3);
    await page.settle();
    observer.disconnect();
    if (control === 'menu') expect(isCovered).toBe(true);
    // In the waterfall layout the next item is reached with the right arrow.
    await userEvent.keyboard(tag === 'kx-waterfall-layout' ? '{ArrowRight}' : '{ArrowDown}');
    await page.settle();
    const marked = element.querySelector('.kx-focus p, .kx-datagrid-active p');
    // Row 4 takes the place of row 3, and the arrow key moves on from there to row 5. A result of
    // 4 would mean that the key was used up by returning to the list.
    expect(marked?.getAttribute('title')).toBe('5');
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-table', 'kx-tab-bar'])(
  'a %s ignores keys that were meant for a row that has just been removed',
  async (tag) => {
    const rows = observableArray(Array.from({ length: 4 }, (_none, id) => ({ id, label: `Row ${id}` })));
    const options = { keyAttributes: 'id' } as const;
    const data =
      tag === 'kx-tree-view' ? new ArrayTreeDataProvider(rows, options) : new ArrayDataProvider(rows, options);
    const element = Object.assign(document.createElement(tag), {
      data,
      selectionMode: tag === 'kx-table' ? { row: 'multiple' } : 'multiple',
      ...(tag === 'kx-table' && { columns: [{ field: 'label' }] }),
    });
    // The context menu gives the test a second effect to watch, besides selection, when Shift and
    // F10 are pressed.
    element.innerHTML = '<kx-menu slot="contextMenu"><kx-option>Cut</kx-option></kx-menu>';
    page.host.append(element);
    await page.settle();
    const findSelected = () => element.querySelectorAll('.kx-selected:is(li, .kx-treeview-item, tr)').length;
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    // The count before the removal serves as the baseline, so the test does not assume that
    // nothing is selected yet.
    const before = findSelected();
    // Only row 0 stays, so the row that the arrow keys had reached is gone.
    rows.value = rows.value.slice(0, 1);
    await page.settle();
    // Tabs are selected with Enter here and rows with the space bar.
    const key = tag === 'kx-tab-bar' ? '{Enter}' : ' ';
    await userEvent.keyboard(`${key}{Shift>}{F10}{/Shift}`);
    expect([findSelected(), page.find('kx-menu').checkVisibility()]).toEqual([before, false]);
    // After this pause the same keys must work again, which also proves that they were ignored
    // because of the removal and not because they do nothing.
    await new Promise((resolve) => setTimeout(resolve, 450));
    await userEvent.keyboard(key);
    await page.settle();
    expect(findSelected()).toBe(before + 1);
    await userEvent.keyboard('{Shift>}{F10}{/Shift}');
    await expect.poll(() => page.find('kx-menu').checkVisibility()).toBe(true);
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-table', 'kx-stream-list'])(
  'after a clicked row of a %s is removed, the first key only marks the row that has taken its place',
  async (tag) => {
    const rows = observableArray(Array.from({ length: 4 }, (_none, id) => ({ id })));
    const options = { keyAttributes: 'id' } as const;
    await page.show(`<${tag}><template slot="itemTemplate"><p><input></p></template></${tag}>`);
    const draw = () => document.createElement('input');
    const element = Object.assign(page.find(tag), {
      data: tag === 'kx-tree-view' ? new ArrayTreeDataProvider(rows, options) : new ArrayDataProvider(rows, options),
      ...(tag === 'kx-table' && { columns: [{ field: 'id', renderer: draw }] }),
    });
    await page.settle();
    // The components use different elements for a row, so the closest one that matches any of
    // these counts as the row of the second field.
    const row = page.find('input', 1).closest('li, tr, [role="row"], [role="listitem"], [role="treeitem"]');
    await userEvent.click(row ?? element, { position: { x: 2, y: 2 } });
    rows.value = rows.value.toSpliced(1, 1);
    await page.settle();
    await new Promise((resolve) => setTimeout(resolve, 450));
    // Reports whether the key put the focus into a field, and whether a row is marked as the
    // current one.
    const press = async () => {
      await userEvent.keyboard('{F2}');
      await page.settle();
      return [document.activeElement?.localName === 'input', element.querySelector('.kx-focus') !== null];
    };
    // The pause before this key is as long as the one before the second key, so it is not haste
    // that keeps the first key from entering the field. It merely marks the row, and the next key
    // enters it.
    expect(await press()).toEqual([false, true]);
    await new Promise((resolve) => setTimeout(resolve, 450));
    expect((await press())[0]).toBe(true);
  },
);

it('a list ignores keys from users who continue typing after the row with their field was removed', async () => {
  const rows = observableArray(Array.from({ length: 4 }, (_none, id) => ({ id })));
  await page.show('<kx-list-view><template slot="itemTemplate"><p><input></p></template></kx-list-view>');
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const list = Object.assign(page.find('kx-list-view'), { data, selectionMode: 'single' });
  // Collects the keys of the rows whose action was triggered, in order.
  const opened: unknown[] = [];
  list.addEventListener('kxItemAction', (event) => {
    if (event instanceof CustomEvent) opened.push(event.detail.context.key);
  });
  await page.settle();
  await userEvent.click(page.find('input', 1));
  await userEvent.keyboard('gat');
  // Actions from the click and from typing while the row still existed do not count.
  opened.length = 0;
  rows.value = rows.value.toSpliced(1, 1);
  await page.settle();
  // The text contains a space, which could select a row. Four letters with 150 ms after each take
  // at least 600 ms, so the list has to go on ignoring keys for as long as the user keeps typing,
  // and the Enter that follows is ignored too.
  for (const letter of 'e co') {
    await userEvent.keyboard(letter);
    await new Promise((resolve) => setTimeout(resolve, 150));
  }
  await userEvent.keyboard('{Enter}');
  expect([opened, list.querySelector('.kx-selected')]).toEqual([[], null]);
  // Once the user has paused for about a second, Enter counts again and opens row 2, which has
  // taken the place of row 1.
  await new Promise((resolve) => setTimeout(resolve, 1050));
  await userEvent.keyboard('{Enter}');
  expect(opened).toEqual([2]);
});

it.each(['kx-stream-list', 'kx-waterfall-layout', 'kx-data-grid'])(
  'a %s enters the controls of a row that has just replaced the focused one only after a moment',
  async (tag) => {
    const rows = observableArray(Array.from({ length: 4 }, (_none, id) => ({ id })));
    await page.show(`<${tag}><template slot="itemTemplate"><p><button>Call</button></p></template></${tag}>`);
    const element = Object.assign(page.find(tag), {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      ...(tag === 'kx-data-grid' && { cell: { renderer: () => ({ insert: document.createElement('button') }) } }),
    });
    await page.settle();
    await userEvent.tab();
    // The first row, which has the focus after the Tab key, is removed, and row 1 moves up into
    // its place.
    rows.value = rows.value.slice(1);
    await page.settle();
    // The focus has to stay within the component, or the Enter keys below would go elsewhere and
    // the first check would pass for the wrong reason.
    expect(element.contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{Enter}');
    expect(document.activeElement?.localName).not.toBe('button');
    await new Promise((resolve) => setTimeout(resolve, 450));
    await userEvent.keyboard('{Enter}');
    expect(document.activeElement?.localName).toBe('button');
  },
);

it.each(['kx-table', 'kx-data-grid'])(
  'after the user turns the page of a %s, Shift and a click select only the clicked row',
  async (tag) => {
    const rows = Array.from({ length: 20 }, (_none, id) => ({ id }));
    const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
    await data.setPage(0, { pageSize: 5 });
    const element = Object.assign(document.createElement(tag), {
      data,
      selectionMode: { row: 'multiple' },
      ...(tag === 'kx-table' && { columns: [{ field: 'id' }] }),
    });
    page.host.append(element);
    await page.settle();
    // The whole text must match, so that '1' does not find a cell such as '10'. Without a match
    // the click goes to the component itself.
    const findCell = (text: string) =>
      [...element.querySelectorAll<HTMLElement>('td, .kx-datagrid-cell')].find((cell) => cell.textContent === text) ??
      element;
    await userEvent.click(findCell('1'));
    // The second page shows the rows 5 to 9, so row 1, where a range would have started, is no
    // longer there.
    await data.setPage(1, { pageSize: 5 });
    await page.look();
    await userEvent.keyboard('{Shift>}');
    await userEvent.click(findCell('8'));
    await userEvent.keyboard('{/Shift}');
    const selected = [...element.querySelectorAll('td.kx-selected, .kx-datagrid-cell.kx-selected')];
    // If the old position were kept as the start of the range, index 1 would now be row 6 and the
    // result would be '678'.
    expect(selected.map(({ textContent }) => textContent).join('')).toBe('8');
  },
);

it('a table does not select another row while it loads the page again from which the current row was removed', async () => {
  const rows = observableArray(Array.from({ length: 30 }, (_none, id) => ({ id })));
  const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const table = Object.assign(document.createElement('kx-table'), {
    data,
    selectionMode: { row: 'multiple' },
    columns: [{ field: 'id' }],
  });
  page.host.append(table);
  await data.setPage(0, { pageSize: 10 });
  await page.settle();
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  // There is deliberately no wait after the removal, because the keys below have to arrive while
  // the page is being loaded again.
  rows.value = rows.value.toSpliced(1, 1);
  // Every key that is selected at some point is kept, so a wrong selection counts even if it is
  // undone a moment later.
  const selected = new Set<unknown>();
  table.addEventListener('selectedChanged', (event) => {
    if (event instanceof CustomEvent) for (const key of event.detail.value.row.values()) selected.add(key);
  });
  // Each round sends one space key and then lets pending tasks run, which spreads 30 keys over the
  // stages of loading.
  for (let step = 0; step < 30; step++) {
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true }));
    await new Promise((resolve) => setTimeout(resolve));
  }
  // The first key may have come before the removal.
  selected.delete(1);
  expect([...selected]).toEqual([]);
});

it('a table keeps the focus when the user presses Enter on a row that is fading out', async () => {
  const rows = observableArray(Array.from({ length: 4 }, (_none, id) => ({ id })));
  const table = Object.assign(document.createElement('kx-table'), {
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    selectionMode: { row: 'multiple' },
    columns: [{ field: 'id' }],
  });
  page.host.append(table);
  await page.settle();
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  rows.value = rows.value.toSpliced(1, 1);
  // One frame is enough for the removal to begin but not for the row to fade out.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  // Three rows are left in the data, so a fourth in the document confirms that the removed one is
  // still fading when Enter is pressed.
  expect(table.querySelectorAll('tbody tr')).toHaveLength(4);
  await userEvent.keyboard('{Enter}');
  await page.settle();
  // The focus belongs on the inner table element, and the current row is the one that followed the
  // removed row 1.
  expect([document.activeElement, table.currentRow?.rowKey]).toEqual([table.querySelector('table'), 2]);
});
