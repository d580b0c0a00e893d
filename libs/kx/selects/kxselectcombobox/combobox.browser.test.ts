/*
 * Runs the two combobox elements and a search widget in a real browser, types and clicks as a user
 * would, and compares values, entries, list rows and change events. The helpers at the top read
 * the page afresh on each call, because the list and the entries change during a test. Most tests
 * show an element, give it a provider, click the input to open the list, press keys, let the page
 * settle and then check everything in one array. Several tests replace the provider's `fetchFirst`
 * to delay, reorder or reject answers, since much of the behavior concerns options that arrive
 * after the user has gone on.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { Logger } from 'kxs/kxlogger';
import { observable } from 'kxs/kxobservable';
import { InputSearchChoice } from 'kxs/kxselectcombobox';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const towns = ['Ballymore', 'Cork', 'Dunmore East', 'Limerick', 'Little Island', 'Mallow', 'Tralee'];
/**
 * Values are numbered from one in the order of the towns, so Cork is T2, Limerick T4, Little
 * Island T5 and Mallow T6. The tests rely on these numbers, so a new town belongs at the end.
 */
const options = towns.map((label, index) => ({ label, value: `T${index + 1}` }));
/**
 * Returns a new provider per call, because tests overwrite its methods and dispatch events on it.
 */
const createProvider = () => new ArrayDataProvider(options, { keyAttributes: 'value' });

/** Only accepts capital letters, and converts them to lowercase. */
const converter = {
  parse(text: string) {
    // "SLIGO" passes and becomes "sligo", while "sligo" differs from its uppercase form and is
    // rejected.
    if (text !== text.toUpperCase()) throw new Error('Use capital letters');
    return text.toLowerCase();
  },
  // Supplies the label of a typed value: the stored "sligo" is shown as "SLIGO".
  format: (value: unknown) => String(value).toUpperCase(),
};

/**
 * Delays each answer by 200 ms, so that keys pressed right after typing arrive before the options
 * do.
 */
function createSlowProvider() {
  const provider = createProvider();
  // Must be read before the method is replaced below. Otherwise the replacement would call itself
  // without end.
  const { fetchFirst } = provider;
  const next = async (iterator: AsyncIterator<unknown>) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    return iterator.next();
  };
  return Object.assign(provider, {
    getCapability: () => null,
    fetchFirst(parameters: object) {
      // The method was taken off its object, so `call` gives it back its `this`.
      const iterator = fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => next(iterator) }) };
    },
  });
}

const input = () => page.find('input');
const text = () => page.find('input').value;
const shownRows = () => [...document.querySelectorAll('.kx-listbox-drop [role=option]')].map((row) => row.textContent);
/**
 * Includes entries that are still waiting for their option, so this list can be longer than the
 * element's value.
 */
const entries = () =>
  [...document.querySelectorAll('.kx-combobox-selected-choice bdi')].map((each) => each.textContent);
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;
/**
 * Returns the rule and the first offending element as text, so that a failed comparison with an
 * empty array shows what is wrong.
 */
const findViolations = async () =>
  (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
    ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
  );

/**
 * Waits for the page after the keys. Tests that need the state before an answer arrives call
 * `userEvent.keyboard` directly instead.
 */
async function press(keys: string) {
  await userEvent.keyboard(keys);
  await page.settle();
}

let events: string[];
beforeEach(() => {
  events = [];
});
// Undoes the spies on `Logger.warn`, which would otherwise stay silenced in later tests.
afterEach(() => vi.restoreAllMocks());

/**
 * Adds each event as its name and its new value in one string, so that a single comparison covers
 * order, number and content. The tests call it after the element is shown, which keeps the setup
 * out of the list.
 */
function recordEvents(element: HTMLElement) {
  for (const type of ['valueChanged', 'valueOptionsChanged', 'valueOptionChanged']) {
    element.addEventListener(type, (event) => {
      if (event instanceof CustomEvent) events.push(`${type} ${JSON.stringify(event.detail.value)}`);
    });
  }
}

describe('with several values', () => {
  // The given properties come last in the spread, so a test can also replace the default provider.
  // The list has been opened by the click when this returns.
  async function show(properties: Partial<HTMLElementTagNameMap['kx-combobox-many']> = {}) {
    const markup = '<kx-combobox-many label-hint="Towns" maximum-result-count="3"></kx-combobox-many>';
    const combobox = await page.show(markup, { options: createProvider(), ...properties });
    recordEvents(combobox);
    await userEvent.click(input());
    await page.settle();
    return combobox;
  }

  it('suggests a few options while the user types, and adds the pressed one', async () => {
    const combobox = await show({ value: ['T6'] });
    // The trailing space is trimmed before the search. Five towns contain an "l", but Mallow is
    // already chosen and the maximum is three, so Tralee is left out and the message asks for more
    // letters.
    await press('l ');
    expect(shownRows()).toEqual(['Ballymore', 'Limerick', 'Little Island']);
    expect(page.find('.kx-listbox-filter-message-box').textContent).toBe('Type more to see other matches');
    expect(await findViolations()).toEqual([]);
    await page.look();
    // Index 1 is the second row, Limerick, whose value T4 goes after the existing T6.
    await userEvent.click(page.find('.kx-listbox-drop [role=option]', 1));
    await page.settle();
    expect([combobox.value, entries(), text(), isOpen()]).toEqual([['T6', 'T4'], ['Mallow', 'Limerick'], '', false]);
    expect(events).toEqual([
      'valueOptionsChanged [{"value":"T6","label":"Mallow"},{"value":"T4","label":"Limerick"}]',
      'valueChanged ["T6","T4"]',
    ]);
  });

  // A repeated value is dropped and the order is kept. Sligo isn't an option, so its value also
  // serves as its label. An empty string gives no values rather than one empty value.
  it.each([
    ['T2,Sligo,T2', ['T2', 'Sligo'], ['Cork', 'Sligo']],
    ['', [], []],
  ])('splits "%s" into several values', async (text, value, labels) => {
    const combobox = await show();
    Object.assign(combobox, { value: text });
    await page.settle();
    expect([combobox.value, entries()]).toEqual([value, labels]);
  });

  it('accepts typed values, and finds options by their labels, ignoring case', async () => {
    // Every character of the separator counts on its own, so both the comma and the semicolon end
    // a text.
    const combobox = await show({ separator: ',;' });
    // "Galway" is committed at the semicolon and " CORK" at the comma, where trimming and ignoring
    // case lead to T2. The last space is dropped, which leaves the field empty.
    await press('Galway; CORK, ');
    expect([combobox.value, text()]).toEqual([['Galway', 'T2'], '']);
    // Leaving the field with "galway" adds nothing, because it differs from an existing entry only
    // in case.
    await press('Sligo{Enter}galway{Tab}');
    expect([combobox.value, entries(), isOpen()]).toEqual([
      ['Galway', 'T2', 'Sligo'],
      ['Galway', 'Cork', 'Sligo'],
      false,
    ]);
  });

  it('lets users remove entries with the keyboard, except locked ones', async () => {
    const valueOptions = ['Cork', 'Mallow', 'Tralee'].map((label, index) => ({
      label,
      value: label,
      locked: index === 0,
    }));
    const combobox = await show({ valueOptions });
    const focused = () => document.querySelector('.kx-combobox-selected-choice.kx-focus bdi')?.textContent;
    // The first Backspace deletes the "x" and no entry. With the field empty, the arrow then moves
    // to the last entry.
    await press('x{Backspace}{ArrowLeft}');
    expect([focused(), page.find('.kx-combobox-description').textContent]).toEqual([
      'Tralee',
      'Tralee. Press Backspace to remove.',
    ]);
    await press('{Backspace}');
    expect([combobox.value, focused()]).toEqual([['Cork', 'Mallow'], 'Mallow']);
    // Two removing keys are pressed but only Mallow goes. Cork is locked and stays, and no entry
    // is highlighted afterwards.
    await press('{ArrowLeft}{Delete}{Backspace}');
    expect([combobox.value, focused()]).toEqual([['Cork'], undefined]);
  });

  it('mirrors the arrow keys in right-to-left languages', async () => {
    // The direction belongs to the whole document, so it's restored in `finally`. A failed check
    // would otherwise turn the later tests around.
    document.documentElement.dir = 'rtl';
    try {
      const combobox = await show({ value: ['T1', 'T2'] });
      // The left arrow points away from the entries here, so the first Delete removes nothing. Two
      // right arrows then go past T2 to T1, which the second Delete removes. Without mirroring,
      // the first two keys would already remove T2.
      await press('{ArrowLeft}{Delete}{ArrowRight}{ArrowRight}{Delete}');
      expect(combobox.value).toEqual(['T2']);
    } finally {
      document.documentElement.dir = 'ltr';
    }
  });

  it('converts only typed values, and keeps a rejected text so that the user can correct it', async () => {
    // The initial T1 must not go through `parse`, which would turn it into "t1".
    const combobox = await show({ converter, value: ['T1'] });
    await press('sligo{Enter}');
    expect([combobox.value, text(), combobox.valid]).toEqual([['T1'], 'sligo', 'invalidShown']);
    // Validating tries to commit the remaining text again, so it's rejected a second time.
    expect(await combobox.validate()).toBe('invalid');
    // Enter isn't pressed after this text. `validate` commits it by itself, storing the parsed
    // "sligo" under the label "SLIGO".
    await userEvent.fill(input(), 'SLIGO');
    expect(await combobox.validate()).toBe('valid');
    expect([combobox.value, entries(), text()]).toEqual([['T1', 'sligo'], ['Ballymore', 'SLIGO'], '']);
    await press('sligo{Enter}');
    combobox.reset();
    expect([text(), combobox.valid]).toEqual(['', 'valid']);
    await press('sligo{Enter}');
    // Leaving with an empty field commits no new value, but the unchanged list is chosen once more
    // because the field is invalid. That removes the error of the rejected text.
    await userEvent.clear(input());
    await press('{Tab}');
    expect([combobox.value, combobox.valid]).toEqual([['T1', 'sligo'], 'valid']);
  });

  it('reports each change once, even if bindings write it back', async () => {
    // Both properties are bound in both directions, so a change by the user reaches the
    // observables and may return to the element from there.
    const data = { value: observable(['T1']), options: observable([{ value: 'T1', label: 'Ballymore' }]) };
    const view = '<kx-combobox-many value="{{value.value}}" value-options="{{options.value}}"></kx-combobox-many>';
    await page.bind(view, data);
    recordEvents(page.find('kx-combobox-many'));
    await userEvent.click(input());
    await press('Sligo{Enter}');
    expect([data.value.value, data.options.value.at(-1)]).toEqual([
      ['T1', 'Sligo'],
      { value: 'Sligo', label: 'Sligo' },
    ]);
    expect(events.map((each) => each.split(' ')[0])).toEqual(['valueOptionsChanged', 'valueChanged']);
    // Only the value is written here, and the options have to follow. No provider knows T9, so the
    // label is the value itself.
    data.value.value = ['T9'];
    await page.settle();
    expect([entries(), data.options.value]).toEqual([['T9'], [{ value: 'T9', label: 'T9' }]]);
  });
});

describe('with one value', () => {
  async function show(properties: Partial<HTMLElementTagNameMap['kx-combobox-one']> = {}) {
    const markup = '<kx-combobox-one label-hint="Town"></kx-combobox-one>';
    const combobox = await page.show(markup, { options: createProvider(), ...properties });
    recordEvents(combobox);
    await userEvent.click(input());
    await page.settle();
    return combobox;
  }

  it('accepts an option or a typed value, and clears its value when the user deletes the text', async () => {
    const combobox = await show({ value: 'T2' });
    // The text of a chosen option isn't a search until the user edits it, so all seven rows are
    // shown and not just Cork.
    expect([text(), shownRows().length]).toEqual(['Cork', 7]);
    // "li" matches Limerick and Little Island, and the second arrow press reaches the latter, T5.
    await userEvent.fill(input(), 'li');
    await press('{ArrowDown}{ArrowDown}{Enter}');
    expect([combobox.value, text(), isOpen()]).toEqual(['T5', 'Little Island', false]);
    // With nothing to choose, Enter submits the form or saves the table row around the field.
    const pressed = vi.fn(({ defaultPrevented }: Event) => defaultPrevented);
    // The event bubbles up to the host after the field has handled it, so the spy returns whether
    // the field prevented the default action. With `once`, the later keys aren't recorded.
    page.host.addEventListener('keydown', pressed, { once: true });
    await press('{Enter}');
    expect(pressed).toHaveReturnedWith(false);
    await userEvent.fill(input(), 'Sligo');
    await press('{Tab}');
    expect([combobox.value, combobox.valueOption]).toEqual(['Sligo', { value: 'Sligo', label: 'Sligo' }]);
    await userEvent.clear(input());
    await press('{Tab}');
    expect([combobox.value, combobox.valueOption, text()]).toEqual([null, null, '']);
  });

  it('shows all options when the user clears the text, and options that arrive later', async () => {
    const combobox = await show({ value: 'T2' });
    await userEvent.clear(input());
    await page.settle();
    expect(shownRows()).toEqual(towns);
    // Without options the list closes, but the field remembers that it's waiting. As the input
    // still has the focus, the next assignment opens the list again.
    combobox.options = [];
    await page.settle();
    expect(isOpen()).toBe(false);
    combobox.options = options.slice(0, 2);
    await page.settle();
    expect(shownRows()).toEqual(['Ballymore', 'Cork']);
  });

  it('shows and chooses the matches, even if the options change faster than they arrive', async () => {
    const provider = createProvider();
    const { fetchFirst } = provider;
    // An answer takes 100 ms while a refresh comes every 30 ms, so new refreshes arrive before the
    // previous request has been answered.
    const fetchSlowly: typeof fetchFirst = (parameters) => {
      const iterator = fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      const next = () => new Promise<void>((resolve) => setTimeout(resolve, 100)).then(() => iterator.next());
      return { [Symbol.asyncIterator]: () => ({ next }) };
    };
    const combobox = await page.show('<kx-combobox-one label-hint="Town"></kx-combobox-one>', {
      options: Object.assign(provider, { fetchFirst: fetchSlowly }),
    });
    const timer = setInterval(() => provider.dispatchEvent(new DataProviderRefreshEvent()), 30);
    await userEvent.click(input());
    await vi.waitUntil(isOpen);
    // The arrow key waits for the matches.
    await userEvent.keyboard('li{ArrowDown}');
    // The arrow was pressed before these two rows existed, yet it has to select the first one,
    // Limerick, so Enter gives T4.
    await vi.waitUntil(() => shownRows().length === 2);
    clearInterval(timer);
    await press('{Enter}');
    expect(combobox.value).toBe('T4');
  });

  it('ignores options that arrive for an earlier text, or after the list has closed', async () => {
    const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
    const provider = createProvider();
    // Holds one function per request, in the order of the requests. Calling it delivers that
    // answer, so the test decides which one arrives first.
    const answers: (() => void)[] = [];
    const fetchFirst = (parameters: object) => {
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      const next = () => new Promise((resolve) => answers.push(() => resolve(iterator.next())));
      return { [Symbol.asyncIterator]: () => ({ next }) };
    };
    await page.show('<kx-combobox-one label-hint="Town"></kx-combobox-one>', {
      options: Object.assign(provider, { fetchFirst }),
    });
    await userEvent.click(input());
    await userEvent.keyboard('co');
    // The three requests are for the empty text on opening, for "c" and for "co".
    await vi.waitUntil(() => answers.length === 3);
    // The newest request is answered first. The two older answers contain more towns, for example
    // Limerick for "c", and must not replace the single row.
    answers[2]?.();
    await vi.waitUntil(() => shownRows().length > 0);
    answers[1]?.();
    answers[0]?.();
    await page.settle();
    expect(shownRows()).toEqual(['Cork']);
    // A progress circle would move the options while they're being renewed.
    provider.dispatchEvent(new DataProviderRefreshEvent());
    await vi.waitUntil(() => answers.length === 4);
    // Leaves the renewal unanswered long enough for a progress circle to appear if there were one.
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(document.querySelector('kx-progress-circle')).toBeNull();
    answers[3]?.();
    await page.settle();
    // The option selected by the arrow key doesn't match the longer text.
    await userEvent.keyboard('{ArrowDown}x{Enter}');
    await vi.waitUntil(() => answers.length === 5);
    answers[4]?.();
    await page.settle();
    expect([page.find('kx-combobox-one').value, isOpen(), warn.mock.calls]).toEqual(['cox', false, []]);
  });
});

// Without an arrow key, Enter takes the text as typed, so "li" stays "li". In the third row,
// typing "i" discards the selection made for "l", so one more arrow selects the first match, T4,
// and not the second. A Tab after Enter must not report the change again.
it.each([
  ['kx-combobox-one', 'li{ArrowDown}{Enter}{Tab}', 'T4'],
  ['kx-combobox-one', 'li{ArrowDown}{ArrowDown}{Enter}', 'T5'],
  ['kx-combobox-one', 'l{ArrowDown}i{ArrowDown}{Enter}', 'T4'],
  ['kx-combobox-one', 'li{Enter}', 'li'],
  ['kx-combobox-one', 'xyz{ArrowDown}{Enter}{Tab}', 'xyz'],
  ['kx-combobox-many', 'li{ArrowDown}{Enter}{Tab}', ['T4']],
  ['kx-combobox-many', 'xyz{ArrowDown}{Enter}{Tab}', ['xyz']],
])('in a %s, "%s" chooses %j, even if the options arrive later', async (tag, keys, value) => {
  const combobox: HTMLElement = await page.show(`<${tag} label-hint="Town"></${tag}>`);
  Object.assign(combobox, { options: createProvider() });
  recordEvents(combobox);
  await userEvent.click(input());
  await page.settle();
  await press(keys);
  // The filter leaves out `valueOptionsChanged`, whose name starts differently. Exactly one value
  // change is expected.
  expect([Reflect.get(combobox, 'value'), events.filter((event) => event.startsWith('valueChanged'))]).toEqual([
    value,
    [`valueChanged ${JSON.stringify(value)}`],
  ]);
});

// A full label finds its option in any case, but "Cor" is only the beginning of one and remains
// text. In the last row, the empty text between the commas is skipped, and "x" isn't entered
// because no separator follows it.
it.each([
  ['kx-combobox-one', 'cork{Enter}', 'T2'],
  ['kx-combobox-one', 'Cork{Tab}', 'T2'],
  ['kx-combobox-one', 'Cor{Enter}', 'Cor'],
  ['kx-combobox-many', 'cork{Enter}Mallow{Enter}xyz{Tab}', ['T2', 'T6', 'xyz']],
  ['kx-combobox-many', 'cork,, Mallow,x', ['T2', 'T6']],
])('in a %s with a slow server, "%s" enters %j', async (tag, keys, value) => {
  const combobox: HTMLElement = await page.show(`<${tag} label-hint="Town"></${tag}>`);
  // The separator is set on both elements, but a field with one value doesn't split its text.
  Object.assign(combobox, { options: createSlowProvider(), separator: ',' });
  await userEvent.click(input());
  await press(keys);
  expect(Reflect.get(combobox, 'value')).toEqual(value);
});

it('with a slow server, validating a kx-combobox-many also adds the last text', async () => {
  const combobox = await page.show('<kx-combobox-many label-hint="Towns"></kx-combobox-many>');
  combobox.options = createSlowProvider();
  await userEvent.click(input());
  await press('cork{Enter}');
  // There's neither Enter nor a pause after this text, so `validate` has to wait for the option
  // before it can report the result.
  await userEvent.keyboard('Mallow');
  expect([await combobox.validate(), combobox.value]).toEqual(['valid', ['T2', 'T6']]);
});

it('with a slow server, validating waits for the option, and locking the field keeps the text', async () => {
  const combobox = await page.show('<kx-combobox-one label-hint="Town"></kx-combobox-one>');
  combobox.options = createSlowProvider();
  await userEvent.click(input());
  await userEvent.keyboard('cork');
  expect([await combobox.validate(), combobox.value]).toEqual(['valid', 'T2']);
  await userEvent.clear(input());
  // Enter begins to wait for the option, and the field is disabled before it arrives. The value is
  // therefore the text "Mallow" and not T6.
  await userEvent.keyboard('Mallow{Enter}');
  combobox.disabled = true;
  await page.settle();
  expect([combobox.value, text()]).toEqual(['Mallow', 'Mallow']);
});

it('in a kx-combobox-many, users can type the next text before the option for the previous one arrives', async () => {
  const combobox = await page.show('<kx-combobox-many label-hint="Towns"></kx-combobox-many>');
  const provider = createProvider();
  let answer = () => {};
  // All requests wait for this one promise, so a single call of `answer` releases them together.
  const connection = new Promise<void>((resolve) => (answer = resolve));
  const { fetchFirst } = provider;
  provider.fetchFirst = (parameters) => {
    const iterator = fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
    return { [Symbol.asyncIterator]: () => ({ next: () => connection.then(() => iterator.next()) }) };
  };
  combobox.options = provider;
  await userEvent.click(input());
  // Three choices are made before any answer. Each becomes an entry with the typed text as its
  // label, which empties the field for the next one, while the value remains null.
  await userEvent.keyboard('li{ArrowDown}{Enter}co{ArrowDown}{Enter}xyz{ArrowDown}{Enter}m');
  // Must be read before `answer` is called, because the entries then change to the labels of the
  // found options.
  const shown = [combobox.value, entries(), text()];
  answer();
  await page.settle();
  expect(shown).toEqual([null, ['li', 'co', 'xyz'], 'm']);
  expect([combobox.value, entries(), text()]).toEqual([['T4', 'T2', 'xyz'], ['Limerick', 'Cork', 'xyz'], 'm']);
});

it('shown options stay if they cannot be renewed, or if the search for one more letter fails', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
  const provider = createProvider();
  await page.show('<kx-combobox-one label-hint="Town"></kx-combobox-one>', { options: provider });
  await userEvent.click(input());
  await userEvent.keyboard('co');
  await vi.waitUntil(() => shownRows().length > 0);
  const next = () => Promise.reject(new Error('Offline'));
  // Replaces the method only after Cork has been shown, so the first search succeeds and all later
  // ones fail.
  Object.assign(provider, { fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next }) }) });
  provider.dispatchEvent(new DataProviderRefreshEvent());
  await vi.waitFor(() => expect(warn).toHaveBeenCalled());
  await page.settle();
  expect(shownRows()).toEqual(['Cork']);
  const message = page.find('.kx-listbox-filter-message-box');
  // The letters add up. "cor" still matches the shown Cork, so the row stays without a message.
  // "corx" matches nothing that is shown, so the list is empty and the failure is reported.
  for (const [typed, rows, text] of [
    ['r', ['Cork'], ''],
    ['x', [], 'Couldn’t load the options.'],
  ] as const) {
    await userEvent.keyboard(typed);
    await page.settle();
    expect([shownRows(), message.textContent]).toEqual([rows, text]);
  }
});

// After "Dub" is accepted, a field with one value keeps the whole "Dublin" as text, whereas a
// field with several values has moved "Dub" to an entry and keeps "lin". Leaving the field then
// commits what remains.
it.each([
  ['kx-combobox-one', 'Dub', 'Dublin', 'Dublin'],
  ['kx-combobox-many', ['Dub'], ['Dub', 'lin'], 'lin'],
] as const)('in a %s, users can continue typing while the text is being validated', async (tag, first, both, rest) => {
  let pass: (() => void) | undefined;
  // Validation stays pending until the test calls `pass`, which gives the user time to type "lin".
  const validate = () => new Promise<void>((resolve) => (pass = resolve));
  const combobox: HTMLElement = await page.show(`<${tag} label-hint="Town"></${tag}>`);
  Object.assign(combobox, { asyncValidators: [{ validate }] });
  await userEvent.click(input());
  await userEvent.keyboard('Dub{Enter}lin');
  pass?.();
  await vi.waitFor(() => expect([Reflect.get(combobox, 'value'), text()]).toEqual([first, rest]));
  // The validator would create another promise that nobody resolves, and the second commit would
  // never finish.
  Object.assign(combobox, { asyncValidators: [] });
  await userEvent.tab();
  await vi.waitFor(() => expect(Reflect.get(combobox, 'value')).toEqual(both));
});

it('a search field reports each search, even if the text is the same', async () => {
  const field = await page.show('<input aria-label="Find">');
  const searches: unknown[] = [];
  const update = (_event: Event, { value, optionMetadata }: Record<string, unknown>) =>
    searches.push([value, optionMetadata]);
  const search = createWidget(InputSearchChoice, field, { options, update });
  await userEvent.click(input());
  await press('mal');
  // The highlighted part keeps the capital letter of the option, although the user typed "mal".
  expect([shownRows(), page.find('mark').textContent, await findViolations()]).toEqual([['Mallow'], 'Mal', []]);
  await press('{Enter}');
  const button = page.find('.kx-inputsearch-search-button');
  await userEvent.click(button);
  // The button is clicked once more while the widget is disabled, and this click must not add a
  // third search.
  search.option('disabled', true);
  button.click();
  await page.settle();
  expect(searches).toEqual([
    [['mal'], { trigger: 'enter_pressed' }],
    [['mal'], { trigger: 'search_icon_clicked' }],
  ]);
  // The test created this widget itself, so it also has to remove it.
  search.destroy();
});
