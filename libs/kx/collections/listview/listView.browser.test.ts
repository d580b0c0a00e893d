/*
 * Runs the list view in a real browser and checks its rows, selection, current item, focus and
 * scroll position. A test usually gets its list from show(), which attaches an element with a
 * fixed height and waits for it to settle. It then acts through user events, options or an
 * observable array, and waits again before it reads the page. The order matters: listeners, spies
 * and measurements have to be in place before the step they observe. Where the list follows up
 * later, for instance after scrolling, the tests poll instead of reading once.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import 'kxs/kxhighlighttext';
import { KeySetImpl } from 'kxs/kxkeyset';
import { ListView } from 'kxs/kxlistview';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { ThemeUtils } from 'kxs/kxthemeutils';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

interface Customer {
  readonly id: number;
  readonly name: string;
}

/**
 * The name is derived from the key, so a text such as "Customer 7" identifies the row with key 7.
 */
const customerAt = (id: number): Customer => ({ id, name: `Customer ${id}` });

const page = useTestPage();
const { settle } = page;

// Undoes spies such as the one on Logger.error even if a test fails halfway, so that they can't
// affect the next test.
afterEach(() => vi.restoreAllMocks());

type List = HTMLElementTagNameMap['kx-list-view'];

/**
 * Leaves out elements marked with the remove class, which may still be in the document although
 * their rows no longer count.
 */
const texts = (list: List) =>
  [...list.querySelectorAll('.kx-listview-item:not(.kx-listview-item-remove)')].map((item) => item.textContent);

/** Draws names directly into the parent element, as selects do. */
const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
  // The data is typed as unknown. Object() allows the property to be read without a cast, and
  // turns null into an empty object instead of throwing.
  parentElement.append(Object(data).name);
};

/**
 * Accepts plain or observable rows. Tests that change rows later pass an observable array and keep
 * a reference to it.
 */
async function show(
  rows: ConstructorParameters<typeof ArrayDataProvider<Customer>>[0],
  properties: Partial<List> = {},
) {
  const list = document.createElement('kx-list-view');
  // The fixed height makes the list itself scroll and limits how many rows it needs at first. The
  // expected row counts below depend on it.
  list.style.blockSize = '480px';
  const data = new ArrayDataProvider<Customer>(rows, { keyAttributes: 'id' });
  // The given properties come last, so a test can replace the data or the renderer. They are set
  // before the list is attached, so it starts with them.
  Object.assign(list, { data, item: { renderer }, ...properties });
  page.host.append(list);
  await settle();
  return list;
}

/**
 * Returns an array that keeps growing as events arrive. Call it after the setup, so that events
 * from the first rendering aren't included.
 */
function record(list: List, ...types: readonly string[]) {
  const events: unknown[] = [];
  for (const type of types) {
    list.addEventListener(type, (event) => {
      // Action events carry the row in a context, change events carry the new value. The fallback
      // with ?? keeps a key of 0.
      if (event instanceof CustomEvent) events.push([type, event.detail.context?.key ?? event.detail.value]);
    });
  }
  return events;
}

describe('a list', () => {
  it('loads more rows as the user scrolls, and shows added, removed and changed rows', async () => {
    const rows = observableArray(Array.from({ length: 60 }, (_, id) => customerAt(id)));
    const list = await show(rows);
    expect(texts(list)).toHaveLength(25);
    // This is far beyond the end. The browser reduces it to the greatest possible position,
    // whatever the height of the rows.
    list.scrollTop = 10_000;
    await vi.waitFor(() => expect(texts(list)).toHaveLength(50));
    list.scrollTop = 10_000;
    await vi.waitFor(() => expect(texts(list)).toHaveLength(60));
    // Drops rows 0 and 1, puts 99 first and 100 last, and gives row 3 a new object with another
    // name. The list should then begin with 99, 2 and the renamed row.
    rows.value = [customerAt(99), ...rows.value.slice(2), customerAt(100)].map((row) =>
      row.id === 3 ? { ...row, name: 'Renamed' } : row,
    );
    await settle();
    expect([texts(list).slice(0, 3), texts(list).at(-1)]).toEqual([
      ['Customer 99', 'Customer 2', 'Renamed'],
      'Customer 100',
    ]);
    rows.value = [];
    await settle();
    expect(list.textContent).toBe('Nothing to show');
  });

  it('loads more rows when so many are removed that the others no longer fill it', async () => {
    const rows = observableArray(Array.from({ length: 60 }, (_, id) => customerAt(id)));
    const list = await show(rows);
    // Of the loaded rows 0 to 24, only 22, 23 and 24 remain. They don't fill the list, so 25 more
    // are loaded: 3 + 25 = 28.
    rows.value = rows.value.slice(22);
    await expect.poll(() => texts(list).length).toBe(28);
  });

  it('begins another range if the first row of the last one was removed', async () => {
    const rows = observableArray([1, 2, 3, 4, 5].map(customerAt));
    const list = await show(rows, { selectionMode: 'multiple' });
    // Positions count from 1 among the rows present at that moment, so the same position means
    // another row after a removal. Shift is held unless the caller passes other modifiers.
    const click = (id: number, modifiers: readonly 'Shift'[] = ['Shift']) =>
      userEvent.click(page.find(`.kx-listview-item:nth-child(${id})`), { modifiers: [...modifiers] });
    await click(1, []);
    rows.value = rows.value.slice(1);
    await page.look();
    // Row 1, where the range began, is gone, so position 1 is now row 2. It starts the new range,
    // and position 3 extends it to row 4.
    await click(1);
    await click(3);
    expect(list.selection).toEqual([2, 3, 4]);
    rows.value = rows.value.slice(1);
    await page.look();
    // Now row 2 is gone too, and position 3 is row 5. The range has to reach from the first
    // remaining selected row, 3, to 5.
    await click(3);
    expect(list.selection).toEqual([3, 4, 5]);
  });

  it('reports a failure instead of showing the rows of the previous data, and tries again', async () => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const list = await show([customerAt(2)]);
    const provider = new ArrayDataProvider([customerAt(1)], { keyAttributes: 'id' });
    // Only the first request fails. The fake iterator is also returned just once, so the second
    // attempt reaches the provider's real method.
    const next = vi.fn().mockRejectedValueOnce(new Error('Offline'));
    vi.spyOn(provider, 'fetchFirst').mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next }) });
    Object.assign(list, { data: provider });
    await settle();
    // Customer 2 belongs to the previous data, so it must not stay next to the failure message.
    expect([texts(list), list.querySelector('[role=alert] p')?.textContent]).toEqual([[], 'Couldn’t load all data.']);
    const button = list.querySelector('button');
    // The button disappears when the retry succeeds. Focusing it first makes it possible to check
    // below that the focus stays in the list.
    button?.focus();
    button?.click();
    await settle();
    expect([texts(list), list.querySelector('[role=alert]')]).toEqual([['Customer 1'], null]);
    expect(list.contains(document.activeElement)).toBe(true);
  });

  it.each([
    ['rows', new ArrayDataProvider<Customer>([], { keyAttributes: 'id' })],
    ['groups', new ArrayTreeDataProvider([])],
  ])('is no longer busy after it was removed, even if %s never arrive', async (_, data) => {
    const list = await show([], { data: null });
    // This promise never settles, so the request is certainly still pending when the list is
    // removed.
    const next = vi.fn(() => new Promise<never>(() => {}));
    vi.spyOn(data, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
    Object.assign(list, { data });
    // Without this wait, the list could be removed before it has asked for rows, and the test
    // would prove nothing.
    await vi.waitFor(() => expect(next).toHaveBeenCalled());
    list.remove();
    // This is the actual check: the test passes only if settling finishes despite the pending
    // request.
    await settle();
  });

  it('rejects unsupported data', async () => {
    // Cancelling the event marks the error as handled, so the browser doesn't report it as
    // uncaught.
    const fail = vi.fn((event: ErrorEvent) => event.preventDefault());
    window.addEventListener('error', fail, { once: true });
    await show([], { data: 'rows' });
    expect(fail.mock.calls[0]?.[0].message).toContain('Invalid data or missing module');
  });
});

describe('the items of a list', () => {
  // The first key is 0, so these tests also notice code that mistakes a falsy key for a missing
  // one.
  const rows = [0, 1, 2, 3].map(customerAt);
  const selectedIn = (list: List) => [...list.querySelectorAll('.kx-selected')].map((item) => item.textContent);
  const currentIn = (list: List) => list.querySelector('.kx-listview-current-item')?.textContent;

  it('can be selected by click', async () => {
    // Two keys are too many for single selection. The list keeps the first shown row among them,
    // which is 1, although 3 comes first in the set.
    const list = await show(rows, { selectionMode: 'single', selected: new KeySetImpl([3, 1]) });
    expect(selectedIn(list)).toEqual(['Customer 1']);
    const events = record(list, 'currentItemChanged', 'kxItemAction');
    await userEvent.click(list.querySelectorAll('li')[2] ?? list);
    expect([selectedIn(list), list.selection, list.firstSelectedItem]).toEqual([
      ['Customer 2'],
      [2],
      { key: 2, data: rows[2] },
    ]);
    expect(events).toEqual([
      ['currentItemChanged', 2],
      ['kxItemAction', 2],
    ]);
    // Cancelling this event keeps the click from changing the current item, and from selecting the
    // row too.
    list.addEventListener('kxBeforeCurrentItem', (event) => event.preventDefault());
    await userEvent.click(list.querySelectorAll('li')[0] ?? list);
    expect([selectedIn(list), currentIn(list)]).toEqual([['Customer 2'], 'Customer 2']);
  });

  it('can be selected by keyboard', async () => {
    const list = await show(rows, { selectionMode: 'multiple' });
    const events = record(list, 'kxItemAction');
    const seen: unknown[] = [];
    await userEvent.tab();
    // Each entry continues from the state that the previous one left, so their order matters. A
    // space within the text presses the space bar.
    for (const keys of [
      '{ArrowDown} ',
      '{Shift>}{ArrowDown}{/Shift}',
      '{Control>} {/Control}',
      '{Enter}{Enter}',
      '{ArrowUp}{ArrowUp}{ArrowUp} ',
    ]) {
      await userEvent.keyboard(keys);
      // Copies the selection, so that the entry keeps the state after this step.
      seen.push([currentIn(list), [...(list.selection ?? [])]]);
    }
    // Shift extends the range from 1 to 2, and Control with space takes 2 out again. Enter then
    // selects only 2. The third arrow up has no effect because row 0 is already reached.
    expect(seen).toEqual([
      ['Customer 1', [1]],
      ['Customer 2', [1, 2]],
      ['Customer 2', [1]],
      ['Customer 2', [2]],
      ['Customer 0', [0]],
    ]);
    // Enter triggers an action each time, even if the row is already selected. Space only selects.
    expect(events).toEqual([
      ['kxItemAction', 2],
      ['kxItemAction', 2],
    ]);
  });

  it('can be reached with an arrow key after a click next to them', async () => {
    const list = await show(rows.slice(0, 2));
    const inner = list.querySelector('ul') ?? list;
    // Creates an area inside the list element that belongs to no row. The click 10 pixels above
    // the bottom edge lands there.
    inner.style.paddingBlockEnd = '40px';
    await userEvent.click(inner, { position: { x: 20, y: inner.offsetHeight - 10 } });
    expect(document.activeElement).toBe(inner);
    await userEvent.keyboard('{ArrowDown}');
    expect(currentIn(list)).toBe('Customer 0');
  });

  it('pass the focus on to the next item when they are removed', async () => {
    const data = observableArray(rows);
    const list = await show(data);
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}');
    // Removes the current row while it has the focus. Row 2 takes its place and should receive
    // both.
    data.value = rows.filter(({ id }) => id !== 1);
    await settle();
    expect([list.currentItem, document.activeElement?.textContent]).toEqual([2, 'Customer 2']);
    data.value = [];
    await settle();
    expect(list.currentItem).toBeNull();
  });

  it('can be cards in several columns, which the arrow keys move through', async () => {
    const data = Array.from({ length: 10 }, (_, id) => customerAt(id));
    const list = await show(data, { display: 'card' });
    list.style.inlineSize = '480px';
    await userEvent.click(list.querySelectorAll('li')[7] ?? list);
    await userEvent.keyboard('{ArrowDown}');
    const [hint = ''] = document.activeElement?.getAttribute('aria-labelledby')?.split(' ') ?? [];
    // With three columns, card 9 is alone in the last line. Nothing is straight below card 7, so
    // the arrow goes to 9 and passes over 8, which the label mentions.
    expect([list.currentItem, document.getElementById(hint)?.textContent]).toEqual([9, 'Skipped: 1']);
    // Down has no effect in the last line, left leads from 9 to 8, and up from 8 to 5.
    await userEvent.keyboard('{ArrowDown}{ArrowLeft}{ArrowUp}');
    expect(list.currentItem).toBe(5);
  });
});

it('keeps an item selected if one is required, and deselects missing items', async () => {
  const rows = Array.from({ length: 40 }, (_, id) => customerAt(id));
  const list = await show(rows, { selectionMode: 'single', selectionRequired: true });
  expect(list.selection).toEqual([0]);
  list.focus();
  // Space would normally deselect the selected row, but a required selection can't become empty.
  await userEvent.keyboard(' ');
  expect(list.selection).toEqual([0]);
  // Row 35 isn't among the first rows loaded, but the provider has it, so its key stays. Nobody
  // has 99, so the first row is selected instead.
  for (const [selected, expected] of [
    [35, 35],
    [99, 0],
  ]) {
    list.selected = new KeySetImpl([selected]);
    await settle();
    expect(list.selection).toEqual([expected]);
  }
});

it('also works on a plain element, and restores it', async () => {
  page.host.innerHTML = '<ul class="colours"></ul>';
  const element = page.host.querySelector('ul');
  if (!element) throw new Error('There is no element');
  const optionChange = vi.fn();
  const widget = createWidget(ListView, element, {
    data: new ArrayDataProvider([customerAt(1), customerAt(2)], { keyAttributes: 'id' }),
    item: { renderer: ({ data }) => Object(data).name },
    selectionMode: 'single',
    rootAttributes: { class: 'palette' },
    optionChange,
  });
  await settle();
  // The list puts a new root around the element. The root gets the given class and takes the
  // element's place in the host.
  expect([element.role, element.closest('.palette')?.parentElement]).toEqual(['listbox', page.host]);
  await userEvent.click(element.querySelectorAll('[role=option]')[1] ?? element);
  // Other options are reported as well, so this only looks for the selection among the calls.
  expect(optionChange.mock.calls.map(([, { option, value }]) => [option, value])).toContainEqual(['selection', [2]]);
  widget.destroy();
  // Compares the whole markup, so a leftover role, class, row or wrapper would be noticed.
  expect(page.host.innerHTML).toBe('<ul class="colours"></ul>');
});

describe('the scroll position of a list', () => {
  const rows = Array.from({ length: 200 }, (_, id) => customerAt(id));
  // Looks a little inside the top left corner, because a point right on the edge could miss the
  // row.
  const topIn = (list: List) => {
    const { left, top } = list.getBoundingClientRect();
    return document.elementFromPoint(left + 30, top + 2)?.closest('li')?.textContent;
  };

  it('is restored by the key of the top row, which may have to be loaded first', async () => {
    const list = await show(rows, { scrollPosition: { key: 60, offsetY: 5 } });
    await vi.waitFor(() => expect(topIn(list)).toBe('Customer 60'));
    list.scrollPosition = { key: 130 };
    await settle();
    await vi.waitFor(() => expect([topIn(list), list.scrollPosition?.key]).toEqual(['Customer 130', 130]));
    // Has to be read before the removal, since a detached element has no parent.
    const parent = list.parentElement;
    list.remove();
    await settle();
    parent?.append(list);
    await settle();
    await vi.waitFor(() => expect(topIn(list)).toBe('Customer 130'));
  });

  it('is restored when a hidden list becomes visible', async () => {
    const list = await show(rows);
    list.scrollPosition = { key: 130 };
    // Hides the list right after the request, without settling in between, so the position has to
    // be reached once the list is visible again.
    list.style.display = 'none';
    await settle();
    list.style.display = '';
    await vi.waitFor(() => expect(topIn(list)).toBe('Customer 130'));
  });

  // With "auto", the browser may itself keep the content in place when rows above change. With
  // "none", the list has to do it alone.
  it.each(['auto', 'none'])(
    'stays at the same row when others are added and removed above (overflow-anchor: %s)',
    async (overflowAnchor) => {
      const data = observableArray(rows);
      const list = await show(data);
      list.style.overflowAnchor = overflowAnchor;
      list.scrollTop = 400;
      // Waits until the list has noticed the scrolling. Otherwise it could still assume the old
      // position when the rows change.
      await vi.waitFor(() => expect(list.scrollPosition?.y).toBe(400));
      const first = topIn(list);
      data.value = [500, 501].map(customerAt).concat(data.value);
      await settle();
      await expect.poll(() => topIn(list)).toBe(first);
      // Removes 500, 501, 0, 1 and 2, which are all above the visible part.
      data.value = data.value.slice(5);
      await settle();
      await expect.poll(() => topIn(list)).toBe(first);
    },
  );

  it('stays when a visible row is removed, and the rows below close the gap', async () => {
    const data = observableArray(rows);
    const list = await show(data);
    list.scrollTop = 400;
    await vi.waitFor(() => expect(list.scrollPosition?.y).toBe(400));
    // Keys equal indexes in these rows, so the result also serves as the number in the name.
    const first = rows.findIndex(({ name }) => name === topIn(list));
    const topOf = (index: number) =>
      [...list.querySelectorAll('li')].find((row) => row.textContent === `Customer ${index}`)?.offsetTop ?? 0;
    // Measured before the removal, since the row is gone afterwards. The row after it should move
    // to exactly this place.
    const removedTop = topOf(first + 2);
    data.value = data.value.toSpliced(first + 2, 1);
    await settle();
    expect([list.scrollTop, topOf(first + 3)]).toEqual([400, removedTop]);
  });

  it('is restored even if rows get their height late', async () => {
    const sheet = new CSSStyleSheet();
    // The height depends on a class that the text elements don't have when they are created, so
    // the rows grow only after they have been inserted.
    sheet.replaceSync('kx-highlight-text.kx-complete { display: block; block-size: 80px }');
    document.adoptedStyleSheets.push(sheet);
    onTestFinished(() => void document.adoptedStyleSheets.pop());
    const draw = ({ data }: { data: unknown }) => ({
      insert: Object.assign(document.createElement('kx-highlight-text'), { text: Object(data).name }),
    });
    // Eight rows of 80 pixels take up 640, more than the 480 of the list, so there is room to
    // scroll to row 2.
    const list = await show(rows.slice(0, 8), { item: { renderer: draw }, scrollPosition: { key: 2, offsetY: 5 } });
    list.style.overflowAnchor = 'none';
    await vi.waitFor(() => expect(topIn(list)).toBe('Customer 2'));
  });

  it('is the beginning if the row is missing or all rows are replaced', async () => {
    const data = observableArray(rows);
    const list = await show(data, { scrollPosition: { key: 900 } });
    // A key that doesn't exist must not make the list load all 200 rows in search of it.
    expect([topIn(list), texts(list).length]).toEqual(['Customer 0', 25]);
    list.scrollTop = 500;
    await vi.waitFor(() => expect(list.scrollPosition?.key).toBeGreaterThan(5));
    // None of the old keys remain, so there is no row to hold on to.
    data.value = [1000, 1001, 1002].map(customerAt);
    await settle();
    expect([topIn(list), list.scrollPosition?.key]).toEqual(['Customer 1000', 1000]);
  });
});

it('shows where a finger touched a row, if the theme has an effect for that', async () => {
  const effects = vi.spyOn(ThemeUtils, 'getCachedCSSVarValues').mockReturnValue(['{"effect":"ripple"}']);
  const list = await show([1, 2].map(customerAt));
  const row = list.querySelector('li');
  const actions: unknown[] = [];
  list.addEventListener('kxAnimateStart', (event) => actions.push(event instanceof CustomEvent && event.detail.action));
  // The mouse comes first and must not start an effect, so exactly one action is expected.
  for (const pointerType of ['mouse', 'touch']) {
    row?.dispatchEvent(new PointerEvent('pointerup', { pointerType, bubbles: true }));
  }
  await settle();
  expect(actions).toEqual(['pointerUp']);
  effects.mockRestore();
});

it('keeps the text that the user is typing into a row when the row changes or moves', async () => {
  const customers = observableArray([1, 2, 3].map(customerAt));
  const typed: string[] = [];
  const drawField = ({ data }: { data: unknown }) => {
    const field = Object.assign(document.createElement('input'), { value: Object(data).name });
    // Browsers fire this event when an edited field loses the focus, not during typing. It shows
    // that the text wasn't lost.
    field.addEventListener('change', () => typed.push(field.value));
    return { insert: field };
  };
  const list = await show(customers, { item: { renderer: drawField } });
  const field = list.querySelectorAll('input')[1] ?? list;
  await userEvent.click(field);
  // The click may put the cursor in the middle of the text, so End moves it behind the last
  // character.
  await userEvent.keyboard('{End}!');
  const [first = customerAt(1), second = customerAt(2), third = customerAt(3)] = customers.value;
  customers.value = [first, { ...second, name: 'Renamed' }, third];
  await settle();
  await userEvent.keyboard('!');
  // Changes the row again and moves it to the front, while the field still has the focus and text
  // that isn't committed.
  customers.value = [{ ...second, name: 'Renamed again' }, first, third];
  await settle();
  await userEvent.keyboard('!');
  expect(document.activeElement).toHaveProperty('value', 'Customer 2!!!');
  // Leaving the field commits its text. After that, the row can be redrawn with its latest name.
  await userEvent.click(list.querySelectorAll('input')[2] ?? list);
  await settle();
  expect([typed.at(-1), list.querySelector('input')?.value]).toEqual(['Customer 2!!!', 'Renamed again']);
});

it('a disabled list ignores clicks and keys', async () => {
  const list = await show([1, 2].map(customerAt), { selectionMode: 'single', disabled: true });
  const events = record(list, 'selectedChanged', 'kxItemAction', 'currentItemChanged');
  // Without force, the click would wait for the row to become enabled.
  await userEvent.click(list.querySelector('li') ?? list, { force: true });
  await userEvent.keyboard('{ArrowDown} {Enter}');
  expect(events).toEqual([]);
});
