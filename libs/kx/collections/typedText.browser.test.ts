/*
 * Checks in a real browser what happens to input in list rows when the data changes and rows are
 * drawn again. Each test shows a small list, enters something as a user would, changes the data
 * and compares the fields with what is expected. Unsaved input has to survive as long as it still
 * belongs to the same record and no newer value replaces it. `enterNote` and `showField` do the
 * setup, and `changes` holds the cases that run for several kinds of lists.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbutton';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxinputtext';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const controls = [
  { field: 'input', button: 'button' },
  // Draws its content later, and so gets the focus back later.
  { field: 'kx-input-text', button: 'kx-button' },
];

it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-table'].flatMap((tag) =>
    controls.map((each) => ({ tag, ...each })),
  ),
)('a $tag keeps the text in a $field while the focus is on the $button of its row', async ({ tag, field, button }) => {
  const isTable = tag === 'kx-table';
  // The row of the tree is a group.
  const deals = observable([{ id: 1, amount: 10, note: 'old', children: [{ id: 2 }] }]);
  const options = { keyAttributes: 'id' };
  const provider =
    tag === 'kx-tree-view'
      ? new ArrayTreeDataProvider<object>(deals, options)
      : new ArrayDataProvider<object>(deals, options);
  const data = isTable ? 'item.row' : 'item.data';
  await page.show(`
    <${tag}><template slot="${isTable ? 'cell' : 'itemTemplate'}" data-kx-as="item"><p>
      <${field} :title="[[${data}.amount]]" :value="[[${data}.note]]"></${field}><${button}>Save</${button}>
    </p></template></${tag}><button id="outside">Close</button>`);
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px' });
  Object.assign(list, { data: provider, columns: [{ field: 'note', template: 'cell' }] });
  await page.settle();
  const change = async (values: object) => {
    deals.value = deals.value.map((deal) => ({ ...deal, ...values }));
    await page.settle();
  };
  // The title shows which amount was drawn, the input what has become of the text, and the focused
  // element's label where the focus is. Together they prove that the row was updated without
  // losing either.
  const getRow = () => {
    const { title } = page.find(`${tag} ${field}`);
    return [title, list.querySelector('input')?.value, document.activeElement?.textContent?.trim()];
  };
  const type = async (text: string, amount: number) => {
    await userEvent.fill(page.find(`${tag} input`), text);
    await userEvent.click(page.find(`${tag} input`));
    // The amount changes while the focus is in the field, and Tab then moves it to the button in
    // the same row.
    await change({ amount });
    await userEvent.keyboard('{Tab}');
    // The row can only be drawn again when the user has left the field.
    await expect.poll(getRow).toEqual([`${amount}`, text, 'Save']);
  };
  const reported = vi.fn();
  await type('typed', 15);
  list.addEventListener('valueChanged', reported);
  // Changes the row twice, because text that has been restored once must also survive the next
  // change.
  for (const amount of [20, 30]) {
    await change({ amount });
    expect(getRow()).toEqual([`${amount}`, 'typed', 'Save']);
  }
  // Restoring text isn't input by the user, so pages must not be told about a new value.
  expect(reported).not.toHaveBeenCalled();
  // The server has the text, or another one.
  await change({ note: 'saved' });
  // The record's own note has changed, so it replaces the typed text.
  expect(getRow()).toEqual(['30', 'saved', 'Save']);
  // The rows of stream lists are never drawn again as a whole.
  if (tag === 'kx-stream-list') return;
  await type('not saved', 40);
  // With the focus outside the list, the text has to be kept as well, and drawing the row must not
  // pull the focus back into it.
  page.find('#outside').focus();
  await change({ amount: 50 });
  expect(getRow()).toEqual(['50', 'not saved', 'Close']);
});

interface Deal {
  readonly id: number;
  readonly amount: number;
  readonly note: string;
  readonly isWon: boolean;
}

/** Shows two deals, types a note into the second one and ticks it, and then leaves the row. */
async function enterNote(tag: string, field: string) {
  const deals = observable<readonly Deal[]>([1, 2].map((id) => ({ id, amount: 10, note: '', isWon: false })));
  // Without an argument, the provider follows the observable, so later updates reach the list. An
  // array gives a provider with a fixed set of rows.
  const provide = (rows: typeof deals | readonly Deal[] = deals) =>
    tag === 'kx-tree-view'
      ? new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' })
      : new ArrayDataProvider<object>(rows, { keyAttributes: 'id' });
  const deal = tag === 'kx-table' ? 'item.row' : 'item.data';
  await page.show(`
    <${tag}><template slot="${tag === 'kx-table' ? 'cell' : 'itemTemplate'}" data-kx-as="item"><p>
      <${field} class="note" :title="[[${deal}.amount]]" :value="[[${deal}.note]]"></${field}>
      <label><input type="checkbox" :checked="[[${deal}.isWon]]"> Won</label>
    </p></template></${tag}><button id="outside">Close</button>`);
  const list = page.find(tag);
  const data = provide();
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px' });
  Object.assign(list, { data, columns: [{ id: 'note', template: 'cell' }] });
  await page.settle();
  // Input goes into the last row only. The first row stays untouched and shows whether input ends
  // up in the wrong row.
  const last = (selector: string) => [...list.querySelectorAll<HTMLInputElement>(selector)].at(-1);
  await userEvent.type(last('input:not([type])') ?? list, 'typed');
  await userEvent.click(last('label') ?? list);
  page.find('#outside').focus();
  // Returns the drawn amount, the note and the tick of each row in the order of display. The title
  // is on the field's own element, while the text is read from the native input, which comes
  // before the checkbox.
  const getRows = () =>
    [...list.querySelectorAll('p')].map((row) => {
      const [note, box] = row.querySelectorAll('input');
      return [row.querySelector<HTMLElement>('.note')?.title, note?.value, box?.checked];
    });
  const update = async (change: (rows: readonly Deal[]) => readonly Deal[]) => {
    deals.value = change(deals.value);
    await page.settle();
  };
  return { list, deals, data, provide, last, getRows, update };
}

type Entered = Awaited<ReturnType<typeof enterNote>>;

/**
 * Creates new record objects with the same keys, notes and ticks.
 */
const withAmount = (amount: number) => (rows: readonly Deal[]) => rows.map((row) => ({ ...row, amount }));

/**
 * The expected rows are in the order of display, each with amount, note and tick. After
 * `enterNote`, the second row has the text "typed" and a tick, although neither is in the data.
 */
const changes: readonly {
  readonly when: string;
  readonly change: (entered: Entered) => Promise<void> | void;
  readonly expected: readonly (readonly unknown[])[];
}[] = [
  {
    when: 'all rows are fetched again',
    change: ({ data }) => void data.dispatchEvent(new DataProviderRefreshEvent()),
    expected: [
      ['10', '', false],
      ['10', 'typed', true],
    ],
  },
  {
    when: 'its row is filtered out for some time',
    change: async ({ list, deals, provide }) => {
      // The row is absent from another provider here, but isn't removed from `deals`. The same
      // record comes back later, so the input is kept. Compare the case below in which the row
      // leaves `deals` itself.
      Object.assign(list, { data: provide(deals.value.slice(0, 1)) });
      await page.settle();
      Object.assign(list, { data: provide() });
    },
    expected: [
      ['10', '', false],
      ['10', 'typed', true],
    ],
  },
  {
    when: 'the selection mode changes and its column is hidden for some time',
    change: async ({ list }) => {
      const columns = Reflect.get(list, 'columns');
      const selectionMode = list.localName === 'kx-table' ? { row: 'multiple' } : 'multiple';
      Object.assign(list, { selectionMode, columns: [{ id: 'amount', field: 'amount' }] });
      await page.settle();
      Object.assign(list, { columns });
    },
    expected: [
      ['10', '', false],
      ['10', 'typed', true],
    ],
  },
  {
    when: 'its row changes and moves',
    // The input follows the key: record 2 moves to the first place and takes its text and tick
    // along.
    change: ({ update }) => update((rows) => withAmount(20)(rows).toReversed()),
    expected: [
      ['20', 'typed', true],
      ['20', '', false],
    ],
  },
  {
    when: 'another record gets the same key',
    // The keys match, but a new provider supplies other records with a different amount. The input
    // belonged to the old record and is dropped.
    change: ({ list, deals, provide }) => void Object.assign(list, { data: provide(withAmount(20)(deals.value)) }),
    expected: [
      ['20', '', false],
      ['20', '', false],
    ],
  },
  {
    when: 'another user changes the note, but not the tick',
    // Each field is decided on its own. The note has a newer value in the data, which wins, while
    // `isWon` is unchanged, so the tick stays.
    change: ({ update }) => update((rows) => rows.map((row) => ({ ...row, note: 'newer' }))),
    expected: [
      ['10', 'newer', false],
      ['10', 'newer', true],
    ],
  },
  {
    when: 'the page clears the field after saving',
    change: async ({ last, update }) => {
      // The page empties the field but leaves the data alone. The old text must not come back with
      // the next change, whereas the tick is still unsaved and stays.
      Object.assign(last('.note') ?? {}, { value: '' });
      await update(withAmount(20));
    },
    expected: [
      ['20', '', false],
      ['20', '', true],
    ],
  },
  {
    when: 'the page clears the field after saving, and its row has changed in the meantime',
    change: async ({ last, update }) => {
      // The field is looked up before the updates, which may put another element in its place.
      // Clearing the one found earlier must still count.
      const field = last('.note');
      await update(withAmount(20));
      await update(withAmount(30));
      Object.assign(field ?? {}, { value: '' });
    },
    expected: [
      ['30', '', false],
      ['30', '', true],
    ],
  },
  {
    when: 'its row leaves the list, for example because the user has ticked it, and returns',
    change: async ({ deals, update }) => {
      const all = deals.value;
      // Removing the row from `deals` ends its input, even though the very same records return
      // afterwards.
      await update((rows) => rows.slice(0, 1));
      await update(() => all);
    },
    expected: [
      ['10', '', false],
      ['10', '', false],
    ],
  },
  {
    when: 'its row is removed and a new one gets the same key',
    change: async ({ update }) => {
      await update((rows) => rows.slice(0, 1));
      // The new record has the key 2 again, but must start with its own empty note and no tick.
      await update((rows) => [...rows, { id: 2, amount: 30, note: '', isWon: false }]);
    },
    expected: [
      ['10', '', false],
      ['30', '', false],
    ],
  },
];

// Five kinds of lists, two kinds of fields and ten changes make 100 tests.
it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-table', 'kx-stream-list', 'kx-waterfall-layout'].flatMap((tag) =>
    controls.flatMap(({ field }) => changes.map((each) => ({ tag, field, ...each }))),
  ),
)('a $tag with an $field keeps only the unsaved input that is still valid when $when', async (each) => {
  const entered = await enterNote(each.tag, each.field);
  await each.change(entered);
  // Some changes return right after setting the data, so the list needs time to draw before it is
  // compared.
  await page.settle();
  expect(entered.getRows()).toEqual(each.expected);
});

/** Shows a list with one row. Returns its data, and a function that finds the field in the row. */
async function showField(markup: string) {
  const deals = observable([{ id: 1, amount: 10 }]);
  // Puts the amount into the title of the wrapper. `find(20)` therefore finds the field only after
  // the row has been drawn with the amount 20, which proves that the check doesn't look at the old
  // row.
  const renderer = ({ data }: { readonly data: unknown }) => {
    const insert = document.createElement('div');
    insert.innerHTML = markup;
    insert.title = String(Reflect.get(Object(data), 'amount'));
    return { insert };
  };
  const data = new ArrayDataProvider<object>(deals, { keyAttributes: 'id' });
  Object.assign(await page.show('<kx-list-view></kx-list-view>'), { data, item: { renderer } });
  await page.settle();
  return { deals, find: (amount: number) => page.find(`[title="${amount}"] > *`) };
}

const photo = new File(['x'], 'photo.jpg');
const namesOf = (field: Element) => Array.from(Reflect.get(field, 'files'), ({ name }: File) => name);

// These kinds of input can't be compared through a plain text value, so each case brings its own
// functions to enter and to read it.
it.each([
  {
    input: 'a chosen file',
    markup: '<input type="file">',
    enter: (field: HTMLElement) => userEvent.upload(field, photo),
    read: namesOf,
    expected: ['photo.jpg'],
  },
  {
    input: 'several chosen options',
    markup: '<select multiple><option>Price</option><option>Delivery</option><option>Quality</option></select>',
    enter: async (field: HTMLElement) => {
      field.focus();
      await userEvent.selectOptions(field, ['Price', 'Quality']);
    },
    read: (field: Element) => Array.from(Reflect.get(field, 'selectedOptions'), ({ text }: HTMLOptionElement) => text),
    expected: ['Price', 'Quality'],
  },
  {
    input: 'formatted text',
    markup: '<div contenteditable="true"><b>Call</b></div>',
    // The caret moves behind "Call" and stays inside the bold element, so the result also shows
    // that the markup is kept.
    enter: async (field: HTMLElement) => {
      await userEvent.click(field);
      await userEvent.keyboard('{End} back');
    },
    read: (field: Element) => field.innerHTML,
    expected: '<b>Call back</b>',
  },
])('a list keeps $input when its row changes', async ({ markup, enter, read, expected }) => {
  const { deals, find } = await showField(markup);
  await enter(find(10));
  // Leaves the field first, because a row isn't drawn again while the user is in it.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  for (const amount of [20, 30]) {
    deals.value = [{ id: 1, amount }];
    await page.settle();
    expect(read(find(amount))).toEqual(expected);
  }
});

it('a list keeps the file that the user is choosing while the row changes', async () => {
  const { deals, find } = await showField('<input type="file">');
  const field = find(10);
  // Opens no dialog.
  field.dispatchEvent(new Event('click', { bubbles: true }));
  deals.value = [{ id: 1, amount: 20 }];
  await page.settle();
  // The file goes to the element that was there before the row changed, as it would from a dialog
  // that is still open. It has to show up in the row with the new amount.
  await userEvent.upload(field, photo);
  await expect.poll(() => namesOf(find(20))).toEqual(['photo.jpg']);
});
