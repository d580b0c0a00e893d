/*
 * Drives the real field in a browser page and checks what a user would see: rows in the list,
 * focus, events and the field's value. Most tests follow one path: put the element on the page
 * with `show`, open it, wait until rows have arrived, act with mouse or keyboard, then compare
 * `value`. Rows load asynchronously, so an action that needs them has to come after a
 * `vi.waitFor`. Tests about changing data keep an `observableArray` and edit it while the list is
 * open. Tests about slow or failing servers replace `fetchFirst` or `fetchByKeys` of their own
 * provider.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { observableArray } from 'kxs/kxobservable';
import { PopupService } from 'kxs/kxpopupcore';
import 'kxs/kxtable';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterPaint } from 'vdom-components/utils';
import { expect, it, vi } from 'vitest';
import { page as browserPage, userEvent } from 'vitest/browser';
import 'kx-c/select-multiple';

type Field = HTMLElementTagNameMap['kx-c-select-multiple'];

const page = useTestPage();
/**
 * 60 rows fill more than two blocks of 25, so tests can reach rows that aren't loaded at first.
 * "Abba" at index 40 is the one label that contains "ab", which makes it the single match of that
 * search and keeps it out of the first block.
 */
const labels = Array.from({ length: 60 }, (_each, index) => (index === 40 ? 'Abba' : `Row ${index}`));
/**
 * The label is also the key, so a test can compare the field's value directly with the texts of
 * rows. Filtering by text needs `textFilterAttributes`; tests that build a provider without it
 * don't search.
 */
const provide = (rows: readonly string[] = labels) =>
  new ArrayDataProvider(
    rows.map((label) => ({ label, value: label })),
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );

/**
 * `properties` come last, so a test can replace the default data.
 */
const show = (properties: Partial<Field> = {}) =>
  page.show('<kx-c-select-multiple item-text="label" label-hint="Sectors"></kx-c-select-multiple>', {
    data: provide(),
    ...properties,
  });
/**
 * Searches the whole document, because the list isn't inside `page.host`. The result is a
 * snapshot: call it again after each change.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('[role=option]')];
const textsOf = (elements: readonly Element[]) => elements.map(({ textContent }) => textContent);

it('fetches no rows before it is opened, and then only in blocks', async () => {
  const data = provide();
  const fetchFirst = vi.spyOn(data, 'fetchFirst');
  await show({ data });
  expect(fetchFirst).not.toHaveBeenCalled();
  await userEvent.click(page.find('[role=combobox]'));
  await vi.waitFor(() => expect(textsOf(rows())[0]).toBe('Row 0'));
  // Compares the complete list of calls, so a second fetch on opening would fail here too.
  expect(fetchFirst.mock.calls).toEqual([[expect.objectContaining({ size: 25, filterCriterion: undefined })]]);
  await userEvent.keyboard('ab');
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['Abba']));
  // The mark has the capital letter of the row's own text, although "ab" was typed.
  expect(rows()[0]?.querySelector('mark')?.textContent).toBe('Ab');
  expect(fetchFirst.mock.lastCall).toEqual([
    expect.objectContaining({ size: 25, filterCriterion: expect.objectContaining({ text: 'ab' }) }),
  ]);
});

/**
 * Finds the field only while it can be edited. A readonly or disabled field is looked up by the
 * role `textbox` instead.
 */
const input = () => page.find('[role=combobox]');
const isOpen = () => input().getAttribute('aria-expanded') === 'true';
/**
 * The name must match exactly, otherwise "Row 1" would also find "Row 10" and "Organic" would find
 * "Organic plus". Waits for the page to settle, so that callers can check the value right away.
 */
const press = async (name: string) => {
  await browserPage.getByRole('option', { name, exact: true }).click();
  await page.settle();
};

it('adds the chosen row at the end, and reports each change once', async () => {
  const field = await show({ value: new Set(['Row 3']) });
  const received: unknown[] = [];
  // Copies the keys of each event into an array, which keeps their order comparable. The `&&` lets
  // null through, the value that stands for an empty selection.
  field.addEventListener('valueChanged', (event) => {
    if (event instanceof CustomEvent) received.push(event.detail.value && [...event.detail.value]);
  });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await press('Row 1');
  await press('Row 3');
  await press('Row 1');
  // Starting with Row 3, the presses add Row 1, remove Row 3 and remove Row 1. Three entries for
  // three presses show that none was reported twice, and the last one is null instead of an empty
  // set.
  expect(received).toEqual([['Row 3', 'Row 1'], ['Row 1'], null]);
  expect([field.value, field.valueItems, isOpen()]).toEqual([null, null, true]);
});

it('shows no row as selected after the application has removed the value', async () => {
  const field = await show();
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await press('Row 1');
  field.value = null;
  await page.settle();
  expect(document.querySelectorAll('[role=option][aria-selected=true]')).toHaveLength(0);
});

it('switches between the selected rows and all rows, even after all were deselected', async () => {
  await show({ value: new Set(['Row 7', 'Row 30']) });
  // The switch is the counter of selected rows. It's looked up at each click, as it exists only
  // while there is something to switch.
  const clickCounter = () => userEvent.click(page.find('[role=switch]'));
  await clickCounter();
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['Row 7', 'Row 30']));
  await press('Row 7');
  await press('Row 30');
  // Deselected rows stay in this view while the counter falls to 0. If the switch vanished
  // together with the last selected row, the user couldn't get back to all rows.
  expect([textsOf(rows()), page.find('[role=switch]').textContent]).toEqual([['Row 7', 'Row 30'], '0']);
  await clickCounter();
  await vi.waitFor(() => expect(textsOf(rows())).toContain('Row 1'));
  // Back in the list of all rows with nothing selected, there is nothing left to count.
  expect(page.host.querySelector('[role=switch]')).toBeNull();
});

it.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['Tab', () => userEvent.keyboard('{Tab}')],
  ['a tap elsewhere', () => userEvent.click(page.find('h2'))],
  ['the back button of a phone', async () => PopupService.getInstance().goBack()],
  ['Escape in the list', () => userEvent.keyboard('{ArrowDown}{Escape}')],
  ['Tab in the list', () => userEvent.keyboard('{ArrowDown}{Tab}')],
])('%s closes the list', async (_name, action) => {
  await show();
  // Gives the "tap elsewhere" case a target outside the field. The actions look it up only when
  // they run, so it may be added after the table of cases was built.
  page.host.prepend(document.createElement('h2'));
  page.find('h2').textContent = 'Elsewhere';
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  // A second click on the open field must not work as a toggle.
  await userEvent.click(input());
  expect(isOpen()).toBe(true);
  await action();
  await vi.waitFor(() => expect(isOpen()).toBe(false));
  // False means that there was nothing left to go back from. A list that only looked closed but
  // was still registered as a popup would swallow the user's next press of the back button.
  expect(PopupService.getInstance().goBack()).toBe(false);
});

it('can be used with the keyboard alone, starting at the first visible row', async () => {
  const field = await show();
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}');
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  const list = page.find('[role=listbox]');
  // Rows are 48 pixels high, so this puts Row 20 at the top of the list.
  list.scrollTop = 48 * 20;
  await vi.waitFor(() => expect(textsOf(rows())).toContain('Row 22'));
  // The first arrow enters the list at Row 20, the second moves to Row 21, and the space selects
  // it. The next line goes back up to Row 20 and selects that with Enter, hence the order Row 21,
  // Row 20.
  await userEvent.keyboard('{ArrowDown}{ArrowDown} ');
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual(['Row 21', 'Row 20']));
  // The focus is still in the list here, yet typed letters have to reach the search text.
  await userEvent.keyboard('ab');
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['Abba']));
});

it('chooses the only match on Enter, even if it arrives later, and the next letters begin a new search', async () => {
  const data = provide(['Halal', 'Organic', 'Organic plus', 'Vegan']);
  // Keeps the original method, because `data.fetchFirst` is replaced below. It has to be called
  // with `data` as `this`.
  const { fetchFirst } = data;
  let answer: (() => void) | undefined;
  const field = await show({ data });
  const chosen = () => [...(field.value ?? [])];
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows()).toHaveLength(4));
  await userEvent.keyboard('hal');
  await vi.waitFor(() => expect(rows()).toHaveLength(1));
  // "organic" must replace "hal". Appended to it, the text would be "halorganic" and match no row
  // instead of two.
  await userEvent.keyboard('{Enter}organic');
  await vi.waitFor(() => expect(rows()).toHaveLength(2));
  expect(chosen()).toEqual(['Halal']);
  // Also chooses the row whose whole text was typed. Another Enter doesn't remove it.
  await userEvent.keyboard('{Enter}{Enter}');
  await vi.waitFor(() => expect(chosen()).toEqual(['Halal', 'Organic']));
  // From here on, each block waits until the test calls `answer`, which imitates a slow server.
  // Every call of `next` stores a new resolver there.
  data.fetchFirst = (parameters) => {
    const rows = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
    const next = async () => {
      await new Promise<void>((resolve) => (answer = resolve));
      return rows.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  await userEvent.keyboard('veg{Enter}');
  await vi.waitFor(() => expect(answer).toBeDefined());
  // Enter was pressed before the match arrived, so nothing may be chosen yet.
  expect(chosen()).toHaveLength(2);
  answer?.();
  await vi.waitFor(() => expect(chosen()).toEqual(['Halal', 'Organic', 'Vegan']));
  expect(document.activeElement).toBe(input());
  // A different resolver in `answer` is the sign that the search for "plus" has asked for its
  // rows. Without this comparison, the test could release the previous request, which is already
  // done.
  const previousAnswer = answer;
  // Tab leaves the field while Enter is still waiting for its match, and the row must be added all
  // the same.
  await userEvent.keyboard('plus{Enter}{Tab}');
  await vi.waitFor(() => expect(answer).not.toBe(previousAnswer));
  answer?.();
  await vi.waitFor(() => expect(chosen()).toContain('Organic plus'));
});

it('chooses the only match on Tab, unless the user has already chosen and deselected it', async () => {
  const field = await show({ data: provide(['Halal', 'Organic', 'Organic plus']) });
  // Clicks first, because the Tab of the previous step has closed the list. Waiting for the
  // expected count makes sure that Tab meets the new matches and not the earlier rows.
  const search = async (text: string, count: number) => {
    await userEvent.click(input());
    await userEvent.keyboard(text);
    await vi.waitFor(() => expect(rows()).toHaveLength(count));
  };
  await search('organ', 2);
  await userEvent.keyboard('{Tab}');
  // "organ" matches both Organic and Organic plus, so Tab has no single row to choose.
  expect(field.value).toBeNull();
  await search('hal', 1);
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual(['Halal']));
  await search('plus', 1);
  // The first press selects the row and the second deselects it. It's still the only match, but
  // Tab must respect the user's last decision.
  await press('Organic plus');
  await press('Organic plus');
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect(isOpen()).toBe(false));
  expect([...(field.value ?? [])]).toEqual(['Halal']);
});

it.each([
  ['{ArrowDown}{Enter}', false],
  ['{ArrowDown}', true],
])('moves to the first match when it arrives after %s', async (keys, hasEnterLeft) => {
  const data = provide(['Halal', 'Organic', 'Organic plus', 'Vegan']);
  const { fetchFirst } = data;
  const field = await show({ data });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows()).toHaveLength(4));
  let release = () => {};
  // Makes a promise that stays pending until `release` is called. Unlike a resolver per request,
  // one promise holds back all requests made in the meantime.
  const hold = () =>
    new Promise<void>((resolve) => {
      release = resolve;
    });
  let answer = hold();
  data.fetchFirst = (parameters) => {
    const rows = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
    // Reads `answer` at the time of the call, so assigning a new promise to it holds back later
    // requests as well.
    const next = () => answer.then(() => rows.next());
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  await userEvent.keyboard(`org${keys}`);
  release();
  // In the second case Enter is pressed after the arrow has taken effect, which shows in the focus
  // leaving the text.
  if (hasEnterLeft) {
    await vi.waitFor(() => expect(document.activeElement).not.toBe(input()));
    await userEvent.keyboard('{Enter}');
  }
  await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual(['Organic']));
  // While one text is searched for, users type the next one.
  answer = hold();
  // None of these keys can be handled before the rows arrive, so they have to be kept and replayed
  // in order: Vegan for "veg", Halal for "hal", then two arrows to the second match of "org", as
  // Organic is already selected.
  await userEvent.keyboard('veg{ArrowDown}{Enter}hal{ArrowDown}{Enter}org{ArrowDown}{ArrowDown}{Enter}');
  // Until then the letters of all three searches stand in the text one after another. Afterwards
  // only the last search, "org", remains.
  expect(page.find('input').value).toBe('veghalorg');
  release();
  await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual(['Organic', 'Vegan', 'Halal', 'Organic plus']), 3000);
  expect(page.find('input').value).toBe('org');
});

it('stays open in an edited row of a table while the user is in its list', async () => {
  // A table with a single row, which is being edited from the start.
  const table = Object.assign(document.createElement('kx-table'), {
    data: provide(['Cork']),
    editMode: 'rowEdit',
    columns: [
      {
        field: 'label',
        // The field exists only in edit mode. If the table ended editing, it would be replaced by
        // plain text, and the later check of the field's `value` would find undefined.
        renderer: ({ cellContext }: CellContext) => ({
          insert:
            cellContext.mode === 'edit'
              ? Object.assign(document.createElement('kx-c-select-multiple'), { data: provide(), itemText: 'label' })
              : 'Cork',
        }),
      },
    ],
    editRow: { rowKey: 'Cork' },
  });
  page.host.append(table);
  await page.settle();
  input().focus();
  await userEvent.keyboard('{ArrowDown}');
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await userEvent.keyboard('{ArrowDown}');
  // The table notices after 100 ms that the focus has left it.
  await new Promise((resolve) => setTimeout(resolve, 200));
  await userEvent.keyboard(' ');
  await vi.waitFor(() => expect(table.querySelector('kx-c-select-multiple')?.value?.size).toBe(1));
  // Nothing is chosen any more, so the field is the last control of the row.
  await userEvent.keyboard(' {Tab}');
  await vi.waitFor(() => expect(document.activeElement).toBe(table.querySelector('table')));
});

it("moves to distant rows with the keyboard, but doesn't select a row that is out of view", async () => {
  const field = await show();
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  // Reads the current row from its CSS class, because it can differ from the selected rows and can
  // be scrolled out of view.
  const current = () => document.querySelector('.kx-list-row.kx-current')?.textContent;
  const pressKey = async (key: string, row: string) => {
    await userEvent.keyboard(key);
    await vi.waitFor(() => expect(current()).toBe(row));
  };
  await pressKey('{ArrowDown}', 'Row 0');
  // End goes to the last row loaded so far. The first block holds Row 0 to Row 24, the second one
  // ends with Row 49.
  await pressKey('{End}', 'Row 24');
  // Without this wait, the second End could come before the next block and stay at Row 24.
  await vi.waitFor(() => expect(textsOf(rows())).toContain('Row 25'));
  await pressKey('{End}', 'Row 49');
  await userEvent.keyboard('{PageUp}');
  const selected = current();
  // How far PageUp goes depends on the height of the list, so the test accepts a range and
  // remembers the row for later.
  expect(selected).toMatch(/^Row 4[0-7]$/);
  await userEvent.keyboard(' ');
  await pressKey('{Home}', 'Row 0');
  // The list scrolls to its current row only after painting it.
  await new Promise<void>((resolve) => afterPaint(() => requestAnimationFrame(() => resolve())));
  // Moves the list 960 pixels down, so the current Row 0 is far above the visible part. The space
  // that follows must change nothing.
  page.find('[role=listbox]').scrollTop = 48 * 20;
  await userEvent.keyboard(' ');
  expect([...(field.value ?? [])]).toEqual([selected]);
  // The current row isn't lost by scrolling: the arrow continues from Row 0.
  await pressKey('{ArrowDown}', 'Row 1');
});

it('shows rows that are added or removed while the list is open', async () => {
  const source = observableArray(['A', 'B'].map((label) => ({ label, value: label })));
  const data = new ArrayDataProvider(source, { keyAttributes: 'value' });
  // `itemText` functions read the data of the row, which the field has to fetch first.
  await show({ data, value: new Set('B'), itemText: ({ data }) => Reflect.get(Object(data), 'label').toLowerCase() });
  // The closed field shows the text of its selected row. The small letter proves that it comes
  // from the function and not from the attribute.
  expect(input()).toHaveProperty('value', 'b');
  await userEvent.click(input());
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['a', 'b']));
  // Replaces A with two rows, so this one change covers a removal and an addition.
  source.splice(0, 1, { label: 'C', value: 'C' }, { label: 'D', value: 'D' });
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['c', 'd', 'b']));
});

it('chooses the pressed row, even if another one takes its place before the release', async () => {
  const source = observableArray(['A', 'B'].map((label) => ({ label, value: label })));
  const field = await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await userEvent.click(input());
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['A', 'B']));
  // Inserts C 30 ms after the press begins, while the button stays down for 200 ms. B moves down,
  // and at the release the pointer is over A.
  const add = () => setTimeout(() => source.unshift({ label: 'C', value: 'C' }), 30);
  page.find('[role=listbox]').addEventListener('pointerdown', add, { once: true });
  await userEvent.click(browserPage.getByRole('option', { name: 'B', exact: true }), { delay: 200 });
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['C', 'A', 'B']));
  expect([...(field.value ?? [])]).toEqual(['B']);
});

it.each([
  { change: 'another one has just taken its place', after: ['C', 'A', 'B'], expected: ['B'] },
  { change: 'it was just removed', after: ['A', 'C'], expected: [] },
])('chooses only the row that the user has seen, even if $change', async ({ after, expected }) => {
  const toRows = (names: readonly string[]) => names.map((label) => ({ label, value: label }));
  const source = observableArray(toRows(['A', 'B']));
  const field = await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await userEvent.click(input());
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(['A', 'B']));
  await page.look();
  const list = page.find('[role=listbox]');
  const { top, height } = page.find('[role=option]', 1).getBoundingClientRect();
  // The middle of the second row, measured from the top of the list. Clicking a position is
  // essential: a click on the option named "B" would follow the row to its new place.
  const position = { x: 60, y: top + height / 2 - list.getBoundingClientRect().top };
  source.value = toRows(after);
  await vi.waitFor(() => expect(textsOf(rows())).toEqual(after));
  await userEvent.click(list, { position });
  // When no row is expected, there is no change to wait for. The pause gives a late, wrong choice
  // the time to show up.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect([...(field.value ?? [])]).toEqual(expected);
});

it('chooses the pressed row, even if the whole list moves before the release', async () => {
  const field = await show();
  const above = document.createElement('p');
  page.host.prepend(above);
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  const list = page.find('[role=listbox]');
  // The paragraph above grows by 60 pixels during the press and pushes the list down. The pointer
  // was in the middle of Row 2, 120 pixels from the first row's top. It's then at 60, over Row 1.
  list.addEventListener('pointerdown', () => setTimeout(() => (above.style.blockSize = '60px'), 30), { once: true });
  const { top } = list.getBoundingClientRect();
  await userEvent.click(browserPage.getByRole('option', { name: 'Row 2', exact: true }), { delay: 200 });
  // Makes sure that the list has really moved, as the test would prove nothing otherwise.
  expect(list.getBoundingClientRect().top).toBeGreaterThan(top);
  await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual(['Row 2']));
});

it('Enter chooses the marked row after it has moved out of view', async () => {
  const source = observableArray(labels.slice(0, 20).map((label) => ({ label, value: label })));
  const field = await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  // Two arrows make Row 1 the current row. The next line moves Row 0 and Row 1 behind Row 19.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  source.value = [...source.value.slice(2), ...source.value.slice(0, 2)];
  // The list has scrolled to the end.
  await vi.waitFor(() => expect(textsOf(rows()).at(-1)).toBe('Row 1'));
  await userEvent.keyboard('{Enter}');
  expect([...(field.value ?? [])]).toEqual(['Row 1']);
});

it.each([
  ['{ArrowDown}', 'Row 3'],
  ['{ArrowUp}', 'Row 1'],
])(
  '%s leads to the neighbor of a current row that was removed, which Enter alone does not choose',
  async (key, next) => {
    const source = observableArray(labels.slice(0, 5).map((label) => ({ label, value: label })));
    const field = await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
    await userEvent.click(input());
    await vi.waitFor(() => expect(rows().length).toBe(5));
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
    // Removes Row 2, which the three arrows have made the current row.
    source.splice(2, 1);
    await vi.waitFor(() => expect(rows().length).toBe(4));
    // The first Enter has no row to act on. If it chose a neighbor, the value would contain more
    // than the one row reached by the arrow.
    await userEvent.keyboard(`{Enter}${key}{Enter}`);
    await vi.waitFor(() => expect([...(field.value ?? [])]).toEqual([next]));
  },
);

it('returns the focus to the field when all rows disappear', async () => {
  const source = observableArray([{ label: 'Row 0', value: 'Row 0' }]);
  await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBe(1));
  await userEvent.keyboard('{ArrowDown}');
  expect(document.activeElement).not.toBe(input());
  source.value = [];
  await page.settle();
  // The list stays open although it's empty, so rows that arrive later can appear.
  expect([document.activeElement, isOpen()]).toEqual([input(), true]);
});

it.each([
  ['readonly', 'text'],
  ['readonly', 'list'],
  ['disabled', 'text'],
] as const)('keeps the focus while it is %s for a moment, if the focus was in the %s', async (lock, place) => {
  const field = await show();
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  if (place === 'list') await userEvent.keyboard('{ArrowDown}');
  // The list is outside the host element, so this tells whether the focus is really in the
  // intended place.
  expect(page.host.contains(document.activeElement)).toBe(place === 'text');
  field[lock] = true;
  // A locked field shows a different element with the role `textbox`. The focus has to move there
  // and back again, because the focused element of the previous state is gone.
  await vi.waitFor(() => expect(document.activeElement).toBe(page.find('[role=textbox]')));
  field[lock] = false;
  await vi.waitFor(() => expect(document.activeElement).toBe(input()));
  expect(isOpen()).toBe(false);
});

it('keeps visible rows in place when others are added, whichever row is the current one', async () => {
  const source = observableArray(labels.map((label) => ({ label, value: label })));
  await show({ data: new ArrayDataProvider(source, { keyAttributes: 'value', textFilterAttributes: ['label'] }) });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await press('Row 1');
  const list = page.find('[role=listbox]');
  // The first row that isn't cut off at the top. One pixel of tolerance allows for fractional
  // positions.
  const first = () => {
    const { top } = list.getBoundingClientRect();
    return rows().find((row) => row.getBoundingClientRect().top >= top - 1)?.textContent;
  };
  for (const row of [19, 39, 20, 12]) {
    await vi.waitFor(() => {
      // The list may still be too short, because its next rows are loading.
      list.scrollTop = 48 * row;
      expect(first()).toBe(`Row ${row}`);
    });
    // The list scrolls to its current row only after painting it.
    await new Promise<void>((resolve) => afterPaint(() => requestAnimationFrame(() => resolve())));
    expect(first()).toBe(`Row ${row}`);
  }
  source.unshift({ label: 'New', value: 'New' });
  // The new row pushes Row 12 from index 12 to 13, so the scroll position has to grow from 576 to
  // 624 pixels for the row to stay in place.
  await vi.waitFor(() => expect(list.scrollTop).toBe(48 * 13));
  expect(first()).toBe('Row 12');
  // A new search is different: its matches start at the top instead of keeping the old position.
  await userEvent.fill(input(), 'row');
  await vi.waitFor(() => expect(first()).toBe('Row 0'));
});

it("keeps the loaded rows if others can't be fetched, and lets the user try again", async () => {
  const data = provide();
  // Creates the iterator ahead of time, so that the test can make one particular block fail.
  // `fetchFirst` hands it out for the first call only.
  const blocks = data.fetchFirst({ size: 25 })[Symbol.asyncIterator]();
  const next = vi.spyOn(blocks, 'next');
  vi.spyOn(data, 'fetchFirst').mockReturnValueOnce({ [Symbol.asyncIterator]: () => blocks });
  await show({ data });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  // Set after the first block has arrived, so the second one fails. The rejected call never
  // reaches the real iterator, so no rows are skipped.
  next.mockRejectedValueOnce(new Error('Offline'));
  page.find('[role=listbox]').scrollTop = 48 * 20;
  await vi.waitFor(() => expect(document.querySelector('[role=alert]')).not.toBeNull());
  expect(textsOf(rows())).toContain('Row 20');
  await userEvent.click(page.find('[role=alert] button'));
  // Row 26 belongs to the second block, the one that failed.
  await vi.waitFor(() => expect(textsOf(rows())).toContain('Row 26'));
  expect(document.querySelector('[role=alert]')).toBeNull();
});

it("loads the rows again when it's reopened after a failure", async () => {
  const data = provide();
  // Throws directly instead of returning a rejected promise. Later calls use the real method
  // again.
  vi.spyOn(data, 'fetchFirst').mockImplementationOnce(() => {
    throw new Error('Offline');
  });
  await show({ data });
  await userEvent.click(input());
  await vi.waitFor(() => expect(document.querySelector('[role=alert]')).not.toBeNull());
  await userEvent.keyboard('{Escape}');
  await page.settle();
  // Opening triggers a retry if the last attempt has failed, without a press of the retry button.
  await userEvent.click(input());
  await vi.waitFor(() => expect(textsOf(rows())[0]).toBe('Row 0'));
  expect(document.querySelector('[role=alert]')).toBeNull();
});

it("validating a value again keeps it, even if its rows can't be fetched", async () => {
  const data = provide();
  vi.spyOn(data, 'fetchByKeys').mockRejectedValue(new Error('No connection'));
  const value = new Set(['Row 3']);
  const field = await show({ data, value, required: true, messagesCustom: [{ severity: 'error', detail: 'Refused' }] });
  field.required = false;
  await page.settle();
  expect(await field.validate()).toBe('valid');
  await page.settle();
  // Compares identity, not content: an equal copy of the set would already be a change.
  expect(field.value).toBe(value);
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await press('Row 1');
  // Row 3 could never be fetched and is known only by its key. It still has to survive when the
  // user adds another row.
  expect([...(field.value ?? [])]).toEqual(['Row 3', 'Row 1']);
});

it('keeps a required value when the user deselects all rows, but shows the rows as deselected until the field is reset', async () => {
  const field = await show({ value: new Set(['Row 1']), required: true });
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  await press('Row 1');
  // The list shows what the user did, while the message says why it wasn't accepted. Its wording
  // doesn't matter here, only that there is one.
  expect([field.valid, rows()[1]?.ariaSelected, page.find('.kx-component-message').textContent]).toEqual([
    'invalidShown',
    'false',
    expect.stringMatching(/./),
  ]);
  field.reset();
  await page.settle();
  // Resetting drops the refused change, so the list agrees with the value again.
  expect([field.valid, [...(field.value ?? [])], rows()[1]?.ariaSelected]).toEqual(['valid', ['Row 1'], 'true']);
});

it('hides the list while the field is scrolled out of view', async () => {
  await show();
  // Makes the page long enough to scroll the field out of view.
  page.host.style.paddingBlockEnd = '2000px';
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  // Without `visibilityProperty`, an element hidden by `visibility` would count as visible.
  const canBeSeen = () => page.find('[role=listbox]').checkVisibility({ visibilityProperty: true });
  scrollTo(0, 500);
  await vi.waitFor(() => expect(canBeSeen()).toBe(false));
  scrollTo(0, 0);
  await vi.waitFor(() => expect(canBeSeen()).toBe(true));
  // The browser would take the focus from a hidden row.
  await userEvent.keyboard('{ArrowDown}');
  await vi.waitFor(() => expect(document.activeElement).not.toBe(input()));
  scrollTo(0, 500);
  // With the focus in the list, hiding isn't enough. The list closes and the focus returns to the
  // text, where typing still works.
  await vi.waitFor(() => expect([document.activeElement, isOpen()]).toEqual([input(), false]));
});

it('immediately opens the list above the field if there is no room below', async () => {
  await show();
  page.host.style.paddingBlockStart = '700px';
  input().click();
  // Waits for a single paint instead of using `vi.waitFor`, so a list that first appears below and
  // then jumps up would fail.
  await new Promise<void>((resolve) => afterPaint(resolve));
  const [list, field] = [page.find('[role=listbox]'), page.find('.kx-text-field-container')];
  const gap = field.getBoundingClientRect().top - list.getBoundingClientRect().bottom;
  expect([rows().length > 0, gap > 0 && gap < 20]).toEqual([true, true]);
});

it('opens the list in front of a dialog, and the back button closes the list first', async () => {
  const popup = document.createElement('div');
  page.host.append(popup);
  const field = await show();
  popup.append(field);
  page.host.append(popup);
  const close = vi.fn();
  const events = { close, autoDismiss() {} };
  PopupService.getInstance().open({ popup, launcher: page.host, layerSelectors: 'test', modality: 'modal', events });
  await page.settle();
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  const { x, y } = rows()[0]?.getBoundingClientRect() ?? {};
  // Asks the browser which element is on top at a point inside the first row. A list behind the
  // dialog would have its rows in the document, but not here.
  expect(document.elementFromPoint((x ?? 0) + 60, (y ?? 0) + 20)?.closest('[role=option]')).toBe(rows()[0]);
  PopupService.getInstance().goBack();
  await vi.waitFor(() => expect(isOpen()).toBe(false));
  expect(close).not.toHaveBeenCalled();
  PopupService.getInstance().goBack();
  // The first step back was used up by the list, so the dialog gets only the second one.
  expect(close).toHaveBeenCalledOnce();
  // The mock only records the request to close, so the popup has to be closed here.
  PopupService.getInstance().close({ popup });
});

it.each([
  ['start', '120px', 120],
  ['top', undefined, 400],
] as const)('shows its label at the %s, like all other fields', async (labelEdge, labelStartWidth, width) => {
  page.host.style.width = '400px';
  await show({ labelEdge, labelStartWidth });
  const label = page.find('label');
  // At the start, the label is as wide as `labelStartWidth`. At the top, it takes the full 400
  // pixels of the host.
  expect(label.closest<HTMLElement>('.kx-label-box')?.offsetWidth).toBe(width);
  await userEvent.click(label);
  expect(isOpen()).toBe(true);
});

it('is accessible in all its states', async () => {
  // Reduces each violation to its rule and the first element concerned, so a failed comparison
  // with the empty list says what to look at.
  const findViolations = async () =>
    (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
      ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
    );
  const value = new Set(['Row 1', 'Row 2']);
  await show({ value, messagesCustom: [{ severity: 'error', detail: 'Too many' }] });
  expect(await findViolations()).toEqual([]);
  await userEvent.click(input());
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  expect(await findViolations()).toEqual([]);
  // No label contains "xyz", so this checks the list in its empty state.
  await userEvent.keyboard('xyz');
  await vi.waitFor(() => expect(page.find('[role=status]').textContent).toBe('No matches found'));
  expect(await findViolations()).toEqual([]);
  await show({ value, readonly: true });
  expect(await findViolations()).toEqual([]);
});
