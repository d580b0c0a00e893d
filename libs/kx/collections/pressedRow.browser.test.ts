/*
 * Checks in a real browser that selecting, editing, clicking, dragging and opening menus act on
 * the row that was pressed, although the data changes before the gesture ends. Most tests follow
 * one path: fill an observable array, wrap it in a data provider, show the element and let the
 * page settle, then change the array from a pointerdown listener with a timer that fires before
 * the release. The towns, the settings per element and the data changes at the top are shared.
 * Other tests cover fields, buttons and menus inside rows, and rows that are fading out.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxdatagrid';
import { ExpandedKeySet, KeySetImpl } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

interface Town {
  readonly id: string;
  readonly people: number;
}

/**
 * Galway has to stay at index 2, because the changes below pick it with slice(2, 3). Cells are
 * often found by a part of their text, so no name may contain another one.
 */
const towns: readonly Town[] = ['Cork', 'Dingle', 'Galway', 'Kerry', 'Mallow'].map((id) => ({ id, people: 1 }));

/**
 * Each entry holds the properties that turn on multiple selection, the name of the property to
 * read afterwards, and a function that turns its value into a plain array of row keys. That lets
 * one assertion serve elements whose selections have different shapes.
 */
const collections = {
  'kx-table': {
    properties: { columns: [{ field: 'id' }, { field: 'people' }], selectionMode: { row: 'multiple' } },
    getKeys: (selected: { row: { values(): Set<unknown> } }) => [...selected.row.values()],
    option: 'selected',
  },
  'kx-list-view': {
    properties: { selectionMode: 'multiple', item: { renderer: ({ data }: { data: Town }) => ({ insert: data.id }) } },
    getKeys: (selected: { values(): Set<unknown> }) => [...selected.values()],
    option: 'selected',
  },
  'kx-data-grid': {
    properties: { selectionMode: { row: 'multiple' } },
    // A data grid reports ranges, so the keys are the two ends of each range. The set reduces a
    // range of one row to one key: Galway to Galway gives just Galway. Rows between the ends
    // aren't listed.
    getKeys: (selection: readonly { startKey: { row: unknown }; endKey: { row: unknown } }[]) =>
      selection.flatMap(({ startKey, endKey }) => [...new Set([startKey.row, endKey.row])]),
    option: 'selection',
  },
} as const;

/**
 * The names are also parts of the test titles. Each function returns a new array and leaves its
 * input alone, and the row of Galway keeps its id, so it's still the same row to a provider that
 * uses the id as the key.
 */
const changes = {
  'rows are added above': (rows: readonly Town[]) => [{ id: 'Athlone', people: 9 }, ...rows],
  'the row moves down': (rows: readonly Town[]) => [...rows.filter(({ id }) => id !== 'Galway'), ...rows.slice(2, 3)],
  // The pointer is then below the collection.
  'all other rows are removed': (rows: readonly Town[]) => rows.slice(2, 3),
  'the row is updated': (rows: readonly Town[]) => rows.map((row) => ({ ...row, people: 2 })),
};

// Combines each of the three collections with each of the four changes, which makes twelve cases.
it.each(
  Object.entries(collections).flatMap(([tag, collection]) =>
    Object.entries(changes).map(([change, apply]) => ({ tag, change, apply, ...collection })),
  ),
)('selects the pressed row in a $tag, even if $change before the release', async (each) => {
  const rows = observableArray(towns);
  const element = document.createElement(each.tag);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(element, { data, ...each.properties });
  // With an automatic height, a table or list shrinks when its other rows are removed. Galway then
  // moves up to the first place, and the pointer, still at the third, ends up outside the element.
  element.style.blockSize = each.tag === 'kx-data-grid' ? '400px' : 'auto';
  page.host.append(element);
  await page.settle();
  const change = () => {
    rows.value = each.apply(rows.value);
  };
  // The click below holds the button for 200 ms, so a change after 30 ms falls between the press
  // and the release. It runs in a timer, so that the element has handled the press before its rows
  // change.
  element.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
  const target = [...element.querySelectorAll('td, li, .kx-datagrid-cell')].find((cell) =>
    cell.textContent.includes('Galway'),
  );
  await userEvent.click(target ?? element, { delay: 200 });
  await page.settle();
  // The key functions take different parameter types, which a direct call on their union wouldn't
  // accept. The comparison is with the whole array, so a second selected row fails the test too.
  expect(Reflect.apply(each.getKeys, undefined, [Reflect.get(element, each.option)])).toEqual(['Galway']);
});

// The tree view borrows the settings of the list view, since its selection is read in the same
// way, through the values of its selected property.
it.each([
  ...Object.entries(collections).map(([tag, each]) => ({ tag, ...each })),
  { ...collections['kx-list-view'], tag: 'kx-tree-view' },
])(
  'selects the rows of a $tag that a press with the Shift key covers, even if they move before the release',
  async (each) => {
    const rows = observableArray<Town & { readonly children?: readonly Town[] }>(towns);
    const element = document.createElement(each.tag);
    const settings = { keyAttributes: 'id' };
    const isTree = each.tag === 'kx-tree-view';
    const data = isTree ? new ArrayTreeDataProvider(rows, settings) : new ArrayDataProvider(rows, settings);
    Object.assign(element, { data, ...each.properties });
    element.style.blockSize = '400px';
    page.host.append(element);
    await page.settle();
    const cellOf = (town: string) =>
      [...element.querySelectorAll('td, li, .kx-datagrid-cell')].find(({ textContent }) =>
        textContent.includes(town),
      ) ?? element;
    // This click sets the start of the range. It has to come before the listener is added, because
    // the listener runs only once and is meant for the click with the Shift key.
    await userEvent.click(cellOf('Dingle'));
    const change = () => {
      // Galway moves to the end. From Dingle to Galway there are two rows in the order at the
      // press, but four in the new order: Dingle, Kerry, Mallow and Galway. A table or list that
      // used the order at the release would also select Kerry and Mallow.
      rows.value = ['Cork', 'Dingle', 'Kerry', 'Mallow', 'Galway'].flatMap((id) =>
        towns.filter((town) => town.id === id),
      );
    };
    element.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
    await userEvent.click(cellOf('Galway'), { delay: 200, modifiers: ['Shift'] });
    await page.settle();
    const selected = Reflect.apply(each.getKeys, undefined, [Reflect.get(element, each.option)]);
    expect(new Set(selected)).toEqual(new Set(['Dingle', 'Galway']));
  },
);

it.each(['kx-table', 'kx-list-view', 'kx-tree-view'])(
  'in a %s, a tap on a row selects or deselects it, but not a tap on a field in the row',
  async (tag) => {
    const isTable = tag === 'kx-table';
    const renderer = ({ data }: { data: unknown }) => {
      const content = document.createElement('div');
      // A table passes the value of the cell to the renderer, while the other two pass the whole
      // row. The input adds no text, so the text of the div is exactly the name of the town.
      content.append(isTable ? String(data) : Object(data).id, document.createElement('input'));
      return { insert: content };
    };
    const properties = isTable
      ? { columns: [{ field: 'id', renderer }], selectionMode: { row: 'multiple' } }
      : { item: { renderer }, selectionMode: 'multiple' };
    const rows: readonly (Town & { readonly children?: readonly Town[] })[] = towns;
    const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
    const element = Object.assign(document.createElement(tag), { data, ...properties });
    page.host.append(element);
    await page.settle();
    // Elements around the rendered div can be divs with the same text. In document order they come
    // before the div they contain, so the last match is the innermost one.
    const rowOf = (town: string) =>
      [...element.querySelectorAll('td div, li div')].findLast(({ textContent }) => textContent === town) ?? element;
    // Sends the events of a tap directly to the target, in the order in which a browser would, and
    // returns the keys that are selected right after the click.
    const tap = (target: Element) => {
      for (const type of ['pointerdown', 'pointerup', 'click'])
        target.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, pointerType: 'touch' }));
      const { getKeys } = collections[isTable ? 'kx-table' : 'kx-list-view'];
      return Reflect.apply(getKeys, undefined, [Reflect.get(element, 'selected')]);
    };
    const fieldOf = (town: string) => rowOf(town).querySelector('input') ?? element;
    // These steps build on each other. Cork gets selected, a tap on its field doesn't deselect it,
    // a tap on the field of Galway doesn't add Galway, and a second tap on Cork leaves nothing
    // selected.
    expect(tap(rowOf('Cork'))).toEqual(['Cork']);
    expect(tap(fieldOf('Cork'))).toEqual(['Cork']);
    expect(tap(fieldOf('Galway'))).toEqual(['Cork']);
    expect(tap(rowOf('Cork'))).toEqual([]);
  },
);

it.each([
  ['kx-table', 'while it is pressed'],
  ['kx-list-view', 'while it is pressed'],
  ['kx-list-view', 'afterwards'],
] as const)(
  'a row of a %s stays selected if it moves below the loaded rows %s, but not if it is deleted',
  async (tag, time) => {
    const { properties, getKeys, option } = collections[tag];
    // There are far more rows than fit into 300 pixels, so the last place is below those that the
    // element has loaded at first.
    const rows = observableArray(Array.from({ length: 99 }, (_none, at) => ({ id: `Town ${at}`, people: 1 })));
    const element = document.createElement(tag);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    Object.assign(element, { data, ...properties });
    element.style.blockSize = '300px';
    page.host.append(element);
    await page.settle();
    const isPressed = time === 'while it is pressed';
    const move = () => {
      // Takes out the row at index 2 and appends it, so Town 2 ends up at index 98. Both parts
      // read the old array, as toSpliced returns a copy.
      rows.value = [...rows.value.toSpliced(2, 1), ...rows.value.slice(2, 3)];
    };
    if (isPressed) element.addEventListener('pointerdown', () => setTimeout(move, 30), { once: true });
    // Compares the whole text, because Town 20 to Town 29 start with the same characters.
    const target = [...element.querySelectorAll('td, li')].find(({ textContent }) => textContent === 'Town 2');
    await userEvent.click(target ?? element, { delay: 200 });
    if (!isPressed) move();
    await page.settle();
    const getSelected = () => Reflect.apply(getKeys, undefined, [Reflect.get(element, option)]);
    expect(getSelected()).toEqual(['Town 2']);
    // In a table, the text of a row goes on with the number of people: Town 3 reads as Town 31.
    // That's why only the start is compared. An element without a row at its index counts as
    // misplaced.
    const isInPlace = ({ textContent }: Element, index: number) =>
      textContent.startsWith(rows.value[index]?.id ?? 'none');
    // Waits until the displayed rows match the moved data, so that the deletion below isn't mixed
    // up with a move that is still being drawn.
    await expect.poll(() => [...element.querySelectorAll('tbody tr, li')].every(isInPlace)).toBe(true);
    // A moved row and a deleted row both vanish from the loaded part. Only now is the key gone
    // from the data as well, and the selection has to drop it.
    rows.value = rows.value.filter(({ id }) => id !== 'Town 2');
    await page.settle();
    expect(getSelected()).toEqual([]);
  },
);

it.each([
  ['rows are added above', undefined],
  ['rows are added above', 3],
  ['the row is updated', undefined],
] as const)(
  'edits the double-clicked row of a table, even if %s before the release (page size: %s)',
  async (change, pageSize) => {
    const rows = observableArray(towns);
    const table = document.createElement('kx-table');
    const pages = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
    // Without a given size, the page has room for six rows, so Galway stays on it when Athlone is
    // added above. With a size of 3, the page shows Cork, Dingle and Galway, and the added row
    // pushes Galway to the next page.
    await pages.setPage(0, { pageSize: pageSize ?? towns.length + 1 });
    const renderer = ({ data }: { data: unknown }) => Object.assign(document.createElement('input'), { value: data });
    const columns = [{ field: 'id' }, { field: 'people', renderer }];
    Object.assign(table, { data: pages, columns, editMode: 'rowEdit' });
    page.host.append(table);
    await page.settle();
    let pressCount = 0;
    table.addEventListener('pointerdown', () => {
      // A double click consists of two presses. The rows change only during the second one, so the
      // first click still meets the old rows.
      if (++pressCount === 2)
        setTimeout(() => {
          rows.value = changes[change](rows.value);
        }, 30);
    });
    const cell = [...table.querySelectorAll('td')].find(({ textContent }) => textContent === 'Galway');
    await userEvent.dblClick(cell ?? table, { delay: 200 });
    await page.settle();
    expect(table.editRow?.rowKey).toBe('Galway');
    // The focus has to be in the edited row too. The text of that row is only the name, because
    // the number of people is the value of an input, which isn't part of the text.
    expect(document.activeElement?.closest('tr')?.textContent).toBe('Galway');
  },
);

it('selects the pressed group of a tree, even if one of its rows is under the pointer at the release', async () => {
  const rows = observableArray([{ id: 'Country' }, { id: 'Towns', children: [{ id: 'Cork' }] }]);
  const tree = document.createElement('kx-tree-view');
  const data = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
  const renderer = (context: { readonly data: unknown }) => ({
    insert: String(Reflect.get(Object(context.data), 'id')),
  });
  Object.assign(tree, { data, selectionMode: 'multiple', expanded: new ExpandedKeySet(['Towns']), item: { renderer } });
  page.host.append(tree);
  await page.settle();
  const change = () => {
    // Removes the group above. The rows Country, Towns, Cork become Towns, Cork, so the second
    // place, where the pointer rests, now belongs to Cork instead of Towns.
    rows.value = rows.value.slice(1);
  };
  tree.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
  const texts = [...tree.querySelectorAll('.kx-treeview-item-text')];
  // The release comes about 370 ms after the change, which gives the tree time to move its rows
  // under the pointer.
  await userEvent.click(texts.find(({ textContent }) => textContent === 'Towns') ?? tree, { delay: 400 });
  await page.settle();
  expect(tree.selection).toEqual(['Towns']);
});

/** Shows a tree of towns in two groups, the second of which is empty. */
async function showTowns() {
  const [first, ...others] = towns;
  const groupsOf = (small: readonly Town[], large: readonly (Town | undefined)[]) => [
    { id: 'Small', children: small },
    { id: 'Large', children: large },
  ];
  const rows = observableArray<object>(groupsOf(towns, []));
  const tree = document.createElement('kx-tree-view');
  const data = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
  const renderer = (context: { readonly data: unknown }) => ({
    insert: String(Reflect.get(Object(context.data), 'id')),
  });
  // Both groups are expanded from the start, so a row that moves to the second group is displayed
  // there at once.
  const expanded = new ExpandedKeySet(['Small', 'Large']);
  Object.assign(tree, { data, selectionMode: 'multiple', expanded, item: { renderer } });
  page.host.append(tree);
  await page.settle();
  const findRow = (id = '') =>
    [...tree.querySelectorAll('.kx-treeview-item-text')].find(({ textContent }) => textContent === id) ?? tree;
  // Cork goes from the first group to the second, which has had no rows until then. The function
  // below drops Cork altogether, and both leave the other four towns where they are.
  const moveFirst = () => {
    rows.value = groupsOf(others, [first]);
  };
  const removeFirst = () => {
    rows.value = groupsOf(others, []);
  };
  return { tree, first, findRow, moveFirst, removeFirst };
}

it('selects the pressed row of a tree, even if it moves to an empty group before the release', async () => {
  const { tree, first, findRow, moveFirst } = await showTowns();
  // Only 10 ms lie between the change and the release, so the release can arrive while the tree is
  // still busy with the move. The selection is polled for the same reason.
  tree.addEventListener('pointerdown', () => setTimeout(moveFirst, 150), { once: true });
  await userEvent.click(findRow(first?.id), { delay: 160 });
  await expect.poll(() => tree.selection).toEqual([first?.id]);
});

it('keeps the selection of a tree when the user clicks a row that is fading out', async () => {
  const { tree, first, findRow, removeFirst } = await showTowns();
  await userEvent.click(findRow('Kerry'));
  // The position has to be read before the removal, while the row is still in its normal place.
  const { left, top } = findRow(first?.id).getBoundingClientRect();
  removeFirst();
  // The class marks a row only while it fades out, so the poll looks every 5 ms in order not to
  // miss it.
  await expect.poll(() => tree.querySelector('.kx-listview-item-remove'), { interval: 5 }).not.toBeNull();
  const click = new MouseEvent('click', { bubbles: true, clientX: left + 5, clientY: top + 5 });
  // The click goes to the inner list instead of the row, as it would in a browser when the row is
  // inert. Its coordinates still point to the place of Cork, so the tree can tell that no other
  // row was meant.
  tree.querySelector('.kx-treeview-list .kx-treeview-list')?.dispatchEvent(click);
  expect(tree.selection).toEqual(['Kerry']);
});

it.each(['kx-tree-view', 'kx-list-view'])(
  'lets users drag a row of a %s, but not its group by a row that is fading out',
  async (tag) => {
    const groups = [{ id: 'Small', children: towns }];
    const list = Object.assign(document.createElement(tag), {
      data: new ArrayTreeDataProvider<object>(groups, { keyAttributes: 'id' }),
      expanded: new ExpandedKeySet(['Small']),
      dnd: { drag: { items: { dataTypes: 'text/towns' } } },
    });
    page.host.append(list);
    await page.settle();
    const row = list.querySelector('li li');
    // Presses the target and returns the row that has become draggable, if there is one. The
    // search covers the whole list, so the second call also shows that the mark from the first
    // press is gone.
    const findDragged = (target?: Element | null) => {
      target?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));
      return list.querySelector('[draggable=true]')?.closest('li');
    };
    // A row that is fading out is inert, so the browser finds the list around it.
    expect([findDragged(row?.firstElementChild), findDragged(row?.parentElement)]).toEqual([row, undefined]);
  },
);

it.each(['kx-table', 'kx-list-view'])('a %s updates a row only after the user has left its menu', async (tag) => {
  const rows = observableArray(towns);
  const element = document.createElement(tag);
  const renderer = (context: { readonly data?: unknown; readonly row?: unknown }) => {
    // The renderer of a table finds the whole row in another property of its context than the
    // renderer of a list.
    const town = Object(tag === 'kx-table' ? context.row : context.data);
    const cell = document.createElement('div');
    cell.innerHTML = `<kx-menu-button>${town.id} ${town.people}<kx-menu slot="menu"><kx-option>Call</kx-option></kx-menu></kx-menu-button>`;
    return tag === 'kx-table' ? cell : { insert: cell };
  };
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(element, { data, columns: [{ field: 'id', renderer }], item: { renderer } });
  page.host.append(element);
  await page.settle();
  await userEvent.click(element.querySelector('button') ?? element);
  await page.settle();
  // The rows change while the menu is open. If the element redrew the row now, the button and its
  // menu would be replaced before the user could choose an option.
  rows.value = changes['the row is updated'](rows.value);
  await page.settle();
  let chosen = '';
  // Listening in the capture phase lets the document see the event even if it doesn't bubble or is
  // stopped further down.
  document.addEventListener(
    'kxAction',
    ({ target }) => {
      if (target instanceof Element) chosen = target.textContent;
    },
    { once: true, capture: true },
  );
  // Every row has its own menu with the same option, so visibility tells which one is open. The
  // search covers the document, as an open menu needn't be inside the element.
  const option = [...document.querySelectorAll('kx-option')].find((each) => each.checkVisibility());
  expect(option).toBeDefined();
  await userEvent.click(option ?? element);
  expect(chosen).toBe('Call');
  // The update was only postponed: the new number has to appear once the menu has been left.
  await expect.poll(() => element.textContent).toContain('Cork 2');
});

it.each(['kx-table', 'kx-list-view', 'kx-tree-view', 'kx-data-grid'])(
  'Space and Enter press the focused button in a row of a %s, instead of selecting the row',
  async (tag) => {
    const element = document.createElement(tag);
    let clickCount = 0;
    const makeButton = () => {
      const button = Object.assign(document.createElement('button'), { textContent: 'Call' });
      button.addEventListener('click', () => clickCount++);
      return button;
    };
    // The elements expect different things from a renderer. A data grid lets it append to the
    // parent element, a table takes the returned element, and the lists take an object with the
    // element to insert. All variants are set on each element, so one setup fits all.
    const cell = { renderer: ({ parentElement }: { parentElement: Element }) => parentElement.append(makeButton()) };
    const Provider = tag === 'kx-tree-view' ? ArrayTreeDataProvider<object> : ArrayDataProvider<object>;
    Object.assign(element, {
      data: new Provider([...towns], { keyAttributes: 'id' }),
      columns: [{ field: 'id', renderer: makeButton }],
      cell,
      item: { renderer: () => ({ insert: makeButton() }) },
      selectionMode: tag.includes('-view') ? 'multiple' : { row: 'multiple' },
    });
    element.style.blockSize = '400px';
    page.host.append(element);
    await page.settle();
    const readSelection = () => JSON.stringify(Reflect.get(element, 'selection'));
    await userEvent.click(element.querySelector('button') ?? element);
    // The click before this line gives the button the focus, but it may also select the row. The
    // selection is therefore read afterwards, and the keys are compared with that state.
    const selection = readSelection();
    await userEvent.keyboard(' {Enter}');
    // One click comes from the mouse, one from Space and one from Enter, which makes three.
    expect([clickCount, readSelection()]).toEqual([3, selection]);
  },
);

it('clicks the pressed row of a stream list, even if it moves to another group before the release', async () => {
  const [inCork, inKerry] = [{ id: 'Mallow' }, { id: 'Tralee' }];
  const rows = observableArray([
    { id: 'Cork', children: [inCork] },
    { id: 'Kerry', children: [inKerry] },
  ]);
  await page.show(
    '<kx-stream-list><template slot="itemTemplate" data-kx-as="item"><kx-bind-text value="[[item.data.id]]"></kx-bind-text></template></kx-stream-list>',
  );
  const list = page.find('kx-stream-list');
  const data = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
  Object.assign(list, { data, expanded: new ExpandedKeySet(['Cork', 'Kerry']) });
  await page.settle();
  // The same object for Mallow moves from the first group to the end of the second, so it keeps
  // its key but gets a new parent.
  const change = () => {
    rows.value = [
      { id: 'Cork', children: [] },
      { id: 'Kerry', children: [inKerry, inCork] },
    ];
  };
  list.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
  const row = [...list.querySelectorAll('.kx-stream-list-item')].find(({ textContent }) => textContent === 'Mallow');
  let clicked: unknown;
  // If the press and the release hit different elements, browsers send the click to their closest
  // common ancestor. The text of the target shows whether the click has reached the row itself or
  // something around it.
  list.addEventListener('click', ({ target }) => {
    clicked = target instanceof Element && target.textContent;
  });
  await userEvent.click(row ?? list, { delay: 200 });
  expect(clicked).toBe('Mallow');
});

it.each(['kx-list-view', 'kx-table', 'kx-tree-view'])(
  'lets a finger drag a row of a %s outside of its fields, and redraws a row that has changed in the meantime',
  async (tag) => {
    const rows = observableArray(towns);
    const element = document.createElement(tag);
    const renderer = (context: { readonly data?: unknown; readonly row?: unknown }) => {
      const { id, people } = Object(tag === 'kx-table' ? context.row : context.data);
      const text = Object.assign(document.createElement('b'), { textContent: `${id} ${people}` });
      text.append(document.createElement('input'));
      return tag === 'kx-table' ? text : { insert: text };
    };
    const Provider = tag === 'kx-tree-view' ? ArrayTreeDataProvider<object> : ArrayDataProvider<object>;
    const data = new Provider(rows, { keyAttributes: 'id' });
    const events: string[] = [];
    const note = ({ type }: Event) => void events.push(type);
    const drag = { dataTypes: 'text/town', dragStart: note, dragEnd: note };
    // The table starts with Cork selected. The drag settings are given both as items, which the
    // lists use, and as rows, which the table uses.
    Object.assign(element, {
      data,
      ...(tag === 'kx-table' && { selectionMode: { row: 'single' }, selected: { row: new KeySetImpl(['Cork']) } }),
      ...{ columns: [{ field: 'id', renderer }], item: { renderer }, dnd: { drag: { items: drag, rows: drag } } },
    });
    page.host.append(element);
    await page.settle();
    const rest = () => new Promise((resolve) => setTimeout(resolve, 350));
    const field = page.find('b input');
    // A finger that rests in a field and then moves must not start a drag. This comes first, while
    // the list of events is still empty.
    const fingerInField = putFingerDown(field);
    await rest();
    fingerInField.move(field, 0.5, 3);
    fingerInField.lift();
    expect(events).toEqual([]);
    const text = page.find('b');
    const finger = putFingerDown(text);
    // Changes the pressed row and its position while the finger is down. Touch events keep going
    // to the element where the touch began, so replacing that element would cut off the gesture.
    // It has to stay in the document with its old text until the finger is lifted.
    rows.value = changes['the row is updated'](rows.value);
    rows.value = changes['rows are added above'](rows.value);
    await rest();
    await page.settle();
    expect([text.isConnected, text.textContent]).toEqual([true, 'Cork 1']);
    finger.move(text, 0.5, 3);
    finger.lift();
    expect(events).toEqual(['dragstart', 'dragend']);
    await expect.poll(() => element.textContent).toContain('Cork 2');
  },
);

it.each(['kx-list-view', 'kx-table', 'kx-tree-view', 'kx-data-grid'])(
  'opens the context menu of a %s for the row under a resting finger, and not at all if that row is removed',
  async (tag) => {
    const rows = observableArray(towns);
    await page.show(`<${tag}><kx-menu slot="contextMenu"><kx-option>Cut</kx-option></kx-menu></${tag}>`);
    const element = page.find(tag);
    const Provider = tag === 'kx-tree-view' ? ArrayTreeDataProvider<object> : ArrayDataProvider<object>;
    const renderer = ({ data }: { data: unknown }) => ({ insert: String(Reflect.get(Object(data), 'id')) });
    const options = { columns: [{ field: 'id' }], ...(tag.endsWith('-view') && { item: { renderer } }) };
    Object.assign(element, { data: new Provider(rows, { keyAttributes: 'id' }), ...options });
    element.style.blockSize = '400px';
    await page.settle();
    const menu = page.find('kx-menu');
    // Rests a finger on a town for 900 ms and returns whether the menu has opened. The state is
    // read before Escape closes the menu, so each press starts with a closed one.
    const press = async (town: string, change?: () => void) => {
      const cells = [...element.querySelectorAll('td, li, .kx-datagrid-cell')];
      const finger = putFingerDown(cells.find(({ textContent }) => textContent === town) ?? element);
      // The row is still fading out when the menu would open.
      if (change) setTimeout(change, 400);
      await new Promise((resolve) => setTimeout(resolve, 900));
      finger.lift();
      await page.settle();
      const isOpen = menu.checkVisibility();
      await userEvent.keyboard('{Escape}');
      await page.settle();
      return isOpen;
    };
    // The elements keep the current row in different properties. Reading all three and turning
    // them into text avoids a case for each element, as missing ones simply become null.
    const getCurrent = () =>
      JSON.stringify(['currentRow', 'currentItem', 'currentCell'].map((name) => Reflect.get(element, name)));
    expect([await press('Dingle'), getCurrent()]).toEqual([true, expect.stringContaining('Dingle')]);
    const removeGalway = () => {
      rows.value = rows.value.filter(({ id }) => id !== 'Galway');
    };
    // The removed row must neither open the menu nor become the current one, so Dingle from the
    // first press is still current. The press is awaited before the current row is read, because
    // array items are evaluated in order.
    expect([await press('Galway', removeGalway), getCurrent()]).toEqual([false, expect.stringContaining('Dingle')]);
  },
);

const dragged = { dataTypes: 'text/towns' };

it.each([
  { tag: 'kx-table', item: 'td', dnd: { drag: { rows: dragged } } },
  { tag: 'kx-list-view', item: 'li', dnd: { drag: { items: dragged } } },
  { tag: 'kx-tree-view', item: 'li', dnd: { drag: { items: dragged } } },
])('drags the pressed row of a $tag, even if it moves before the pointer does', async ({ tag, item, dnd }) => {
  const rows = observableArray<Town & { readonly children?: readonly Town[] }>(towns);
  const element = document.createElement(tag);
  const settings = { keyAttributes: 'id' };
  const data =
    tag === 'kx-tree-view' ? new ArrayTreeDataProvider(rows, settings) : new ArrayDataProvider(rows, settings);
  const { properties } = collections[tag === 'kx-table' ? tag : 'kx-list-view'];
  const selected = new KeySetImpl(['Galway']);
  Object.assign(element, { data, dnd, ...properties, selected: tag === 'kx-table' ? { row: selected } : selected });
  page.host.append(element);
  await page.settle();
  const target = [...element.querySelectorAll(item)].find((each) => each.textContent.includes('Galway')) ?? element;
  const { left, top, height } = target.getBoundingClientRect();
  const place = { clientX: left + 100, clientY: top + height / 2, bubbles: true, cancelable: true };
  // Presses whatever is displayed at this point, as a mouse would, rather than the row element
  // itself.
  const pressed = document.elementFromPoint(place.clientX, place.clientY);
  pressed?.dispatchEvent(new PointerEvent('pointerdown', { ...place, pointerType: 'mouse' }));
  // The added row pushes all others down by one. The third place, where Galway was pressed, now
  // shows Dingle, so a drag that went by the position would take the wrong row.
  rows.value = [{ id: 'Athlone', people: 9 }, ...towns];
  await page.settle();
  // As browsers do, looks for something draggable at the place of the press.
  const source = document.elementFromPoint(place.clientX, place.clientY)?.closest('[draggable="true"]');
  const dataTransfer = new DataTransfer();
  source?.dispatchEvent(new DragEvent('dragstart', { ...place, dataTransfer }));
  // Collects the capitalised words from the transferred text. The property names of a town are in
  // lower case, so only the names of towns remain, and the set ignores repeated ones.
  const names = new Set(dataTransfer.getData('text/towns').match(/[A-Z][a-z]+/g));
  expect([...names]).toEqual(['Galway']);
  source?.dispatchEvent(new DragEvent('dragend', { ...place, dataTransfer }));
});
