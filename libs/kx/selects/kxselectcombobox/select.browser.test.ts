/*
 * Tests the kx-select-one and kx-select-many elements in a real browser, with keyboard and pointer
 * input. Most tests show an element with the same four stages, act on it through `press` and
 * `click`, which wait until the page has settled, and then compare its value, the rows of its list
 * and the focus. The small helpers query the document on each call, so they stay right when the
 * list is opened, closed or rendered again. A provider that answers on demand covers what users do
 * while options are loading.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Config } from 'kxs/kxconfig';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxselectcombobox';

const page = useTestPage();
const stages = ['Analysis', 'Proposal', 'Won', 'Lost'];
/**
 * The values are S1 to S4 in the order of the stages. Only Won (S3) is disabled, so tests can
 * check that it's skipped.
 */
const options = stages.map((label, index) => ({ label, value: `S${index + 1}`, disabled: label === 'Won' }));
const createProvider = () => new ArrayDataProvider(options, { keyAttributes: 'value' });

/** Returns a provider whose first options arrive when `answer` is called. */
function createSlowProvider() {
  // The rows and their keys are parallel arrays, in the same order.
  const value = { data: options, metadata: options.map((option) => ({ key: option.value })) };
  const requests: (() => void)[] = [];
  let isAnswered = false;
  const next = () =>
    new Promise((resolve) => {
      const request = () => resolve({ value, done: true });
      // Requests made after the answer are resolved at once; otherwise they would wait forever, as
      // `answer` only goes through the earlier ones.
      if (isAnswered) request();
      else requests.push(request);
    });
  const fetchFirst = () => ({ [Symbol.asyncIterator]: () => ({ next }) });
  const answer = () => {
    isAnswered = true;
    for (const request of requests) request();
  };
  // Only `fetchFirst` is replaced. It ignores its parameters and returns all four options in one
  // go.
  return { slow: Object.assign(createProvider(), { fetchFirst }), answer };
}

const field = () => page.find('.kx-select-chosen');
const text = () => page.find('input').value;
/**
 * Undefined while the list is closed, unlike `text`, which reads the field itself.
 */
const searchText = () => document.querySelector<HTMLInputElement>('.kx-listbox-drop input')?.value;
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;
/**
 * `textContent` joins the parts of a label, so a row reads "Analysis" even while "An" is
 * highlighted in an element of its own.
 */
const shownRows = () => [...document.querySelectorAll('.kx-listbox-drop [role=option]')].map((row) => row.textContent);
const chosenRows = () =>
  [...document.querySelectorAll('.kx-listbox-drop [aria-selected=true]')].map((row) => row.textContent);
/**
 * Finds the row by its position among the shown ones, so the label has to be in the list at the
 * time of the call.
 */
const row = (label: string) => page.find('.kx-listbox-drop [role=option]', shownRows().indexOf(label));
const entries = () => [...document.querySelectorAll('.kx-select-selected-choice bdi')].map((each) => each.textContent);
/**
 * Reduces each violation to its rule and first element, so that a failed comparison with an empty
 * array tells what is wrong.
 */
const findViolations = async () =>
  (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
    ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
  );

/**
 * Tests with unanswered requests call `userEvent` directly instead, and let the page settle only
 * after `answer`.
 */
async function press(keys: string) {
  await userEvent.keyboard(keys);
  await page.settle();
}

async function click(element: HTMLElement) {
  await userEvent.click(element);
  await page.settle();
}

const showOne = (properties: Partial<HTMLElementTagNameMap['kx-select-one']> = {}) =>
  page.show('<kx-select-one label-hint="Stage"></kx-select-one>', { options: createProvider(), ...properties });
const showMany = (properties: Partial<HTMLElementTagNameMap['kx-select-many']> = {}) =>
  page.show('<kx-select-many label-hint="Stages"></kx-select-many>', { options: createProvider(), ...properties });

// Ends the phone mode of the first group, so that the later tests run with the real render mode.
afterEach(() => vi.restoreAllMocks());

describe('on a phone', () => {
  beforeEach(() => vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone'));

  it('fills the screen with the list, where taps select and deselect options', async () => {
    const select = await showMany({ value: ['S2'] });
    await click(field());
    const { width, height } = page.find('.kx-listbox-drop').getBoundingClientRect();
    expect([width, height]).toEqual([document.documentElement.clientWidth, innerHeight]);
    // On a phone, the focus goes to the drop-down itself and not to its search field.
    expect([document.activeElement, await findViolations()]).toEqual([page.find('.kx-listbox-drop'), []]);
    await click(row('Analysis'));
    await click(row('Proposal'));
    await click(row('Lost'));
    // S2 was chosen at first, so the tap on Proposal removed it, while the other two taps added S1
    // and S4. The list stays open for further taps.
    expect([select.value, chosenRows(), isOpen()]).toEqual([['S1', 'S4'], ['Analysis', 'Lost'], true]);
    await click(page.find('.kx-searchselect-back-button'));
    expect([entries(), isOpen(), document.activeElement]).toEqual([['Analysis', 'Lost'], false, field()]);
  });

  it('can be closed while its options are loading', async () => {
    const { slow, answer } = createSlowProvider();
    await showOne({ options: slow });
    await userEvent.click(field());
    await vi.waitUntil(isOpen);
    expect([document.activeElement, await findViolations()]).toEqual([page.find('.kx-listbox-drop'), []]);
    await userEvent.keyboard('{Escape}');
    expect([isOpen(), document.activeElement]).toEqual([false, field()]);
    // The options arrive after the list was closed and must not open it again.
    answer();
    await page.settle();
    expect(isOpen()).toBe(false);
  });

  it('shows the letters of an external keyboard in the search field', async () => {
    await showOne();
    await userEvent.tab();
    await press('an');
    expect([shownRows(), searchText()]).toEqual([['Analysis'], 'an']);
  });

  it('keeps locked values, and values that are not in its list', async () => {
    const valueOptions = [
      { value: 'S1', label: 'Analysis', locked: true },
      { value: 'gone', label: 'Gone' },
    ];
    const select = await showMany({ valueOptions });
    await click(field());
    await click(row('Analysis'));
    // The tap leaves Analysis chosen because it's locked. The other value has no row, so it's
    // missing from the chosen rows but not from the value.
    expect([select.value, chosenRows()]).toEqual([['S1', 'gone'], ['Analysis']]);
    await click(page.find('.kx-searchselect-back-button'));
    const native = await showMany({ valueOptions, renderMode: 'native' });
    await userEvent.selectOptions(page.find('select', document.querySelectorAll('select').length - 1), ['Proposal']);
    await page.settle();
    // The browser's list can only report its own options, yet the value without an option has to
    // survive, with the new one added at the end.
    expect(native.value).toEqual(['S1', 'gone', 'S2']);
  });

  it('closes after a tap if only one option can be chosen', async () => {
    const select = await showOne({ value: 'S2' });
    await click(field());
    await click(row('Analysis'));
    // The value option has just these two members: `toEqual` would fail if `disabled: false` were
    // copied from the row.
    expect([select.value, select.valueOption, text(), isOpen()]).toEqual([
      'S1',
      { value: 'S1', label: 'Analysis' },
      'Analysis',
      false,
    ]);
  });
});

describe('with a keyboard', () => {
  it('skips disabled options, and searches for typed text', async () => {
    const select = await showOne({ value: 'S2' });
    await userEvent.tab();
    // The leading space is a key press that opens the list at Proposal. The arrow key then passes
    // over Won, which is disabled, and stops at Lost.
    await press(' {ArrowDown}');
    const current = page.find(`#${field().getAttribute('aria-activedescendant')}`);
    expect([current.textContent, await findViolations()]).toEqual(['Lost', []]);
    await press('{Enter}');
    expect([select.value, isOpen()]).toEqual(['S4', false]);
    await press('an');
    expect([shownRows(), searchText()]).toEqual([['Analysis'], 'an']);
    // Without search text, all options are back, including the disabled one.
    await press('{Backspace}{Backspace}');
    expect(shownRows()).toEqual(stages);
    await press('an');
    await press('{Enter}');
    expect([select.value, isOpen(), document.activeElement]).toEqual(['S1', false, field()]);
  });

  it('opens its list with Enter, and closes it again if nothing was chosen', async () => {
    await showOne();
    const states: boolean[] = [];
    // The last Enter finds no current option, so it closes the list without choosing anything.
    for (const keys of ['{Tab}', '{Enter}', '{Enter}']) {
      await press(keys);
      states.push(isOpen());
    }
    expect(states).toEqual([false, true, false]);
  });

  it('moves typed text to the search field, even if the options change while they are loading', async () => {
    const { slow, answer } = createSlowProvider();
    await showOne({ options: slow });
    await userEvent.tab();
    // The space belongs to the typed text here, as it follows other letters, and Backspace removes
    // only the "y".
    await userEvent.keyboard('an y{Backspace}x');
    await expect.poll(searchText).toBe('an x');
    slow.dispatchEvent(new DataProviderRefreshEvent());
    // Leaves time for the refresh to take effect while the first options are still on their way.
    await new Promise((resolve) => setTimeout(resolve, 300));
    answer();
    await page.settle();
    expect([searchText(), document.activeElement]).toEqual(['an x', page.find('.kx-listbox-drop input')]);
  });

  it('chooses the first match when it arrives after Enter, even if the user has moved on', async () => {
    const { slow, answer } = createSlowProvider();
    const select = await showOne({ options: slow });
    await userEvent.tab();
    // Enter and Tab are both pressed before there is any option. The choice has to be remembered
    // until the answer comes.
    await userEvent.keyboard('an{Enter}{Tab}');
    answer();
    await page.settle();
    expect([select.value, text(), isOpen()]).toEqual(['S1', 'Analysis', false]);
  });

  it('shows a search field only for long lists', async () => {
    // The number of options has to exceed the minimum: four options don't with a minimum of 4, but
    // do with 3.
    await showOne({ minimumResultsForSearch: 4 });
    const isSearchShown = () => page.find('.kx-searchselect-filter').checkVisibility();
    await click(field());
    expect(isSearchShown()).toBe(false);
    await press('{Escape}');
    page.find('kx-select-one').minimumResultsForSearch = 3;
    await click(field());
    expect(isSearchShown()).toBe(true);
  });

  // The search field stays as it was when the list opened. With a minimum of 4, five options show
  // it and four don't; adding or removing it later would move the rows under the user's pointer.
  it.each([
    [5, 4, true],
    [4, 5, false],
  ])('keeps its options in place if their number changes from %i to %i', async (before, after, isSearchShown) => {
    const towns = Array.from({ length: 5 }, (_none, value) => ({ value, label: `Town ${value}` }));
    const rows = observableArray(towns.slice(0, before));
    const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });
    await showOne({ minimumResultsForSearch: 4, maximumResultCount: 4, options });
    await click(field());
    const { top } = row('Town 1').getBoundingClientRect();
    // The first option gets a new label but keeps its value, so the test can tell when the new
    // rows have been rendered.
    rows.value = towns.slice(0, after).with(0, { value: 0, label: 'Changed' });
    await vi.waitUntil(() => shownRows()[0] === 'Changed');
    expect(row('Town 1').getBoundingClientRect().top).toBe(top);
    expect(page.find('.kx-searchselect-filter').checkVisibility()).toBe(isSearchShown);
  });

  it('clears its value when the user chooses the placeholder, unless a value is required', async () => {
    const select = await showOne({ value: 'S2', placeholder: 'Any stage' });
    await click(field());
    await click(row('Any stage'));
    expect([select.value, text()]).toEqual([null, '']);
    select.required = true;
    await click(field());
    // A required value can't be cleared, so the placeholder is no longer offered as a row.
    expect(shownRows()).toEqual(stages);
  });
});

it('keeps a value without an option, and shows its text when the option arrives', async () => {
  const select = await showOne({ value: 'S3', options: [] });
  const onEvent = vi.fn();
  select.addEventListener('valueChanged', onEvent);
  expect([select.value, text()]).toEqual(['S3', '']);
  // The new rows use other member names, so the text can only be found once the keys are set as
  // well.
  select.options = [{ code: 'S3', name: 'Won' }];
  select.optionsKeys = { value: 'code', label: 'name' };
  await page.settle();
  // The value itself was S3 all along, so no change may be reported.
  expect([select.value, text(), onEvent.mock.calls]).toEqual(['S3', 'Won', []]);
});

it('chooses the pressed option, even if the options change before the user releases it', async () => {
  const source = observableArray(options);
  const select = await showOne({ options: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await click(field());
  // Adds a row at the top during the press, which moves Analysis to where Proposal was.
  row('Proposal').addEventListener('pointerdown', () => {
    source.value = [{ label: 'New', value: 'S0', disabled: false }, ...options];
  });
  // The delay between press and release leaves time to render the changed options.
  await userEvent.click(row('Proposal'), { delay: 100 });
  await page.settle();
  expect([select.value, text(), isOpen()]).toEqual(['S2', 'Proposal', false]);
});

it('chooses the option that the user has seen at the place of the press, even if others have just moved it', async () => {
  const source = observableArray(options);
  const select = await showOne({ options: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await click(field());
  await page.look();
  // Measured before the change: the click below lands where Proposal was, although Analysis is
  // there by then.
  const { left, top } = row('Proposal').getBoundingClientRect();
  source.value = [{ label: 'New', value: 'S0', disabled: false }, ...options];
  await vi.waitUntil(() => shownRows()[0] === 'New');
  await clickAt(left + 20, top + 10);
  await page.settle();
  expect([select.value, text(), isOpen()]).toEqual(['S2', 'Proposal', false]);
});

it('keeps the scroll position and the current option of its list when options change', async () => {
  const towns = Array.from({ length: 120 }, (_, index) => ({ value: index, label: `Town ${index}` }));
  const source = observableArray(towns);
  await showOne({ options: new ArrayDataProvider(source, { keyAttributes: 'value' }) });
  await click(field());
  await press('{ArrowDown}{ArrowDown}');
  const list = page.find('.kx-listbox-results');
  list.scrollTop = list.scrollHeight;
  // Rows are rendered in blocks of 50, so scrolling to the end of the first block adds a second
  // one.
  await expect.poll(() => shownRows().length).toBe(100);
  list.scrollTop = row('Town 90').offsetTop;
  const placeOfRow = () => Math.round(row('Town 90').getBoundingClientRect().top);
  const place = placeOfRow();
  // One town is added at the front and the last is dropped. Everything moves down by a row, so the
  // scroll position has to change for Town 90 to stay in place.
  source.value = [{ value: -1, label: 'New town' }, ...towns.slice(0, -1)];
  await page.settle();
  expect([placeOfRow(), page.find('.kx-hover').textContent]).toEqual([place, 'Town 1']);
  // The uppermost visible option moves out of view.
  list.scrollTop = row('Town 88').offsetTop;
  const placeBeforeMove = placeOfRow();
  // Town 88 was at the top and goes to the end of the list, so the position has to be kept by the
  // rows after it.
  source.value = [...towns.filter(({ value }) => value !== 88), ...towns.slice(88, 89)];
  await page.settle();
  // The places are rounded to whole pixels, so a small difference is allowed.
  expect(Math.abs(placeOfRow() - placeBeforeMove)).toBeLessThan(2);
});

it('opens the list after a tap on the label that the browser has moved to the nearest entry', async () => {
  await page.show('<kx-select-many label-hint="Stages"></kx-select-many>', {
    options: createProvider(),
    value: ['S1', 'S2'],
  });
  page.find('label').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // The press began on the label, so this click must open the list and not remove the entry. The
  // click further below, made on the button itself, does remove it.
  page.find('.kx-select-clear-entry').click();
  await page.settle();
  expect([entries(), isOpen()]).toEqual([['Analysis', 'Proposal'], true]);
  await press('{Escape}');
  await click(page.find('label'));
  expect(isOpen()).toBe(true);
  await press('{Escape}');
  await click(page.find('.kx-select-clear-entry'));
  expect(entries()).toEqual(['Proposal']);
});

it('counts a required value as missing if its text is unknown', async () => {
  const select = await showOne({ value: 'S9', required: true });
  // The value is set, but no option gives it a text, so the user would see an empty field.
  expect([text(), await select.validate()]).toEqual(['', 'invalid']);
  select.valueOption = { value: 'S9', label: 'On hold' };
  await page.settle();
  expect([text(), select.valid]).toEqual(['On hold', 'valid']);
  select.options = new ArrayDataProvider([{ label: 'Paused', value: 'S9' }], { keyAttributes: 'value' });
  await page.settle();
  // The label from the provider replaces the one given with the value option, while the value
  // stays the same.
  expect([text(), await select.validate(), select.value]).toEqual(['Paused', 'valid', 'S9']);
});

it('finds its parts by sub-id, and the sub-ids of its parts', async () => {
  const select = await showMany({ value: ['S2'] });
  await click(field());
  const locators = [
    { subId: 'kx-select-input' },
    { subId: 'kx-select-chosen' },
    { subId: 'kx-select-arrow' },
    { subId: 'kx-select-remove', value: 'S2' },
    { subId: 'kx-listitem', value: 'S4' },
  ];
  const nodes = locators.map((locator) => select.getNodeBySubId(locator));
  // Goes from locator to node and back, so each part has to give exactly the locator that found
  // it.
  expect(nodes.map((node) => node && select.getSubIdByNode(node))).toEqual(locators);
  // The index starts at 0 and includes disabled options, so 3 is the last stage.
  expect(select.getNodeBySubId({ subId: 'kx-listbox-result-label', index: 3 })?.textContent).toBe('Lost');
});

it('reads its options from elements in the page', async () => {
  const group = '<kx-optgroup label="Closed" disabled><kx-option value="won">Won</kx-option></kx-optgroup>';
  await page.show(`<kx-select-one value="open"><kx-option value="open">Open</kx-option>${group}</kx-select-one>`);
  expect(text()).toBe('Open');
  await click(field());
  // Won is disabled only through its group.
  expect([shownRows(), row('Won').ariaDisabled]).toEqual([['Open', 'Won'], 'true']);
  await press('{Escape}');
  const added = Object.assign(document.createElement('kx-option'), { value: 'lost', textContent: 'Lost' });
  page.find('kx-select-one').append(added);
  page.find('kx-select-one').value = 'lost';
  await page.settle();
  expect(text()).toBe('Lost');
  // Changes the text node in place, without adding or removing any element, and the field has to
  // follow.
  if (added.firstChild) added.firstChild.nodeValue = 'Given up';
  await expect.poll(text).toBe('Given up');
  // Here the options are the items of a list elsewhere in the page, found by its id.
  await page.show(
    '<div><ul id="towns" hidden><li kx-data-value="c">Cork</li></ul><kx-select-one value="c" list="towns"></kx-select-one></div>',
  );
  expect(text()).toBe('Cork');
});

it("the arrow keys also reach the application's actions above the options", async () => {
  const header = '<ul class="kx-listbox-header"><li><button type="button">Add a stage</button></li></ul>';
  await page.show(`<kx-select-one label-hint="Stage">${header}</kx-select-one>`, { options: createProvider() });
  const pressed = vi.fn();
  page.find('.kx-listbox-header button').addEventListener('click', pressed);
  const current = () => document.getElementById(field().getAttribute('aria-activedescendant') ?? '')?.textContent;
  await click(field());
  const currentLabels = [];
  for (const key of ['{ArrowDown}', '{ArrowDown}', '{ArrowUp}', '{ArrowUp}', '{ArrowDown}']) {
    await press(key);
    currentLabels.push(current());
  }
  // The action and the options form one ring: moving up from the action leads to the last option,
  // and moving down from there leads back to the action.
  expect(currentLabels).toEqual(['Add a stage', 'Analysis', 'Add a stage', 'Lost', 'Add a stage']);
  expect(await findViolations()).toEqual([]);
  await press('{Enter}');
  expect([pressed.mock.calls.length, isOpen()]).toEqual([1, false]);
});

it("uses the browser's list if the application asks for it", async () => {
  const select = await showOne({ renderMode: 'native', value: 'gone' });
  const list = page.find('select');
  // A value without an option is kept, while the browser's list has nothing selected.
  expect([select.value, list.selectedIndex, await findViolations()]).toEqual(['gone', -1, []]);
  list.click();
  await page.settle();
  expect(isOpen()).toBe(false);
  await userEvent.selectOptions(list, 'Proposal');
  await page.settle();
  expect([select.value, text(), list.selectedIndex]).toEqual(['S2', 'Proposal', 1]);
  const { slow, answer } = createSlowProvider();
  select.options = slow;
  select.options = [{ value: 'new', label: 'New' }];
  // The answer belongs to options that have been replaced by now, so it must not overwrite the
  // newer ones.
  answer();
  await page.settle();
  expect(list.textContent).toBe('New');
});
