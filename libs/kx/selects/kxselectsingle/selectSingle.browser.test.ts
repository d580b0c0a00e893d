/*
 * Checks in a real browser how the single-select field opens and closes its list, searches,
 * chooses and keeps its value, on phones and with a keyboard. The tests render the field with
 * `show` or `page.bind`, drive it with user input and usually let the page settle before they look
 * at it. `show` also records the value events in the shared `events` array and empties it on each
 * call, so tests that use `page.bind` have no record to compare. The helpers for the list search
 * the whole document and therefore expect a single open list.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { Config } from 'kxs/kxconfig';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { PopupService } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../../kernel/deferred.ts';
import 'kxs/kxselectsingle';

type Select = HTMLElementTagNameMap['kx-select-single'];

const page = useTestPage();
/**
 * Gives Analysis the value S1, Proposal S2 and Won S3, which the tests name directly. The typed
 * letters rely on the labels too: "p" matches only Proposal, "w" only Won, and "o" both of them,
 * with Proposal first.
 */
const rows = ['Analysis', 'Proposal', 'Won'].map((label, index) => ({ label, value: `S${index + 1}` }));
/**
 * The value of a row is also its key, so the field can look up the row for its value. Searches
 * compare the label only.
 */
const createProvider = (content: ConstructorParameters<typeof ArrayDataProvider>[0] = rows) =>
  new ArrayDataProvider(content, { keyAttributes: 'value', textFilterAttributes: ['label'] });

let events: string[];

/**
 * Properties given by a test replace the default data. The listeners are added once the field is
 * on the page, so events from its first rendering aren't recorded.
 */
async function show(properties: Partial<Select> = {}): Promise<Select> {
  const select = await page.show('<kx-select-single label-hint="Stage"></kx-select-single>', {
    data: createProvider(),
    ...properties,
  });
  events = [];
  for (const type of ['valueChanged', 'kxValueAction']) {
    select.addEventListener(type, (event) => {
      // The detail of `kxValueAction` has no `value`, so its entries read "undefined", as in
      // "kxValueAction undefined after S1 by click". The type of the original event shows whether
      // a click or a key led to the change.
      const { value, previousValue, originalEvent } = event instanceof CustomEvent ? event.detail : {};
      events.push(`${type} ${value} after ${previousValue} by ${originalEvent?.type}`);
    });
  }
  return select;
}

/** Scrolls the field out of view, like a user with a mouse wheel. */
function scrollAway(): void {
  // Scrolling by script sends no wheel event, so one is dispatched first. The page must be tall
  // enough to scroll by one and a half windows, which is why the tests that call this add padding
  // or spacers.
  page.host.dispatchEvent(new WheelEvent('mousewheel', { bubbles: true }));
  scrollTo(0, innerHeight * 1.5);
}

const input = () => page.find('.kx-searchselect-input');
const textOf = (select: Select) => select.querySelector('input')?.value;
/**
 * The list counts as open as long as its layer exists in the document, so closing has to remove
 * the layer and not just hide it.
 */
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;
const shownRows = () =>
  [...document.querySelectorAll('.kx-listbox-drop-layer li')].map((row) => row.textContent?.trim());
const rowAt = (index: number) => page.find('.kx-listbox-drop-layer li', index);
/**
 * Reduces each violation to its rule and the first element concerned. A failed comparison with an
 * empty array then shows at once what is wrong and where.
 */
const findViolations = async () =>
  (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
    ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
  );

// Without this, the phone mode and the silenced logger of one test would carry over to the next.
afterEach(() => vi.restoreAllMocks());

describe('on a phone', () => {
  beforeEach(() => vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone'));

  it('fills the screen with the list, where a tap chooses a row', async () => {
    const select = await show({ value: 'S1', placeholder: 'Any stage', virtualKeyboard: 'text' });
    await userEvent.click(input());
    await page.settle();
    expect(page.find('.kx-listbox-drop input').inputMode).toBe('text');
    // The list as a whole has the focus, not its search field, because focusing a text field would
    // bring up the on-screen keyboard over the rows.
    expect(document.activeElement).toBe(page.find('.kx-listbox-drop'));
    const { width, height } = page.find('.kx-listbox-drop').getBoundingClientRect();
    expect([width, height]).toEqual([document.documentElement.clientWidth, innerHeight]);
    expect([shownRows(), rowAt(0).ariaSelected]).toEqual([['Analysis', 'Proposal', 'Won'], 'true']);
    expect(await findViolations()).toEqual([]);
    await userEvent.fill(page.find('.kx-listbox-drop input'), 'o');
    await page.look();
    expect([shownRows(), rowAt(1).querySelector('mark')?.textContent]).toEqual([['Proposal', 'Won'], 'o']);
    // On a phone, Enter in the search field only ends the typing. The list stays open and no event
    // is sent, whereas with a keyboard the same key chooses the first match.
    await userEvent.keyboard('{Enter}');
    expect([isOpen(), events]).toEqual([true, []]);
    await userEvent.click(rowAt(1));
    await page.settle();
    expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S3', 'Won']);
    // The order matters here: `valueChanged` comes first, and `kxValueAction` follows when the
    // choice is complete.
    expect(events).toEqual(['valueChanged S3 after S1 by click', 'kxValueAction undefined after S1 by click']);
    expect(document.activeElement).toBe(select.querySelector('input'));
  });

  // Each way back must close the list without any event and leave the text as it was.
  it.each([
    ['the back button of the list', () => userEvent.click(page.find('.kx-searchselect-back-button'))],
    ['the back button of the phone', async () => PopupService.getInstance().goBack()],
    ['the Escape key', () => userEvent.keyboard('{Escape}')],
  ])('keeps the value when %s is pressed', async (_name, goBack) => {
    const select = await show({ value: 'S2' });
    await userEvent.click(input());
    await page.settle();
    await goBack();
    await page.settle();
    expect([isOpen(), select.value, textOf(select), events]).toEqual([false, 'S2', 'Proposal', []]);
  });

  it('closes the list when the field is hidden', async () => {
    const select = await show({ value: 'S2' });
    await userEvent.click(input());
    await page.settle();
    expect(isOpen()).toBe(true);
    page.host.hidden = true;
    // Hiding the host isn't an action on the field itself, so the test polls until the list has
    // gone.
    await expect.poll(isOpen).toBe(false);
    page.host.hidden = false;
    expect([select.value, textOf(select), events]).toEqual(['S2', 'Proposal', []]);
  });

  it('can be used with the keyboard alone', async () => {
    const select = await show({ value: 'S1' });
    await userEvent.tab();
    // The first arrow key opens the list, the second reaches Analysis and the third Proposal, so
    // Enter chooses S2. The page settles after each key, so that the list is there before the next
    // one.
    for (const key of ['{ArrowDown}', '{ArrowDown}', '{ArrowDown}', '{Enter}']) {
      await userEvent.keyboard(key);
      await page.settle();
    }
    expect([isOpen(), select.value]).toEqual([false, 'S2']);
    expect(document.activeElement).toBe(select.querySelector('input'));
  });

  it('clears its value with the clear icon, without opening the list', async () => {
    const select = await show({ value: 'S2' });
    select.focus();
    await userEvent.click(page.find('.kx-searchselect-clear-value'));
    await page.settle();
    expect([isOpen(), select.value, textOf(select)]).toEqual([false, null, '']);
  });
});

describe('with a keyboard', () => {
  it('returns the focus from the list to the field when the field scrolls out of view', async () => {
    const select = await show();
    // Makes the page more than three windows high, so that the field can be scrolled out of view.
    page.host.style.paddingBlockEnd = '300vh';
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}');
    await page.settle();
    await userEvent.keyboard('{ArrowDown}');
    // Makes sure that the focus is on a row before the list closes. Otherwise the check at the end
    // would pass without any focus having been returned.
    expect(document.activeElement?.localName).toBe('li');
    scrollAway();
    await vi.waitUntil(() => !isOpen());
    expect(document.activeElement).toBe(select.querySelector('input'));
    scrollTo(0, 0);
  });

  it('finds rows while the user types, and chooses the first match on Enter', async () => {
    const select = await show();
    await userEvent.tab();
    // The space at the end is deliberate: "p " still finds Proposal. The marked text is "P", since
    // the label keeps its own case.
    await userEvent.keyboard('p ');
    await page.settle();
    expect([shownRows(), page.find('mark').textContent]).toEqual([['Proposal'], 'P']);
    expect(rowAt(0).className).toContain('kx-listview-current-item');
    expect(page.find('.kx-listbox-liveregion').textContent).toBe('Matches: 1');
    expect(await findViolations()).toEqual([]);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S2', 'Proposal']);
    expect(events).toEqual(['valueChanged S2 after null by keydown', 'kxValueAction undefined after null by keydown']);
  });

  // The letter "o" matches Proposal and Won. Enter alone or after one arrow key means the first
  // match, S2, and a second arrow key moves on to S3. With Tab, the user has already left when the
  // matches arrive, but the choice is still made.
  it.each([
    ['{Enter}{Tab}', 'S2', false],
    ['{ArrowDown}{Enter}{Tab}', 'S2', false],
    ['{ArrowDown}{ArrowDown}{Enter}{Tab}', 'S3', false],
    ['{ArrowDown}{ArrowDown}{Enter}', 'S3', true],
  ])('chooses the match when it arrives after %s', async (keys, value, keepsFocus) => {
    const data = createProvider();
    const { fetchFirst } = data;
    const answer = new Deferred<void>();
    // Delays each `next` until `answer` resolves, and then passes on the real rows. The provider
    // is given as `this` because the method was taken off it.
    const fetchLate: typeof fetchFirst = (parameters) => {
      const iterator = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => answer.promise.then(() => iterator.next()) }) };
    };
    const select = await show({ data: Object.assign(data, { fetchFirst: fetchLate }) });
    await userEvent.tab();
    await userEvent.keyboard(`o${keys}`);
    // Nothing is chosen before the answer. Here, `keepsFocus` also tells whether the list is open,
    // because leaving the field closes it.
    expect([isOpen(), select.value]).toEqual([keepsFocus, null]);
    answer.resolve();
    await page.settle();
    expect([select.value, select.contains(document.activeElement)]).toEqual([value, keepsFocus]);
  });

  it('moves to the matches with arrow keys that are pressed before they arrive', async () => {
    const select = await show();
    await userEvent.click(input());
    await page.settle();
    // All keys are sent without a pause, so that the arrow keys are pressed before the matches are
    // shown. They must count from the first match: one press for Proposal, two for Won.
    await userEvent.keyboard('o{ArrowDown}{ArrowDown}');
    await page.settle();
    expect(document.activeElement?.textContent).toBe('Won');
    await userEvent.keyboard('{Enter}');
    expect(select.value).toBe('S3');
  });

  it('continues the search when the user types in the list, and replaces the text of a chosen row', async () => {
    const select = await show();
    await userEvent.click(input());
    await page.settle();
    // The field passes through these texts: "w" moves into the list, "on" typed there extends it
    // to "won", and Enter replaces it with the label "Won". After that the label isn't a search
    // any more, so "n" typed in the reopened list replaces it and doesn't give "Wonn".
    for (const [keys, text] of [
      ['w{ArrowDown}', 'w'],
      ['on', 'won'],
      ['{Enter}', 'Won'],
      ['{ArrowDown}', 'Won'],
      ['{ArrowDown}n', 'n'],
    ] as const) {
      await userEvent.keyboard(keys);
      await page.settle();
      expect(page.find('input').value).toBe(text);
    }
    // The last letter only started a search, so the earlier choice still holds.
    expect(select.value).toBe('S3');
  });

  it('does not submit the form when the user chooses a row of the list with Enter', async () => {
    const select = await show({ value: 'S1' });
    const form = document.createElement('form');
    form.innerHTML = '<button>Save</button>';
    let submits = 0;
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      submits += 1;
    });
    page.host.append(form);
    // Moving the field into the form takes it out of the page and puts it back, so the page has to
    // settle before the field is used again.
    form.prepend(select);
    await page.settle();
    await userEvent.click(input());
    for (const key of ['{ArrowDown}', '{ArrowDown}', '{Enter}']) {
      await userEvent.keyboard(key);
      await page.settle();
    }
    expect([select.value, isOpen(), submits]).toEqual(['S2', false, 0]);
    // Now there is nothing to choose.
    await userEvent.keyboard('{Enter}');
    expect(submits).toBe(1);
    // An open list keeps Enter to itself even if the user hasn't moved to a row. The key closes
    // the list, and the count stays at 1.
    await userEvent.click(input());
    await page.settle();
    const wasOpen = isOpen();
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect([wasOpen, isOpen(), submits]).toEqual([true, false, 1]);
  });

  it("chooses nothing on Enter if the current row has moved to a part of the list that isn't loaded", async () => {
    const many = observableArray(Array.from({ length: 100 }, (_none, at) => ({ label: `Deal ${at}`, value: at })));
    const select = await show({ data: createProvider(many) });
    await userEvent.click(input());
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    // Two arrow keys have made Deal 1 the current row. Reversed, it moves from index 1 to index
    // 98, far below the rows loaded first. Enter must not choose the row that has taken its old
    // place.
    many.value = many.value.toReversed();
    await page.settle();
    expect(shownRows()[0]).toBe('Deal 99');
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect([select.value, events]).toEqual([null, []]);
  });

  it.each([
    ['a click', () => userEvent.click(rowAt(1))],
    ['Enter', () => userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}')],
  ])('lets %s choose a displayed row while changed rows are being fetched', async (_title, choose) => {
    const content = observableArray(rows);
    const data = createProvider(content);
    const select = await show({ data });
    await userEvent.click(input());
    await page.settle();
    const answered = new Deferred<void>();
    // The new fetch stays open until `answered` resolves, so the rows on display are still those
    // of the first fetch when the user chooses one.
    const next = () => answered.promise.then(() => ({ value: { data: [], metadata: [] }, done: true }));
    Object.assign(data, { fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next }) }) });
    content.value = rows.with(2, { label: 'Lost', value: 'S3' });
    // A fixed wait gives the new fetch time to start. Waiting for the page to settle wouldn't fit
    // here, since the fetch is held open until after the choice.
    await new Promise((resolve) => setTimeout(resolve, 50));
    await choose();
    await expect.poll(() => select.value).toBe('S2');
    answered.resolve();
    await page.settle();
  });

  it('closes its list and restores its text when its fieldset is disabled', async () => {
    const select = await show({ value: 'S1' });
    const fieldset = document.createElement('fieldset');
    page.host.append(fieldset);
    fieldset.append(select);
    await page.settle();
    await userEvent.click(input());
    await userEvent.keyboard('p');
    await page.settle();
    // The field is disabled through its ancestor and not by a property of its own. The unfinished
    // search "p" is dropped, and the label of S1 comes back.
    fieldset.disabled = true;
    await expect.poll(isOpen).toBe(false);
    expect([select.value, textOf(select)]).toEqual(['S1', 'Analysis']);
  });

  it('selects the text on the first click, and places the caret on the next', async () => {
    const select = await show({ value: 'S2' });
    const field = select.querySelector('input');
    const selection = () => [field?.selectionStart, field?.selectionEnd];
    await userEvent.click(input());
    // "Proposal" has eight characters, so the range from 0 to 8 covers the whole text. The next
    // click lands one pixel from the left edge and puts the caret before the first letter.
    expect(selection()).toEqual([0, 8]);
    await userEvent.click(input(), { position: { x: 1, y: 5 } });
    expect([isOpen(), selection()]).toEqual([true, [0, 0]]);
  });

  it('replaces the text that has arrived since the first click with what the user types', async () => {
    const data = createProvider();
    const fetchByKeys = data.fetchByKeys.bind(data);
    const arrival = new Deferred();
    // Holds back the lookup that supplies the label of the value, so the field is clicked before
    // "Proposal" is in it. The label has to be selected when it arrives, or typing would add to it
    // and not replace it.
    vi.spyOn(data, 'fetchByKeys').mockImplementation((parameters) =>
      arrival.promise.then(() => fetchByKeys(parameters)),
    );
    const select = await show({ data });
    select.value = 'S2';
    await userEvent.click(input());
    arrival.resolve(undefined);
    await vi.waitUntil(() => textOf(select) === 'Proposal');
    await userEvent.keyboard('won');
    expect(textOf(select)).toBe('won');
  });

  it('says that nothing matches, even after more typing', async () => {
    const select = await show({ value: 'S1' });
    await userEvent.click(input());
    // The second round searches for "xy". The message and the announcement must still be there
    // when another search finds nothing either.
    for (const letter of ['x', 'y']) {
      await userEvent.keyboard(letter);
      await page.settle();
      expect([shownRows(), page.find('.kx-listbox-liveregion').textContent]).toEqual([
        ['Nothing to show'],
        'No matches',
      ]);
    }
    await userEvent.keyboard('{Escape}');
    await page.settle();
    expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S1', 'Analysis']);
  });

  it('offers no rows of an earlier search if the latest one fails', async () => {
    const data = createProvider();
    const select = await show({ data });
    await userEvent.click(input());
    await page.settle();
    vi.spyOn(Logger, 'error').mockReturnValue();
    // Only the fetch for "won" fails, since the rows of the full list have already been shown.
    // Those rows must not remain available, so the arrow key and Enter choose nothing.
    const next = () => Promise.reject(new Error('Offline'));
    const fetched = vi.spyOn(data, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
    await userEvent.keyboard('won');
    await page.settle();
    const list = page.find('.kx-listbox-drop-layer');
    expect(list.innerText).toBe('Couldn’t load all data.\n\nTry again');
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect(select.value).toBe(null);
    // With the real fetch back in place, the retry button repeats the search for "won", not the
    // fetch of the full list, and so shows a single row.
    fetched.mockRestore();
    await userEvent.click(page.find('.kx-listbox-drop-layer button'));
    await page.settle();
    expect(list.innerText).toBe('Won');
  });

  it('chooses a row with the arrow keys, and clears its value when the user deletes the text', async () => {
    const select = await show({ value: 'S1' });
    select.focus();
    await userEvent.keyboard('{ArrowDown}');
    await page.settle();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    await page.settle();
    expect([select.value, document.activeElement]).toEqual(['S2', select.querySelector('input')]);
    // Deleting the text isn't yet a choice. The value becomes null when the user leaves the field
    // with Tab.
    await userEvent.clear(input());
    await userEvent.tab();
    await page.settle();
    expect([isOpen(), select.value, select.valueItem?.key]).toEqual([false, null, null]);
  });

  // What counts is whether the text differs from the original when the user leaves. A "p" that is
  // typed and deleted again leaves nothing to choose, so S3 from the application stays. The same
  // holds for an "s" added to "Analysis" and removed.
  it.each([
    { before: null, keys: ['p{Backspace}', '{Tab}'], after: 'S3' },
    { before: null, keys: ['p', '{Backspace}{Tab}'], after: 'S3' },
    { before: 'S1', keys: ['{End}s{Backspace}', '{Tab}'], after: 'S3' },
    // Here, the user has made a choice.
    { before: 'S1', keys: ['{Backspace}', '{Tab}'], after: null },
    { before: 'S1', keys: ['p', '{Tab}'], after: 'S2' },
  ])('has the value $after if the application sets S3 between the keys $keys', async ({ before, keys, after }) => {
    const select = await show({ value: before });
    // This click selects the whole text. A single Backspace therefore empties the field, and "p"
    // replaces "Analysis", while {End} drops the selection so that "s" is added at the end.
    await userEvent.click(input());
    await page.settle();
    await userEvent.keyboard(keys[0] ?? '');
    await page.settle();
    select.value = 'S3';
    await page.settle();
    await userEvent.keyboard(keys[1] ?? '');
    await page.settle();
    const label = rows.find(({ value }) => value === after)?.label ?? '';
    expect([select.value, textOf(select)]).toEqual([after, label]);
  });

  it('places its list where there is room, and chooses the typed row even if the list has closed out of view', async () => {
    const select = await show();
    const spaceAbove = document.createElement('div');
    // Leaves only 60 pixels below the spacer, so the field sits at the bottom edge of the window
    // and the list has to open above it. The spacer below the field gives the page room to scroll.
    spaceAbove.style.height = `${innerHeight - 60}px`;
    page.host.prepend(spaceAbove);
    const spaceBelow = Object.assign(document.createElement('div'));
    spaceBelow.style.height = `${innerHeight * 2}px`;
    page.host.append(spaceBelow);
    await userEvent.click(input());
    await page.settle();
    const list = page.find('.kx-listbox-drop');
    expect([select, list].map((element) => element.classList.contains('kx-listbox-drop-above'))).toEqual([true, true]);
    expect(list.getBoundingClientRect().bottom).toBeLessThanOrEqual(select.getBoundingClientRect().top);
    scrollAway();
    await vi.waitUntil(() => !isOpen());
    // The class for the position belongs to the open list and must go when the list closes, since
    // the next opening may find room below.
    expect(select.classList.contains('kx-listbox-drop-above')).toBe(false);
    scrollTo(0, 0);
    // Typing opens the list again, and scrolling closes it a second time. The typed text outlasts
    // this, so Enter still chooses its match.
    await userEvent.keyboard('prop');
    await page.settle();
    scrollAway();
    await vi.waitUntil(() => !isOpen());
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect([select.value, textOf(select)]).toEqual(['S2', 'Proposal']);
    scrollTo(0, 0);
  });
});

it("renders its rows with the application's template", async () => {
  // The suffix comes from the page and the label from the row, so the template needs access to
  // both.
  await page.bind(
    `<kx-select-single aria-label="Stage" data="[[data]]"><template slot="itemTemplate" data-kx-as="item">
      <b><kx-bind-text value="[[item.data.label + suffix]]"></kx-bind-text></b></template></kx-select-single>`,
    { data: createProvider(), suffix: '!' },
  );
  const select = page.find('kx-select-single');
  await userEvent.click(input());
  await page.settle();
  expect(shownRows()).toEqual(['Analysis!', 'Proposal!', 'Won!']);
  // Once an arrow key has moved to a row, a space chooses it and isn't added to the text. The
  // field shows the label without the suffix, because the template applies to the rows only.
  await userEvent.keyboard('{ArrowDown} ');
  await page.settle();
  expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S1', 'Analysis']);
});

it.each(['every town', 'towns that match a text'])(
  'keeps its place in a list of %s while rows are changed, added, moved and removed, and loads the others later',
  async (which) => {
    const towns = observableArray(Array.from({ length: 90 }, (_none, value) => ({ value, label: `Town ${value}` })));
    const data = createProvider(towns);
    const select = await show({ data, itemText: 'label' });
    await userEvent.click(input());
    // Each label contains "town", including those that are added later, so this search shows the
    // same rows as the full list, but as matches of a text.
    if (which !== 'every town') await userEvent.keyboard('town');
    await page.settle();
    const current = () => page.find('.kx-listbox-drop .kx-focus');
    // Presses the arrow key 48 times in blocks of twelve, with pauses in which further rows can
    // load. The current row then lies beyond Town 40, with rows above and below it to change.
    for (let block = 0; block < 4; block++) {
      await userEvent.keyboard('{ArrowDown}'.repeat(12));
      await page.settle();
    }
    // Compares the label and the rounded position on the screen, so a row that stays current but
    // jumps by a few pixels also fails the test.
    const look = () => [current().textContent, Math.round(current().getBoundingClientRect().top)];
    const before = look();
    const row = towns.value.find(({ label }) => label === before[0]);
    expect(row?.value).toBeGreaterThan(40);
    // The changes build on each other. The first is below the current row. The second replaces two
    // rows above it with one. The third takes out index 80, by then Town 81, and inserts it at
    // index 10. The last makes the provider announce a refresh without any changed row.
    const changes = [
      () => towns.splice(60, 1, { value: 60, label: 'Town at the sea' }),
      () => towns.splice(3, 2, { value: 100, label: 'New town' }),
      () => towns.splice(10, 0, ...towns.splice(80, 1)),
      () => data.dispatchEvent(new DataProviderRefreshEvent()),
    ];
    for (const change of changes) {
      change();
      await page.settle();
      expect(look()).toEqual(before);
    }
    const expectedRows = towns.value.map(({ label }) => label);
    const focused = document.activeElement;
    // Scrolling to the last loaded row makes the list load the next ones. In the end, every row
    // must be there exactly once and in the order of the data, with the focus where it was.
    for (let block = 0; block < 4; block++) {
      rowAt(shownRows().length - 1).scrollIntoView();
      await page.look();
    }
    expect([shownRows(), document.activeElement]).toEqual([expectedRows, focused]);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(select.value).toBe(row?.value);
  },
);

it('only lets users choose rows without children', async () => {
  const tree = [
    { label: 'Open', value: 'O', children: rows.slice(0, 2) },
    { label: 'Closed', value: 'C', children: rows.slice(2) },
  ];
  const select = await show({ data: new ArrayTreeDataProvider<object>(tree, { keyAttributes: 'value' }) });
  await userEvent.click(input());
  await page.settle();
  const titles = [...document.querySelectorAll('.kx-listview-group-item')].map((title) => title.textContent);
  expect([titles, page.find('.kx-listview-item').textContent]).toEqual([['Open', 'Closed'], 'Analysis']);
  // The title of a group can be clicked but isn't an option, so the list stays open and the value
  // stays null.
  await userEvent.click(page.find('.kx-listview-group-item'));
  expect([isOpen(), select.value]).toEqual([true, null]);
  // Rows are counted across the groups: Analysis and Proposal belong to the first one, so index 2
  // is Won in the second.
  await userEvent.click(page.find('.kx-listview-item', 2));
  await page.settle();
  expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S3', 'Won']);
});

it('keeps its place in a tree whose rows are changed, added and removed', async () => {
  const towns = ['North', 'South', 'West'].map((label) => ({
    label,
    value: label,
    children: Array.from({ length: 20 }, (_none, at) => ({ label: `${label} ${at}`, value: `${label} ${at}` })),
  }));
  const tree = observableArray(towns);
  const data = new ArrayTreeDataProvider<object>(tree, { keyAttributes: 'value', textFilterAttributes: ['label'] });
  const select = await show({ data });
  await userEvent.click(input());
  // North, South and West all contain a "t", as do the labels of their rows, so the search leaves
  // out nothing.
  await userEvent.keyboard('t');
  await page.settle();
  // Index 30 lies after the 20 rows of North and 10 of South, which makes it South 10. The row is
  // looked up again each time, since rendering may replace its element.
  const findRow = () => document.querySelectorAll('.kx-listbox-drop .kx-listview-item')[30];
  findRow()?.scrollIntoView({ block: 'center' });
  await page.look();
  const look = () => [findRow()?.textContent, Math.round(findRow()?.getBoundingClientRect().top ?? 0)];
  const before = look();
  expect(before[0]).toBe('South 10');
  // Replaces the first row of each group with a new one. The groups keep their 20 rows, so South
  // 10 must still be at index 30 and at the same height.
  const change = ({ children, ...group }: (typeof towns)[number]) => {
    const added = { label: `New in ${group.label}`, value: `New in ${group.label}` };
    return { ...group, children: [added, ...children.slice(1)] };
  };
  tree.value = towns.map(change);
  await page.settle();
  expect([look(), shownRows().join().includes('New in North')]).toEqual([before, true]);
  const row = findRow();
  if (row) await userEvent.click(row);
  await page.settle();
  expect(select.value).toBe('South 10');
});

it('finds rows in groups on every level, and leaves out groups without matches', async () => {
  const tree = [
    { label: 'Open', value: 'O', children: [{ label: 'Early', value: 'E', children: rows.slice(0, 2) }] },
    { label: 'Closed', value: 'C', children: rows.slice(2) },
  ];
  const data = new ArrayTreeDataProvider<object>(tree, { keyAttributes: 'value', textFilterAttributes: ['label'] });
  const select = await show({ data });
  await userEvent.click(input());
  // Only Proposal matches, two levels down. Its groups Open and Early stay as titles, Closed
  // disappears, and the announced number counts rows but not groups.
  await userEvent.keyboard('pro');
  await page.settle();
  const titles = [...document.querySelectorAll('.kx-listview-group-item')].map((title) => title.textContent);
  expect([titles, page.find('.kx-listview-item').textContent]).toEqual([['Open', 'Early'], 'Proposal']);
  expect(page.find('.kx-listbox-liveregion').textContent).toBe('Matches: 1');
  await userEvent.keyboard('{Enter}');
  await page.settle();
  expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S2', 'Proposal']);
});

it('lets the application render the whole list', async () => {
  await page.bind(
    `<kx-select-single aria-label="Stage" data="[[data]]"><template slot="collectionTemplate" data-kx-as="list">
      <kx-list-view class="kx-select-results" aria-label="Stages" data="[[list.data]]" selected="[[list.selected]]"
        current-item="{{list.currentRow.rowKey}}" on-kx-item-action="[[list.handleRowAction]]">
        <template slot="itemTemplate" data-kx-as="row"><kx-bind-text value="[[row.data.label + '?']]"></kx-bind-text></template>
      </kx-list-view></template></kx-select-single>`,
    { data: createProvider() },
  );
  const select = page.find('kx-select-single');
  // The list of the application gets its data and selection from the field, and reports the
  // current row and the chosen one back. Typing, Enter and a click must therefore work as they do
  // with the built-in list.
  await userEvent.click(input());
  await userEvent.keyboard('o');
  await page.settle();
  expect(shownRows()).toEqual(['Proposal?', 'Won?']);
  await userEvent.keyboard('{Enter}');
  await page.settle();
  expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S2', 'Proposal']);
  await userEvent.click(input());
  await page.settle();
  // The earlier search "o" is over after the choice, so the reopened list has all three rows
  // again, and Won is the third.
  await userEvent.click(rowAt(2));
  await page.settle();
  expect([isOpen(), select.value, textOf(select)]).toEqual([false, 'S3', 'Won']);
});

describe('the value', () => {
  it.each([null, '', '(none)', 'unknown'])(
    'stays %j when the user only passes through the field, whatever the list contains',
    async (value) => {
      const select = await show({ data: [], value });
      // The row with an empty label is the tricky one. A field without text must not take it for a
      // match when the user leaves, nor replace an unknown value with null.
      const options = [{ label: '', value: '(none)' }, ...rows];
      for (const data of [createProvider(), createProvider([]), createProvider(options)]) {
        select.data = data;
        await page.settle();
        select.focus();
        await userEvent.tab();
      }
      expect([select.value, textOf(select), events]).toEqual([value, '', []]);
    },
  );

  it('shows its text when the list arrives, and the new text when the list changes', async () => {
    const select = await show({ data: [], value: 'S2' });
    // The value is known here but its label isn't, and the field shows this as loading until a
    // list supplies the row.
    await vi.waitUntil(() => select.classList.contains('kx-loading'));
    select.data = createProvider();
    await page.settle();
    expect([textOf(select), select.classList.contains('kx-loading')]).toEqual(['Proposal', false]);
    // The key stays S2 and only the label changes. The text follows, but no event is sent, because
    // the value is the same.
    select.data = createProvider([{ label: 'Offer', value: 'S2' }]);
    await page.settle();
    expect([textOf(select), select.valueItem?.data, events]).toEqual(['Offer', { label: 'Offer', value: 'S2' }, []]);
  });

  it('stays visible if a new list has no row for it, but counts as missing if its text is unknown', async () => {
    const select = await show({ value: 'S2', required: true });
    // Only Won is left in the new list. The field keeps the label it already knows for S2, and so
    // the required value still counts as present.
    select.data = createProvider(rows.slice(2));
    await page.settle();
    expect([select.value, textOf(select), await select.validate()]).toEqual(['S2', 'Proposal', 'valid']);
    select.value = 'unknown';
    await page.settle();
    expect([select.value, textOf(select), await select.validate()]).toEqual(['unknown', '', 'invalid']);
    // Supplies a label for a value that isn't in the list, which is enough to make the required
    // field valid again.
    select.valueItem = { key: 'unknown', data: { label: 'On hold' }, metadata: { key: 'unknown' } };
    await page.settle();
    expect([textOf(select), select.valid]).toEqual(['On hold', 'valid']);
    select.value = 'S3';
    await page.settle();
    expect([textOf(select), select.valid]).toEqual(['Won', 'valid']);
  });

  it("is cleared when its row is removed, but not when the row moves or can't be fetched", async () => {
    const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
    const source = observableArray(rows);
    const data = createProvider(source);
    const select = await show({ data, value: 'S1' });
    // Puts S1 at the end, so that the next change can take this very row out and insert it at the
    // front. A removal followed by an insertion at once must count as a move.
    source.value = rows.toReversed();
    await page.settle();
    // Removes the row first.
    source.unshift(...source.splice(-1, 1));
    await page.settle();
    expect(select.value).toBe('S1');
    vi.spyOn(data, 'fetchByKeys').mockRejectedValue(new Error('offline'));
    // All labels change while the lookup by key fails. The field keeps the old label and the
    // value, since a failed lookup doesn't prove that the row is gone.
    source.value = rows.map((row) => ({ ...row, label: `${row.label}!` }));
    await page.settle();
    expect([select.value, textOf(select)]).toEqual(['S1', 'Analysis']);
    // This time the row really is removed. The value is cleared and a warning logged, although
    // lookups still fail.
    source.value = rows.slice(1);
    await page.settle();
    expect([select.value, textOf(select), warn.mock.lastCall]).toEqual([
      null,
      '',
      ['Select: selected value removed from data provider'],
    ]);
  });

  it('follows a valueItem set by the application', async () => {
    const select = await show();
    const [, data] = rows;
    select.valueItem = { key: 'S2', data, metadata: { key: 'S2' } };
    await page.settle();
    expect([select.value, textOf(select)]).toEqual(['S2', 'Proposal']);
    // An item without data is refused with an error, and the previous item stays in place.
    expect(() => select.setProperty('valueItem', { key: 'S3', data: null, metadata: null })).toThrow('no data');
    expect(select.valueItem?.key).toBe('S2');
  });

  it("takes a listener's new value only when the user's choice is complete", async () => {
    const select = await show({ value: 'S1' });
    // The recording listener was added first, so `events` holds exactly one entry during the first
    // `valueChanged`. The condition keeps later events from setting the value again.
    select.addEventListener('valueChanged', () => events.length === 1 && select.setProperty('value', 'S3'));
    select.addEventListener('kxValueAction', () => events.push(`still ${select.value}`));
    await userEvent.click(input());
    await page.settle();
    await userEvent.click(rowAt(1));
    await page.settle();
    // The first two entries are the events of the user's choice, and the third was written during
    // `kxValueAction`. At that point the value is still S2, and S3 takes effect only afterwards.
    expect([events[2], select.value, textOf(select)]).toEqual(['still S2', 'S3', 'Won']);
  });

  it("can't be cleared if it is required", async () => {
    const select = await show({ value: 'S1', required: true });
    // Emptying a required field doesn't set the value to null. S1 stays as the value, while the
    // field remains empty and shows the message.
    await userEvent.clear(input());
    await userEvent.tab();
    await page.settle();
    expect([select.value, select.valid, textOf(select)]).toEqual(['S1', 'invalidShown', '']);
    expect(select.textContent).toContain('Enter a value.');
  });
});
