/*
 * Checks that a press goes to the row or button that the user saw at a place, even if the data
 * changed moments before and something else is there now. The tests show a collection, change its
 * rows, wait some milliseconds, press, and then look at the selection, the clicks or the focus.
 * The place of a row or button is measured before the change, or the press would simply follow it
 * to its new position. The length of the wait matters: after a short one the old row is expected,
 * after 400 or 600 ms the one that is there now, except within a double click.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbutton';
import 'kxs/kxdatagrid';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { clickAt, tapAt, useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

interface Town {
  readonly id: string;
}

/**
 * Galway, at index 2, is the usual target. A press that lands one row off shows up as Dingle or
 * Kerry.
 */
const towns: readonly Town[] = ['Cork', 'Dingle', 'Galway', 'Kerry', 'Mallow'].map((id) => ({ id }));

const renderer = ({ data }: { data: unknown }) => ({ insert: Object(data).id });
const collections: Readonly<Record<string, object>> = {
  'kx-table': { columns: [{ field: 'id' }], selectionMode: { row: 'multiple' } },
  'kx-list-view': { selectionMode: 'multiple', item: { renderer } },
  'kx-tree-view': { selectionMode: 'multiple', item: { renderer } },
  'kx-data-grid': { selectionMode: { row: 'multiple' } },
};

/**
 * With rows of equal height, Galway's old place is taken by Dingle if a row is added above, and by
 * Kerry in the other three cases. The functions return new arrays, because the tests share
 * `towns`.
 */
const changes = {
  'a row is added above': () => [{ id: 'Athlone' }, ...towns],
  'it moves down': () => [...towns.toSpliced(2, 1), ...towns.slice(2, 3)],
  'it is removed': () => towns.toSpliced(2, 1),
  'a row is removed above': () => towns.slice(1),
};

/** Shows a collection. `place` is on the third row, where its check box or button is, if it has one. */
async function show(tag: string, properties: object, rowTemplate = '') {
  const rows = observableArray(towns);
  const settings = { keyAttributes: 'id' };
  // Also accepts a plain array, for `replace`. The tree view gets a tree provider although the
  // towns have no children.
  const provide = (source: typeof rows | readonly Town[]) =>
    tag === 'kx-tree-view'
      ? new ArrayTreeDataProvider<Town>(source, settings)
      : new ArrayDataProvider(source, settings);
  await page.show(`<${tag}>${rowTemplate}</${tag}>`);
  const element = Object.assign(page.find(tag), { data: provide(rows), ...properties });
  element.style.blockSize = '400px';
  await page.look();
  const texts = [...element.querySelectorAll('button, td, li, .kx-datagrid-cell')];
  // With the button template the text is "Call" in each row, so the title identifies the button.
  // Otherwise the text of the cell or item does.
  const { left, top, height } = (
    texts.find((each) => each.matches('[title=Galway]') || each.textContent.trim() === 'Galway') ?? element
  ).getBoundingClientRect();
  const click = (count?: number, button?: 'left' | 'right') => clickAt(left + 20, top + height / 2, count, button);
  // From then on, changes of `rows` no longer reach the element, because its new provider has an
  // array of its own.
  const replace = (next: readonly Town[]) => Object.assign(element, { data: provide(next) });
  /** Makes the row the last visible one. */
  const crop = async () => {
    // Puts the lower edge of the collection at the lower edge of the row. A row added above then
    // pushes Galway out of view, although it is still in the data.
    const blockSize = `${top + height - element.getBoundingClientRect().top}px`;
    Object.assign(element.style, { display: 'block', overflow: 'auto', blockSize });
    await page.look();
  };
  return { rows, element, click, replace, crop };
}

// Only a removed row leaves the selection empty: the press must not fall through to Kerry, which
// has moved up. In the other cases Galway still exists and is selected wherever it is now.
it.each(
  Object.keys(collections).flatMap((tag) => [
    { tag, change: 'a row is added above', expected: ['Galway'] } as const,
    { tag, change: 'it moves down', expected: ['Galway'] } as const,
    { tag, change: 'it is removed', expected: [] } as const,
    { tag, change: 'the data is replaced', expected: ['Galway'] } as const,
    { tag, change: 'it leaves the visible part', expected: ['Galway'] } as const,
  ]),
)('a press on a row of a $tag selects $expected if $change just before', async ({ tag, change, expected }) => {
  const { rows, element, click, replace, crop } = await show(tag, collections[tag] ?? {});
  // Has to come before the change, while the measured place is still that of Galway.
  if (change === 'it leaves the visible part') await crop();
  if (change === 'the data is replaced') replace(changes['a row is added above']());
  else rows.value = changes[change === 'it leaves the visible part' ? 'a row is added above' : change]();
  // Gives the collection time to draw the change, so that another row can be under the pointer,
  // but is short enough to count as "just before".
  await new Promise((resolve) => setTimeout(resolve, 50));
  await click();
  await page.settle();
  const selected = element.querySelectorAll('tr.kx-selected, li.kx-selected, .kx-datagrid-cell.kx-selected');
  expect(Array.from(selected, ({ textContent }) => textContent.trim())).toEqual(expected);
});

const button =
  '<template slot="itemTemplate" data-kx-as="item"><p><button :title="[[item.data.id]]">Call</button></p></template>';

it.each(['kx-table', 'kx-list-view', 'kx-data-grid'])(
  'a press on a row of a %s selects it, even if it has just moved behind the loaded rows',
  async (tag) => {
    const { rows, element, click } = await show(tag, collections[tag] ?? {});
    const others = Array.from({ length: 50 }, (_none, index) => ({ id: `Town ${index}` }));
    // Galway is still third, now among 55 rows. The next change makes it the last one, far below
    // the visible part.
    rows.value = [...towns, ...others];
    await page.look();
    rows.value = [...towns.toSpliced(2, 1), ...others, ...towns.slice(2, 3)];
    await new Promise((resolve) => setTimeout(resolve, 50));
    await click();
    // Galway may have no element now, so the keys come from the selection and not from the page.
    // The table has a key set under `row`, the list view has the set itself, and the grid has
    // ranges with a start key.
    const getKeys = () => {
      const { selected, selection } = Object(element);
      return tag === 'kx-data-grid' ? [selection[0]?.startKey.row] : [...(selected.row ?? selected).values()];
    };
    await expect.poll(getKeys).toEqual(['Galway']);
  },
);

it.each(Object.keys(collections))('a right-click on a row of a %s that was just removed opens no menu', async (tag) => {
  const { rows, element, click } = await show(tag, collections[tag] ?? {});
  const menus: unknown[] = [];
  element.addEventListener('contextmenu', (event) => {
    event.preventDefault();
    // Ignores menus that open beside the rows. The first right-click must add nothing. The second
    // one, 600 ms later, adds Kerry, which also proves that the listener works.
    const row = event.target instanceof Element && event.target.closest('tr, li, .kx-datagrid-cell');
    if (row) menus.push(row.textContent.trim());
  });
  rows.value = changes['it is removed']();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await click(1, 'right');
  await new Promise((resolve) => setTimeout(resolve, 600));
  await click(1, 'right');
  expect(menus).toEqual(['Kerry']);
});

it.each(
  ['kx-list-view', 'kx-tree-view'].flatMap((tag) => [
    { tag, change: 'was removed', abroad: [], expected: ['Cork'] },
    { tag, change: 'has moved to a closed group', abroad: towns.slice(2, 3), expected: ['Galway'] },
  ]),
)(
  'a press on a row of a group in a $tag selects $expected if it $change just before',
  async ({ tag, abroad, expected }) => {
    // Paris keeps Abroad from being an empty group when Galway isn't in it.
    const groupsOf = (inIreland: readonly Town[], others: readonly Town[]) => [
      { id: 'Abroad', children: [{ id: 'Paris' }, ...others] },
      { id: 'Ireland', children: inIreland },
    ];
    const rows = observableArray(groupsOf(towns, []));
    await page.show(`<${tag}></${tag}>`);
    const element = Object.assign(page.find(tag), {
      data: new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' }),
      item: { renderer },
      selectionMode: 'multiple',
      expanded: new ExpandedKeySet(['Abroad', 'Ireland']),
    });
    // Both groups are open at first. Abroad is closed afterwards, so that Galway moves to where
    // the user can't see it.
    await page.settle();
    element.expanded = new ExpandedKeySet(['Ireland']);
    await page.look();
    const rowOf = (name: string) =>
      [...element.querySelectorAll('li')].findLast((row) => row.textContent.trim() === name) ?? expect.unreachable();
    // Selects Cork first, so that a press without effect can be told from one that clears the
    // selection. If Galway was removed, Cork stays selected. If it has only moved, it replaces
    // Cork.
    await clickAt(rowOf('Cork').getBoundingClientRect().left + 20, rowOf('Cork').getBoundingClientRect().top + 5);
    await page.look();
    const onMenu = vi.fn();
    element.addEventListener('contextmenu', onMenu);
    const { left, top, height } = rowOf('Galway').getBoundingClientRect();
    rows.value = groupsOf(towns.toSpliced(2, 1), abroad);
    await new Promise((resolve) => setTimeout(resolve, 20));
    await clickAt(left + 20, top + height / 4);
    // No menu is expected in either case, not even for the row that still exists in the closed
    // group.
    await clickAt(left + 20, top + height / 4, 1, 'right');
    await page.settle();
    const selected = Array.from(element.querySelectorAll('li.kx-selected'), ({ textContent }) => textContent.trim());
    expect([selected, onMenu.mock.calls]).toEqual([expected, []]);
  },
);

it('after a row of a table was removed, the next press reaches the row that has taken its place', async () => {
  const { rows, element, click } = await show('kx-table', collections['kx-table'] ?? {});
  rows.value = changes['it is removed']();
  // Long enough for the user to notice the new order, so the press now counts for Kerry. After 50
  // ms, the tests above expect no selection at all.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await click();
  await page.settle();
  expect(element.querySelector('tr.kx-selected')?.textContent.trim()).toBe('Kerry');
});

it.each(
  Object.keys(collections).flatMap((tag) => [
    [tag, 'a row is added above'] as const,
    [tag, 'a row is removed above'] as const,
  ]),
)(
  'in a %s, both presses of a double click reach the row that the user has seen, even if %s just before',
  async (tag, change) => {
    const { rows, element, click } = await show(tag, collections[tag] ?? {});
    const clicked: unknown[] = [];
    element.addEventListener('dblclick', ({ target }) => {
      clicked.push(target instanceof Element && target.closest('tr, li, .kx-datagrid-cell')?.textContent.trim());
    });
    rows.value = changes[change]();
    // The first press comes 200 ms after the change and the second at least 400 ms after it, when
    // the table test above already expects a single press to reach the new row. As part of a
    // double click, it still has to reach Galway.
    await new Promise((resolve) => setTimeout(resolve, 200));
    await click();
    await new Promise((resolve) => setTimeout(resolve, 200));
    await click(2);
    expect(clicked).toEqual(['Galway']);
  },
);

it('a press reaches the button that the user has seen, even if another one of its row is there now', async () => {
  const rows = observableArray(towns);
  const clicked: unknown[] = [];
  const makeRow = ({ data }: { data: unknown }) => {
    const row = document.createElement('div');
    for (const name of ['Call', 'Write', 'Visit']) {
      const button = Object.assign(document.createElement('button'), { textContent: name });
      Object.assign(button.style, { display: 'block', blockSize: '50px' });
      button.addEventListener('click', () => clicked.push(`${name} ${Object(data).id}`));
      // The new row is only as high as one button.
      if (Object(data).id !== 'Athlone' || name === 'Call') row.append(button);
    }
    return { insert: row };
  };
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const list = await page.show('<kx-list-view></kx-list-view>', { data, item: { renderer: makeRow } });
  await page.look();
  // Buttons 0 to 2 belong to Cork and 3 to 5 to Dingle, so index 5 is "Visit" of Dingle. Apart
  // from any spacing, it starts at 250px. Athlone adds 50px, after which "Write" of Dingle starts
  // there: 50 + 150 + 50 = 250. So the row under the pointer is right, but the button isn't.
  const { left, top } = list.querySelectorAll('button')[5]?.getBoundingClientRect() ?? new DOMRect();
  rows.value = changes['a row is added above']();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await clickAt(left + 9, top + 25);
  await page.settle();
  expect(clicked).toEqual(['Visit Dingle']);
});

it.each(['a row is added above', 'a row is removed below'] as const)(
  'focuses a button that the user presses beside its text just after %s',
  async (change) => {
    const rows = observableArray(towns);
    const makeButton = ({ data }: { data: unknown }) => {
      const button = Object.assign(document.createElement('kx-button'), { textContent: Object(data).id });
      Object.assign(button.style, { display: 'inline-flex', padding: '15px' });
      return { insert: button };
    };
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const list = await page.show('<kx-list-view></kx-list-view>', { data, item: { renderer: makeButton } });
    await page.look();
    const { left, top } = list.querySelectorAll('kx-button')[2]?.getBoundingClientRect() ?? new DOMRect();
    // Removing Mallow, the last row, leaves Galway in its place. The press must work then too, and
    // not only when its target has moved.
    rows.value = change === 'a row is added above' ? changes[change]() : towns.slice(0, -1);
    await new Promise((resolve) => setTimeout(resolve, 50));
    // This point is within the padding of 15px, so it hits the kx-button but not its text.
    await clickAt(left + 9, top + 3);
    await page.settle();
    // The native button inside the kx-button must have the focus, hence the check of the element's
    // name as well as its text.
    expect([document.activeElement?.localName, document.activeElement?.textContent]).toEqual(['button', 'Galway']);
  },
);

it('a tap beside a button presses it, even if another row has just changed', async () => {
  const rows = observableArray(towns);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const onClick = vi.fn();
  const makeButton = () => {
    const button = Object.assign(document.createElement('button'), { textContent: 'Call', onclick: onClick });
    button.style.margin = '15px';
    return { insert: button };
  };
  const list = await page.show('<kx-list-view></kx-list-view>', { data, item: { renderer: makeButton } });
  await page.look();
  const { left, top } = list.querySelectorAll('button')[2]?.getBoundingClientRect() ?? new DOMRect();
  rows.value = towns.slice(0, -1);
  await new Promise((resolve) => setTimeout(resolve, 50));
  // 4px above the button is within its margin of 15px, so the tap doesn't hit the button itself.
  // The removal of Mallow further down must neither swallow the click nor double it.
  await tapAt(left + 9, top - 4);
  await page.settle();
  expect(onClick).toHaveBeenCalledOnce();
});

it.each([
  { tag: 'kx-table', press: clickAt },
  // Browsers move taps to the nearest button.
  { tag: 'kx-table', press: tapAt },
  { tag: 'kx-list-view', press: clickAt },
  { tag: 'kx-list-view', press: tapAt },
] as const)('in a $tag, a press on the button of a row that was just removed does nothing', async ({ tag, press }) => {
  // The table gets plain rows and a renderer that returns the button itself. The list view gets a
  // group, and its renderer wraps the button in an object.
  const isTable = tag === 'kx-table';
  const rowRenderer = () => {
    const button = Object.assign(document.createElement('button'), { textContent: 'Call' });
    return isTable ? button : { insert: button };
  };
  const groupOf = (children: readonly Town[]) => [{ id: 'Ireland', children }];
  const rows = observableArray<object>(isTable ? towns : groupOf(towns));
  const settings = { keyAttributes: 'id' };
  const data = isTable ? new ArrayDataProvider(rows, settings) : new ArrayTreeDataProvider(rows, settings);
  const properties = isTable
    ? { columns: [{ field: 'id', renderer: rowRenderer }], selectionMode: { row: 'single' } }
    : { item: { renderer: rowRenderer }, selectionMode: 'single', expanded: new ExpandedKeySet(['Ireland']) };
  await page.show(`<${tag}></${tag}>`);
  const element = Object.assign(page.find(tag), { data, ...properties });
  await page.look();
  // The last button is that of Mallow, which is removed next. No row moves up into its place, but
  // a tap there could still be moved to a nearby button, such as Kerry's.
  const { left, top } = [...element.querySelectorAll('button')].at(-1)?.getBoundingClientRect() ?? new DOMRect();
  const onClick = vi.fn();
  // Counts a click only if a button receives it. One on the empty area is fine.
  element.addEventListener('click', ({ target }) => target instanceof HTMLButtonElement && onClick());
  const others = towns.slice(0, -1);
  rows.value = isTable ? others : groupOf(others);
  await new Promise((resolve) => setTimeout(resolve, 40));
  await press(left + 9, top + 9);
  await page.settle();
  expect([onClick.mock.calls, element.querySelector('.kx-selected')]).toEqual([[], null]);
});

it('a press reaches the fixed header of a group, and not the row that was behind it', async () => {
  const children = Array.from({ length: 100 }, (_none, index) => ({ id: `Town ${index}` }));
  const rows = observableArray([{ id: 'Ireland', children }]);
  const data = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
  const properties = { data, item: { renderer }, selectionMode: 'single', expanded: new ExpandedKeySet(['Ireland']) };
  const list = Object.assign(await page.show('<kx-list-view></kx-list-view>'), properties);
  Object.assign(list.style, { display: 'block', blockSize: '300px', overflow: 'auto' });
  await page.settle();
  list.scrollTop = 3000;
  await page.look();
  // Shifts the towns by one row, so the row behind the header changes while the header stays. A
  // press there must not be taken for one on the row that has moved.
  rows.value = [{ id: 'Ireland', children: [{ id: 'Cork' }, ...children] }];
  // This place may be measured after the change, because the list itself stays where it is and
  // only its rows move.
  const { left, top } = list.getBoundingClientRect();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await clickAt(left + 60, top + 10);
  expect(list.selection).toEqual(['Ireland']);
});

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list'])(
  'in a %s, a press reaches the button that the user has seen, and a new one after a moment',
  async (tag) => {
    const { rows, element, click } = await show(tag, {}, button);
    const clicked: unknown[] = [];
    element.addEventListener('click', ({ target }) => {
      clicked.push(target instanceof HTMLButtonElement && target.title);
    });
    // Brings Dingle's button to the place of Galway's. The press after 50 ms still belongs to
    // Galway, the one at least 600 ms later to Dingle.
    rows.value = changes['a row is added above']();
    await new Promise((resolve) => setTimeout(resolve, 50));
    await click();
    // Otherwise, it would be a double click.
    await new Promise((resolve) => setTimeout(resolve, 600));
    await click();
    expect(clicked).toEqual(['Galway', 'Dingle']);
  },
);

it('a press reaches the button that the user has seen, even if leaving a field redraws its row', async () => {
  const { rows, element, click } = await show('kx-list-view', {}, button);
  const field = document.createElement('input');
  page.host.append(field);
  // The change event comes when the press takes the focus from the field, so between the pointer
  // going down and the click. The copied rows have the same keys but are new objects, so the
  // button can be redrawn in the middle of the press.
  field.addEventListener('change', () => {
    rows.value = rows.value.map((row) => ({ ...row }));
  });
  // Leaves the field focused with an uncommitted change. Without typed text, leaving it would fire
  // no change event.
  await userEvent.type(field, 'Call them');
  const clicked: unknown[] = [];
  element.addEventListener('click', ({ target }) => {
    clicked.push(target instanceof HTMLButtonElement && target.title);
  });
  rows.value = changes['a row is added above']();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await click();
  await page.settle();
  // Both must belong to Galway: the click could get lost with a replaced button, and so could the
  // focus.
  expect([clicked, document.activeElement?.getAttribute('title')]).toEqual([['Galway'], 'Galway']);
});
