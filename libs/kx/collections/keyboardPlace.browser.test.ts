/*
 * Presses keys on lists, trees and tables in a real browser and checks where the focus ends up. A
 * typical test fills an observable array, lets the page settle, moves the focus with the keyboard
 * and then assigns a new array to rows.value, which makes the component redraw while something in
 * it has the focus. The outcome is read from document.activeElement, often through its text. Some
 * tests deliberately act before the page has settled, because the moment between the arrival of
 * new data and the end of the redraw is what they examine.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbutton';
import 'kxs/kxbuttonset';
import { Config } from 'kxs/kxconfig';
import 'kxs/kxdatagrid';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxdatetimepicker';
import 'kxs/kxdialog';
import 'kxs/kxinputtext';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxpopup';
import 'kxs/kxslider';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

afterEach(() => document.getElementById('__kx_messaging_popup_pool')?.remove());

/** Each list with the key that moves to the next row. */
const lists = [
  ['kx-list-view', 'ArrowDown'],
  ['kx-tree-view', 'ArrowDown'],
  ['kx-stream-list', 'ArrowDown'],
  ['kx-waterfall-layout', 'ArrowRight'],
] as const;

interface Row {
  readonly id: number;
  readonly name: string;
  readonly children?: readonly Row[];
}

/** Shows forty rows with a button each, in a scrolling list between two other buttons. */
async function show(tag: (typeof lists)[number][0]) {
  // Ids run from 0 to 39 and match the names, so the row with id 1 is "Row 1" and starts at index
  // 1.
  const rows = observableArray<Row>(Array.from({ length: 40 }, (_, id) => ({ id, name: `Row ${id}` })));
  // These two tags get a tree data provider and li elements as rows, the others a flat provider
  // and div elements.
  const isTree = tag === 'kx-tree-view' || tag === 'kx-stream-list';
  const options = { keyAttributes: 'id' };
  const data = isTree ? new ArrayTreeDataProvider(rows, options) : new ArrayDataProvider(rows, options);
  const element = isTree ? 'li' : 'div';
  await page.bind(
    `<button>Before</button>
    <${tag} data="[[data]]"><template slot="itemTemplate"
      ><${element}><kx-bind-text value="[[$current.data.name]]"></kx-bind-text><button></button></${element}></template></${tag}>
    <button>After</button>
    <kx-popup><button>In the popup</button></kx-popup>
    <kx-dialog><div slot="body"><button>In the dialog</button></div></kx-dialog>
    <kx-menu><kx-option>In the menu</kx-option></kx-menu>`,
    { data },
  );
  // The fixed height makes the list scroll by itself instead of growing with its forty rows.
  Object.assign(page.find(tag).style, { display: 'block', blockSize: '300px', overflow: 'auto' });
  await page.settle();
  return rows;
}

/**
 * The row buttons have no text, so a focused row yields its name, such as "Row 1", while its
 * focused button yields an empty string. This is how the tests tell the two apart.
 */
const focused = () => document.activeElement?.textContent?.trim();

it.each(lists)('in a %s, the Tab key stops only at the row that was focused last', async (tag, nextRowKey) => {
  await show(tag);
  page.find('main > button').focus();
  const stops: unknown[] = [];
  // Starting at "Before", Tab enters at row 0 and the arrow key moves to row 1. From then on row 1
  // is the one stop between the outer buttons, in both directions. A stop at a row's button would
  // show up as an empty string.
  for (const key of ['Tab', nextRowKey, 'Tab', 'Shift+Tab', 'Shift+Tab', 'Tab', 'Tab']) {
    // Shift has to be held down around Tab, so this combination is spelled out, while the other
    // names go into braces as they are.
    await userEvent.keyboard(key === 'Shift+Tab' ? '{Shift>}{Tab}{/Shift}' : `{${key}}`);
    await page.settle();
    stops.push(focused());
  }
  expect(stops).toEqual(['Row 0', 'Row 1', 'After', 'Row 1', 'Before', 'Row 1', 'After']);
});

it.each([...lists.map(([tag]) => tag), 'kx-table', 'kx-data-grid'])(
  'in a %s, the Tab key skips the buttons of rows that have just arrived',
  async (tag) => {
    const rows = observableArray([{ id: 1 }, { id: 2 }]);
    const renderer = () => ({ insert: Object.assign(document.createElement('kx-button'), { textContent: 'Call' }) });
    const data =
      tag === 'kx-tree-view' || tag === 'kx-stream-list'
        ? new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' })
        : new ArrayDataProvider<object>(rows, { keyAttributes: 'id' });
    const template = '<template slot="itemTemplate"><div><kx-button>Call</kx-button></div></template>';
    // Stream lists and waterfalls take their rows from a template in the markup, the remaining
    // tags from the renderer below.
    const hasTemplate = tag === 'kx-stream-list' || tag === 'kx-waterfall-layout';
    await page.show(`<${tag}>${hasTemplate ? template : ''}</${tag}>`);
    // One set of options serves several components: the renderer is offered for columns, items and
    // cells, so the test needs no case for each tag.
    const options = { columns: [{ headerText: 'Town', renderer }], item: { renderer }, cell: { renderer } };
    const list = Object.assign(page.find(tag), hasTemplate ? { data } : { data, ...options });
    const after = document.createElement('button');
    page.host.append(after);
    await page.settle();
    // If nothing is focused, the optional chain gives undefined, which isn't null, so this returns
    // true and the test fails rather than passing by accident.
    const isInButton = () => document.activeElement?.closest('kx-button') !== null;
    // Goes backwards into the list from the button behind it, then forwards from the list itself.
    // Each round adds a row of its own, with id 3 and then id 4.
    for (const key of ['{Shift>}{Tab}{/Shift}', '{Tab}']) {
      if (key === '{Tab}') list.focus();
      else after.focus();
      // Must be read before the row is added, since the poll below waits for the number to exceed
      // it.
      const count = list.querySelectorAll('button').length;
      rows.value = [...rows.value, { id: rows.value.length + 1 }];
      // Waits just until the new row's button exists, not until the page has settled. The key thus
      // arrives while the button is fresh, which is the moment the test is about.
      await expect.poll(() => list.querySelectorAll('button').length).toBeGreaterThan(count);
      await userEvent.keyboard(key);
      expect(isInButton()).toBe(false);
    }
  },
);

it.each(['kx-list-view', 'kx-tree-view'] as const)(
  'the focus in a %s stays in a row of a group when the data is refreshed or replaced',
  async (tag) => {
    // With all groups expanded, the rows are North, North 1, North 2, South, South 1, South 2 and
    // so on. Five presses of the down arrow from North therefore end at South 2.
    const groups = ['North', 'South', 'West'].map((id) => ({ id, children: [{ id: `${id} 1` }, { id: `${id} 2` }] }));
    // Each call makes a new provider over the same groups, so the keys stay equal although the
    // provider is a different object.
    const create = () => new ArrayTreeDataProvider<object>(groups, { keyAttributes: 'id' });
    const data = create();
    const expanded = new ExpandedKeySet(groups.map(({ id }) => id));
    const list = Object.assign(await page.show(`<${tag}></${tag}>`), { data, expanded });
    await page.settle();
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}'.repeat(5));
    // Pairs the key of the current item with whether the focus is on the list's first element with
    // tabindex 0. Checking the key alone would miss a focus that was lost while the key was kept.
    const look = () => [list.currentItem, document.activeElement === list.querySelector('[tabindex="0"]')];
    expect(look()).toEqual(['South 2', true]);
    data.dispatchEvent(new DataProviderRefreshEvent());
    await page.settle();
    expect(look()).toEqual(['South 2', true]);
    list.data = create();
    await page.settle();
    expect(look()).toEqual(['South 2', true]);
  },
);

it.each(['kx-stream-list', 'kx-waterfall-layout'] as const)(
  'focus() moves the focus to the first row of a %s',
  async (tag) => {
    await show(tag);
    page.find('main > button').focus();
    await userEvent.keyboard('x');
    // The check follows without a wait, so focus() has to move the focus to the row synchronously.
    page.find(tag).focus();
    expect(focused()).toBe('Row 0');
  },
);

/**
 * Evaluated when a popup opens, so it gives the element focused at that time. The host stands in
 * if there's no active element or it isn't an HTML element.
 */
const launcher = () => (document.activeElement instanceof HTMLElement ? document.activeElement : page.host);

/**
 * The popup and the menu are told their launcher, but the dialog is opened without one. The tests
 * expect the same return of the focus from all three.
 */
const openers = [
  () => page.find('kx-popup').open(launcher()),
  () => page.find('kx-dialog').open(),
  () => page.find('kx-menu').open(undefined, { launcher: launcher() }),
];

it.each(lists)('in a %s, popups return the focus to the button that opened them', async (tag, nextRowKey) => {
  await show(tag);
  page.find('main > button').focus();
  // F2 moves the focus from the row to the button inside it. The check of localName below confirms
  // this, as the loop would otherwise compare against the row.
  await userEvent.keyboard(`{Tab}{${nextRowKey}}{F2}`);
  const button = document.activeElement;
  expect(button?.localName).toBe('button');
  // The button isn't focused again between rounds, so each opener starts from the focus that the
  // previous one returned.
  for (const open of openers) {
    open();
    await page.settle();
    await userEvent.keyboard('{Escape}');
    await page.settle();
    expect(document.activeElement).toBe(button);
  }
});

it.each(lists)(
  'in a %s, popups return the focus to the row they were opened from, even if it was redrawn',
  async (tag, nextRowKey) => {
    const rows = await show(tag);
    page.find('main > button').focus();
    await userEvent.keyboard(`{Tab}{${nextRowKey}}`);
    await page.settle();
    for (const [index, open] of openers.entries()) {
      open();
      await page.settle();
      // Confirms that the popup has taken the focus. Otherwise the final check could pass without
      // the focus ever having left the row.
      expect(focused()).toContain('In the');
      // Replaces the object of row 1 while the popup is open and keeps the other objects. The id
      // stays the same, so the row can still be recognized by its key.
      rows.value = rows.value.map((row) => (row.id === 1 ? { ...row, name: `Row 1, changed in ${index}` } : row));
      await page.settle();
      await userEvent.keyboard('{Escape}');
      await page.settle();
      // The name contains the round, for example "Row 1, changed in 0" in the first one, so a row
      // that still shows older text doesn't pass.
      expect(focused()).toBe(`Row 1, changed in ${index}`);
    }
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list'] as const)(
  'in a %s, arrow keys move between the rows after a click on a field and then on the text beside it',
  async (tag) => {
    await show(tag);
    const field = document.createElement('input');
    // Puts the field where the button of the second row was. The field's parent is then the
    // element that also holds the row's text.
    page.find(tag).querySelectorAll('button')[1]?.replaceWith(field);
    await userEvent.click(field);
    // Aims two pixels from the parent's top left corner, at the text in front of the field, so the
    // second click misses the field itself.
    await userEvent.click(field.parentElement ?? field, { position: { x: 2, y: 2 } });
    const row = document.activeElement;
    await userEvent.keyboard('{ArrowDown}');
    // The first value proves that the click focused an element around the field, the second that
    // the arrow key went on to that element's next sibling.
    expect([row?.contains(field), document.activeElement]).toEqual([true, row?.nextElementSibling]);
  },
);

it.each(lists)('a %s keeps the focus when the row of the focused control changes, moves or is removed', async (tag) => {
  const rows = await show(tag);
  const list = page.find(tag);
  // Applies the rows and reports whether the focus is still in the list. The list element itself
  // counts too, because contains() accepts the node it's called on.
  const change = async (next: readonly Row[]) => {
    rows.value = next;
    await page.settle();
    return list.contains(document.activeElement);
  };
  const focusButton = () => list.querySelectorAll('button')[3]?.focus();
  focusButton();
  // Moves the first five rows to the end. The focused button belongs to row 3, which goes from
  // index 3 to index 38.
  const isKept = [await change([...rows.value.slice(5), ...rows.value.slice(0, 5)])];
  focusButton();
  isKept.push(await change(rows.value.map((row) => ({ ...row, name: `Changed ${row.id}` }))));
  focusButton();
  // After the rotation the order starts with rows 5, 6, 7 and 8, so index 3 is row 8, whose button
  // was focused just before. Removing it takes the focused element away, and the list must keep
  // the focus elsewhere inside it.
  isKept.push(await change(rows.value.toSpliced(3, 1)));
  expect(isKept).toEqual([true, true, true]);
});

it.each(['kx-tree-view', 'kx-stream-list'] as const)(
  'a %s keeps the focus on the button of a row that moves to another group',
  async (tag) => {
    const rows = await show(tag);
    // The defaults throw if a row is missing, which also lets the compiler treat the three as
    // defined.
    const [first = expect.unreachable(), moved = expect.unreachable(), last = expect.unreachable()] = rows.value;
    const showGroups = async (...groups: readonly (readonly Row[])[]) => {
      // Group ids start at 100 to stay clear of the row ids from 0 to 39, as groups and rows share
      // the key attribute.
      rows.value = groups.map((children, index) => ({ id: 100 + index, name: `Group ${index}`, children }));
      await page.settle();
    };
    await showGroups([first, moved], [last]);
    Object.assign(page.find(tag), { expanded: new ExpandedKeySet([100, 101]) });
    await page.look();
    // Groups have buttons as well: index 0 is the first group's, index 1 that of row 0 and index 2
    // that of row 1, the row that will move.
    const button = [...page.find(tag).querySelectorAll('button')][2] ?? expect.unreachable();
    // Text set by hand marks this very element, since the template draws buttons without text.
    button.textContent = 'Call';
    await userEvent.click(button);
    await showGroups([first], [last, moved]);
    // Requires the same button element to be focused after the move, still next to the name of its
    // row: "Row 1" followed by the marker "Call".
    expect([document.activeElement, button.parentElement?.textContent]).toEqual([button, 'Row 1Call']);
  },
);

it.each(['kx-tree-view', 'kx-stream-list'] as const)(
  'a %s returns the focus to the button of a row that moves to a new group',
  async (tag) => {
    const rows = await show(tag);
    const [first = expect.unreachable(), moved = expect.unreachable()] = rows.value;
    const list = page.find(tag);
    // Key 101 is expanded before its group exists, so the group can show its row as soon as it
    // arrives.
    Object.assign(list, { expanded: new ExpandedKeySet([100, 101]) });
    rows.value = [{ id: 100, name: 'Today', children: [first, moved] }];
    await page.look();
    const button = list.querySelectorAll('button')[2] ?? expect.unreachable();
    button.textContent = 'Call';
    await userEvent.click(button);
    rows.value = [
      { id: 100, name: 'Today', children: [first] },
      { id: 101, name: 'Tomorrow', children: [moved] },
    ];
    await page.settle();
    const { activeElement } = document;
    // The expected text is "Row 1" without the marker "Call". The focus is therefore on a newly
    // drawn button of the moved row, not on the one that was clicked.
    expect([activeElement?.localName, activeElement?.parentElement?.textContent]).toEqual(['button', 'Row 1']);
  },
);

it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-table'].flatMap((tag) => [
    { tag, key: 'Tab', expected: 'people' },
    { tag, key: 'F2', expected: undefined },
  ]),
)(
  'in a $tag, $key moves the focus out of a field, even if the application redraws the row with its new value',
  async ({ tag, key, expected }) => {
    const rows = observableArray(['Cork', 'Kerry'].map((id) => ({ id, name: id, people: '7' })));
    const fieldOf = (row: object, name: string) => {
      const field = document.createElement('kx-input-text');
      Object.assign(field, { labelHint: name, value: Reflect.get(row, name) });
      const store = () => {
        // Compares objects, not ids. A field drawn for a row object that has since been replaced
        // finds no match, so it can't overwrite newer data.
        rows.value = rows.value.map((each) => (each === row ? { ...each, [name]: field.value } : each));
      };
      // Stores a value only if the event says that the change came from inside the field, not for
      // other updates of the value.
      field.addEventListener('valueChanged', (event) => {
        if (event instanceof CustomEvent && event.detail.updatedFrom === 'internal') store();
      });
      return field;
    };
    const renderer = (context: { readonly data?: unknown; readonly row?: unknown }) => {
      const cell = document.createElement('div');
      // Tables may pass the row under a different name than lists, so either is accepted. Object()
      // turns a missing one into an empty object, which keeps the property reads from throwing.
      cell.append(...['name', 'people'].map((name) => fieldOf(Object(context.row ?? context.data), name)));
      return tag === 'kx-table' ? cell : { insert: cell };
    };
    const options = { keyAttributes: 'id' };
    const data =
      tag === 'kx-tree-view' ? new ArrayTreeDataProvider<object>(rows, options) : new ArrayDataProvider(rows, options);
    const list = Object.assign(document.createElement(tag), {
      data,
      columns: [{ headerText: 'Town', renderer }],
      item: { renderer },
    });
    page.host.append(list);
    await page.settle();
    await userEvent.keyboard('{Tab}{ArrowDown}{F2}');
    // The letter changes the name field, and the key that follows has to leave the field and
    // commit the value, which causes the redraw.
    await userEvent.keyboard(`x{${key}}`);
    await expect.poll(() => rows.value.some(({ name }) => name.includes('x'))).toBe(true);
    // The value is already stored here, but the redraw it causes can come later. The extra 50 ms
    // let it happen before the focus is checked.
    await new Promise((resolve) => setTimeout(resolve, 50));
    await page.settle();
    const { activeElement } = document;
    // After Tab the focus must be in the field labeled "people". After F2 it must be in no such
    // field, hence undefined, yet still within the list.
    expect([list.contains(activeElement), activeElement?.closest('kx-input-text')?.labelHint]).toEqual([
      true,
      expected,
    ]);
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-table'])(
  'in a %s, Space keeps pressing the same button, even if each press changes and moves its row',
  async (tag) => {
    const rows = observableArray(['Cork', 'Kerry', 'Mallow'].map((id) => ({ id, calls: 0 })));
    const call = (id: unknown) => {
      // Copies the called row with a count one higher, and the next statement puts it first.
      // Calling Mallow turns Cork, Kerry, Mallow into Mallow, Cork, Kerry.
      const called = rows.value.filter((row) => row.id === id).map((row) => ({ ...row, calls: row.calls + 1 }));
      rows.value = [...called, ...rows.value.filter((row) => row.id !== id)];
    };
    const renderer = (context: { readonly data?: unknown; readonly row?: unknown }) => {
      const cell = document.createElement('div');
      const button = document.createElement('button');
      const { id, calls } = Object(context.row ?? context.data);
      button.textContent = `Call ${id}, ${calls}`;
      button.addEventListener('click', () => call(id));
      cell.append(button);
      return tag === 'kx-table' ? cell : { insert: cell };
    };
    const options = { keyAttributes: 'id' };
    const data =
      tag === 'kx-tree-view' ? new ArrayTreeDataProvider<object>(rows, options) : new ArrayDataProvider(rows, options);
    page.host.append(
      Object.assign(document.createElement(tag), {
        data,
        columns: [{ headerText: 'Town', renderer }],
        item: { renderer },
      }),
    );
    await page.settle();
    await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown}{F2}');
    // Holds the label, not the element, because the element may be replaced on each press. Reading
    // it here also avoids assuming which row the arrow keys reached, as a table can start at its
    // header.
    const button = focused();
    for (let count = 1; count <= 3; count++) {
      await userEvent.keyboard(' ');
      await page.settle();
      // Replaces the first 0 in the label, which is the count since the names have no digits:
      // "Call Kerry, 0" becomes "Call Kerry, 1" after one press. A press that reached another
      // row's button would give another name.
      await expect.poll(focused).toBe(button?.replace('0', `${count}`));
    }
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-table', 'kx-data-grid'])(
  'in a %s, keys reach the controls of a row right after the row has changed and moved',
  async (tag) => {
    const rows = observableArray(['Cork', 'Kerry', 'Mallow'].map((id) => ({ id, calls: 0 })));
    const renderer = () => {
      const buttons = document.createElement('div');
      buttons.dataset.kxBindingProvider = 'none';
      const menu = '<kx-menu slot="menu"><kx-option>Call</kx-option></kx-menu>';
      buttons.innerHTML = `<kx-menu-button>Notes${menu}</kx-menu-button><kx-menu-button>Actions${menu}</kx-menu-button>`;
      return tag === 'kx-table' ? buttons : { insert: buttons };
    };
    const options = { keyAttributes: 'id' };
    const data =
      tag === 'kx-tree-view' ? new ArrayTreeDataProvider<object>(rows, options) : new ArrayDataProvider(rows, options);
    page.host.append(
      Object.assign(document.createElement(tag), {
        data,
        columns: [{ headerText: 'Town', renderer }],
        item: { renderer },
        cell: { renderer },
      }),
    );
    await page.settle();
    // The table starts at its header.
    await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown}{ArrowDown}');
    // Each round continues from the focus of the last: F2 enters the row at its first button, Tab
    // goes to the second and Enter opens that button's menu. Mallow moves to the front, the end
    // and the front again.
    for (const [key, expected, isFirst] of [
      ['F2', 'Notes', true],
      ['Tab', 'Actions', false],
      ['Enter', 'Call', true],
    ] as const) {
      const find = () => [...page.host.querySelectorAll('kx-menu-button')];
      const before = find();
      // The new row gets the focus before its buttons are drawn.
      const isRedrawn = new Promise<void>((resolve) => {
        // Ignores changes until at least one old button has left the document and there are as
        // many buttons as before. With three rows of two buttons, that means six. Checking the
        // number alone would succeed before anything was redrawn.
        const observer = new MutationObserver(() => {
          if (before.every((button) => button.isConnected) || find().length < before.length) return;
          observer.disconnect();
          resolve();
        });
        // Observing has to begin before the rows are assigned below, since an observer doesn't
        // report earlier changes.
        observer.observe(page.host, { childList: true, subtree: true });
      });
      const others = rows.value.filter(({ id }) => id !== 'Mallow');
      // The count goes from 0 to 1, back to 0 and to 1 again, so the row differs from its previous
      // state in every round.
      const changed = { id: 'Mallow', calls: Number(isFirst) };
      rows.value = isFirst ? [changed, ...others] : [...others, changed];
      await isRedrawn;
      // Dispatched directly so that the key arrives right after the redraw. The browser performs
      // no default action for such an event, so even Tab moves the focus only if the component
      // handles it.
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      await expect.poll(focused).toBe(expected);
    }
  },
);

it.each(['kx-list-view', 'kx-tree-view'])('in a %s, the application can focus a field in a row', async (tag) => {
  const rows: readonly object[] = [{ id: 1 }, { id: 2 }];
  const renderer = () => ({ insert: document.createElement('input') });
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  const list = Object.assign(document.createElement(tag), { data, item: { renderer } });
  const button = document.createElement('button');
  button.textContent = 'Add line';
  // Index 1 is the second input, the one in the row with id 2.
  button.addEventListener('click', () => page.find('input', 1).focus());
  page.host.append(button, list);
  await page.settle();
  button.focus();
  await userEvent.keyboard('{Enter}');
  await page.settle();
  await userEvent.keyboard('Cork');
  expect([...page.host.querySelectorAll('input')].map(({ value }) => value)).toEqual(['', 'Cork']);
  // The list must also have made the field's row its current item, although the focus came from
  // the application and not from a key or click in the list.
  expect(Reflect.get(list, 'currentItem')).toBe(2);
});

it.each(lists)('in a %s on a phone, the picker of a pressed field keeps the focus', async (tag) => {
  // Set before the elements are created, so that they find the phone mode from the start.
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  await page.bind(
    `<${tag} data="[[data]]"><template slot="itemTemplate"
      ><div><kx-input-text></kx-input-text><kx-input-time></kx-input-time></div></template></${tag}>`,
    { data: new ArrayTreeDataProvider<object>([{ id: 1 }], { keyAttributes: 'id' }) },
  );
  await page.settle();
  await userEvent.click(page.find('kx-input-time input'));
  await page.settle();
  expect(document.activeElement?.closest('.kx-picker-popup')).not.toBeNull();
});

it.each(['kx-list-view', 'kx-tree-view', 'kx-table'])(
  'in a %s, arrow keys keep moving a slider, even if its row changes and moves',
  async (tag) => {
    const rows = observableArray(['Cork', 'Kerry', 'Mallow'].map((id) => ({ id, calls: 0 })));
    const renderer = () => {
      const insert = document.createElement('div');
      insert.dataset.kxBindingProvider = 'none';
      insert.innerHTML = '<kx-slider label-hint="Probability" value="50"></kx-slider>';
      return tag === 'kx-table' ? insert : { insert };
    };
    const options = { keyAttributes: 'id' };
    const data =
      tag === 'kx-tree-view' ? new ArrayTreeDataProvider<object>(rows, options) : new ArrayDataProvider(rows, options);
    const columns = [{ headerText: 'Probability', renderer }];
    page.host.append(Object.assign(document.createElement(tag), { data, columns, item: { renderer } }));
    await page.settle();
    // Keeps a reference to Kerry's slider from before the redraws. The final check reads this same
    // element, so it must have received every key.
    const slider = page.find('kx-slider', 1);
    page.find('.kx-slider-thumb', 1).focus();
    for (let calls = 1; calls <= 3; calls++) {
      // Reversing three rows swaps the outer two and leaves Kerry in the middle, while the new
      // count changes all of them. The key follows at once, without waiting for the page to
      // settle.
      rows.value = rows.value.map(({ id }) => ({ id, calls })).toReversed();
      await userEvent.keyboard('{ArrowRight}');
    }
    // Three presses, one step each, take the value from 50 to 53. A lost key would leave it lower.
    expect(slider.value).toBe(53);
  },
);

it.each(['kx-list-view', 'kx-table'])(
  'in a %s, the focus returns to the field when the user picks a day',
  async (tag) => {
    const renderer = () => {
      const insert = document.createElement('div');
      insert.dataset.kxBindingProvider = 'none';
      insert.innerHTML = '<kx-input-date date-picker.show-on="image" value="2027-03-10"></kx-input-date>';
      return tag === 'kx-table' ? insert : { insert };
    };
    const data = new ArrayDataProvider<object>([{ id: 1 }], { keyAttributes: 'id' });
    const columns = [{ headerText: 'Due', renderer }];
    page.host.append(Object.assign(document.createElement(tag), { data, columns, item: { renderer } }));
    await page.settle();
    await userEvent.click(page.find('.kx-inputdatetime-calendar-icon'));
    // Day 17 lies in the month of the preset value, so just the day part changes.
    await userEvent.click(page.find('td[data-date="17"] > a'));
    await page.settle();
    expect([page.find('kx-input-date').value, document.activeElement]).toEqual([
      '2027-03-17',
      page.find('kx-input-date input'),
    ]);
  },
);

it.each(['kx-list-view', 'kx-table'])(
  'in a %s, arrow keys choose options of a row that is being redrawn',
  async (tag) => {
    const rows = observableArray([{ id: 1, calls: 0 }]);
    const renderer = () => {
      const insert = document.createElement('div');
      insert.dataset.kxBindingProvider = 'none';
      const options = ['S', 'M', 'L'].map((size) => `<kx-option value="${size}">${size}</kx-option>`).join('');
      insert.innerHTML = `<kx-buttonset-one aria-label="Size" value="S">${options}</kx-buttonset-one>`;
      return tag === 'kx-table' ? insert : { insert };
    };
    const data = new ArrayDataProvider<object>(rows, { keyAttributes: 'id' });
    const columns = [{ headerText: 'Size', renderer }];
    page.host.append(Object.assign(document.createElement(tag), { data, columns, item: { renderer } }));
    await page.settle();
    const set = page.find('kx-buttonset-one');
    set.querySelector('input')?.focus();
    rows.value = [{ id: 1, calls: 1 }];
    // Waits until the old set has left the document and a new one is there. The key presses then
    // hit the new set as early as possible.
    await new Promise<void>((resolve) => {
      const observer = new MutationObserver(() => {
        if (set.isConnected || !page.host.querySelector('kx-buttonset-one')) return;
        observer.disconnect();
        resolve();
      });
      observer.observe(page.host, { childList: true, subtree: true });
    });
    const press = () => new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true, cancelable: true });
    // Two presses in immediate succession go from S to M to L. The active element is looked up for
    // each, in case the first press moves the focus to another option.
    for (const event of [press(), press()]) document.activeElement?.dispatchEvent(event);
    // Looks the set up again, because the one found earlier is no longer in the document.
    await expect.poll(() => page.find('kx-buttonset-one').value).toBe('L');
    expect(page.find('kx-buttonset-one').contains(document.activeElement)).toBe(true);
  },
);
