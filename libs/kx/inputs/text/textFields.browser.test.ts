/*
 * Tests the fields in a browser by typing, clicking and setting properties as an application
 * would. Most tests put a field on the page with `show`, which records changes of `value` and
 * `rawValue` in `events`, while a messaging strategy records the displayed messages in
 * `shownMessages`. Both records are shared by the whole module: `show` empties the first,
 * `beforeEach` the second. Many assertions compare several states in one array, so that a failure
 * shows them side by side.
 */
import { ComponentMessaging, createWidget, MessagingStrategy } from 'kxs/kxcomponentcore';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { InputText } from 'kxs/kxinputtext';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputnumber';
import 'kxs/kxlabel';

/** Messages that the field under test shows. */
let shownMessages: readonly string[] = [];

/**
 * Each update replaces the whole list, so the list holds what the last updated component shows.
 * That is unambiguous as long as a test has one field with messages.
 */
class MessageRecorder extends MessagingStrategy {
  override update(): void {
    shownMessages = this.GetMessages().map(({ detail = '' }) => detail);
  }
}

const page = useTestPage();
let restoreStrategy: () => void;
const events: string[] = [];

/**
 * Listens after the field has been displayed and then empties the list, so that a test sees only
 * what happens after `show`. An entry looks like `value "ab" keydown`; the JSON form distinguishes
 * the number 1234.5 from the string "1,234.5", and a change without a causing event ends in
 * `undefined`.
 */
const show: typeof page.show = async (markup, properties) => {
  const element = await page.show(markup, properties);
  for (const name of ['value', 'rawValue']) {
    element.addEventListener(`${name}Changed`, (event) => {
      if (!(event instanceof CustomEvent)) return;
      events.push(`${name} ${JSON.stringify(event.detail.value)} ${event.detail.originalEvent?.type}`);
    });
  }
  events.length = 0;
  return element;
};

const read = <Shown extends Element>(element: Shown, ...names: readonly (keyof Shown)[]) =>
  names.map((name) => element[name]);
/**
 * Searches by class, not by tag, so it also finds the inner element of a text area. It takes any
 * ancestor, and some tests pass the page host.
 */
const inputOf = (element: Element) => {
  const input = element.querySelector<HTMLInputElement>('.kx-text-field-input');
  if (!input) throw new Error('There is no input.');
  return input;
};

/**
 * Replaces the text and leaves the field, which commits it. Emptying the field first is a change
 * of its own, so a test that uses this helper should not expect one event per character.
 */
async function typeText(element: Element, text: string): Promise<void> {
  await userEvent.fill(inputOf(element), '');
  await userEvent.type(inputOf(element), text);
  await userEvent.tab();
}

// Keeps the function that the registration returns, because `afterEach` calls it when the test is
// over.
beforeEach(() => {
  restoreStrategy = ComponentMessaging.registerMessagingStrategy('userassistanceinline', MessageRecorder);
  shownMessages = [];
});

afterEach(() => restoreStrategy());

it('displays its value again after the surrounding form is reset', async () => {
  const form = await page.show('<form><kx-input-text value="Cork"></kx-input-text></form>');
  const element = page.find('kx-input-text');
  await userEvent.fill(inputOf(element), 'Mallow');
  if (form instanceof HTMLFormElement) form.reset();
  // The browser fires the reset event before it restores the controls, so the final text may come
  // a little later. Polling allows for that.
  await expect.poll(() => [inputOf(element).value, element.value, element.rawValue]).toEqual(['Cork', 'Cork', 'Cork']);
});

describe('while the user is typing, a new value from the application', () => {
  // `texts` belongs to `values` by index: each text is how the field displays that value. The two
  // `keys` are halves of one entry, and `typedValue` is what they give together, for example '77'
  // and '8' give 778.
  interface Case {
    readonly tag: 'kx-input-text' | 'kx-text-area' | 'kx-input-number' | 'kx-input-date' | 'kx-input-time';
    readonly values: readonly [unknown, unknown];
    readonly texts: readonly [string, string];
    /** Keys before and after the new value arrives. */
    readonly keys: readonly [string, string];
    readonly typedValue: unknown;
  }
  // The cases include a value that is displayed as an empty text (null) and one whose text is less
  // exact than the value: 1234.5678 appears as '1,234.568'.
  const cases: readonly Case[] = [
    {
      tag: 'kx-input-text',
      values: ['Cork', 'Mallow'],
      texts: ['Cork', 'Mallow'],
      keys: ['Tra', 'lee'],
      typedValue: 'Tralee',
    },
    {
      tag: 'kx-text-area',
      values: ['Cork', null],
      texts: ['Cork', ''],
      keys: ['Tra', 'lee'],
      typedValue: 'Tralee',
    },
    { tag: 'kx-input-number', values: [1234.5678, 6], texts: ['1,234.568', '6'], keys: ['77', '8'], typedValue: 778 },
    {
      tag: 'kx-input-date',
      values: ['2026-03-10', '2026-03-11'],
      texts: ['03/10/2026', '03/11/2026'],
      keys: ['3/25/20', '26'],
      typedValue: '2026-03-25',
    },
    {
      tag: 'kx-input-time',
      values: ['T08:00:00', 'T09:00:00'],
      texts: ['08:00 AM', '09:00 AM'],
      keys: ['10:3', '0 AM'],
      typedValue: 'T10:30:00',
    },
  ];

  // Brings the field into the state that both tests below start from: a text typed but not
  // committed, and a newer value from the application. Selecting the text first makes the keys
  // replace it, so 'Cork' becomes 'Tra' and not 'CorkTra'. The returned `read` hides the helper of
  // the same name and gives the displayed text and the value.
  const startTyping = async ({ tag, values: [before, after], keys: [start] }: Case) => {
    await page.show(`<${tag} label-hint="Field"></${tag}><button>Next</button>`);
    const field = page.find(tag);
    field.value = before;
    await page.settle();
    const input = inputOf(field);
    input.focus();
    input.select();
    await userEvent.keyboard(start);
    field.value = after;
    await page.settle();
    return { field, read: () => [input.value, field.value], input };
  };

  it.each(cases)('leaves the text in $tag, which is committed as it was typed', async (each) => {
    const { read, field, input } = await startTyping(each);
    // The new value is stored at once, but neither the text nor `rawValue` follows it, since the
    // user would lose what he has typed.
    expect([...read(), field.rawValue]).toEqual([each.keys[0], each.values[1], each.keys[0]]);
    await userEvent.keyboard(each.keys[1]);
    await userEvent.tab();
    expect(field.value).toEqual(each.typedValue);
    // Without typed text, a focused field shows a new value at once.
    input.focus();
    // The destructuring skips the first value and assigns the second to the property, which for
    // the first case means from 'Tralee' back to 'Mallow'.
    [, field.value] = each.values;
    expect(read()).toEqual([each.texts[1], each.values[1]]);
  });

  it.each(cases)('appears in $tag when the user restores the previous text, or when it is reset', async (each) => {
    const { read, field, input } = await startTyping(each);
    input.select();
    // Typing the text that was there before amounts to no change. Leaving the field therefore does
    // not commit 'Cork' over the newer 'Mallow' but displays 'Mallow'.
    await userEvent.keyboard(each.texts[0]);
    expect(read()).toEqual([each.texts[0], each.values[1]]);
    await userEvent.tab();
    expect(read()).toEqual([each.texts[1], each.values[1]]);
    input.focus();
    await userEvent.keyboard('1');
    // The reset drops the typed '1' and shows the current value. After it the field counts as
    // untouched, so the next value appears although the field still has the focus.
    field.reset();
    expect(read()).toEqual([each.texts[1], each.values[1]]);
    [field.value] = each.values;
    expect(read()).toEqual([each.texts[0], each.values[0]]);
  });

  it('replaces a text that the application has already taken over', async () => {
    const element = await page.show('<kx-input-text></kx-input-text>');
    await userEvent.type(inputOf(element), 'Cork');
    // The application sets exactly what has been typed, so nothing is left uncommitted. The empty
    // value that follows must not be held back as if the user were still typing.
    element.value = 'Cork';
    element.value = '';
    expect(inputOf(element).value).toBe('');
  });
});

it('keeps the whole text selected when the value changes', async () => {
  const element = await page.show('<kx-input-text value="Cork"></kx-input-text>');
  const input = inputOf(element);
  input.focus();
  input.select();
  element.setAttribute('value', 'Mallow');
  // The selection grows from 0–4 to 0–6, the length of 'Mallow'. Otherwise the next key would be
  // added to the new text instead of replacing it.
  await expect.poll(() => [input.value, input.selectionStart, input.selectionEnd]).toEqual(['Mallow', 0, 6]);
});

describe('a field', () => {
  it('hides the error about a missing value until it is requested', async () => {
    const element = await show('<kx-input-text required></kx-input-text>');
    expect(read(element, 'valid')).toEqual(['invalidHidden']);
    await userEvent.click(inputOf(element));
    await userEvent.tab();
    // Passing through an empty required field is not yet a reason to complain: the error exists,
    // but stays hidden until `showMessages` or `validate` is called.
    expect([shownMessages, ...read(element, 'valid')]).toEqual([[], 'invalidHidden']);
    element.showMessages();
    expect([shownMessages, ...read(element, 'valid')]).toEqual([['Enter a value.'], 'invalidShown']);
    element.reset();
    expect([shownMessages, ...read(element, 'valid')]).toEqual([[], 'invalidHidden']);
    expect(await element.validate()).toBe('invalid');
    expect(shownMessages).toEqual(['Enter a value.']);
    // Two spaces count as a missing value, and this time the error appears without a request,
    // because the user has changed the text.
    await typeText(element, '  ');
    expect([shownMessages, ...read(element, 'valid')]).toEqual([['Enter a value.'], 'invalidShown']);
    await typeText(element, 'x');
    expect([shownMessages, ...read(element, 'valid', 'value')]).toEqual([[], 'valid', 'x']);
  });

  it('parses the typed text, and formats the value', async () => {
    const element = await show('<kx-input-text value="12"></kx-input-text>', { converter: new IntlNumberConverter() });
    await typeText(element, '1234.50');
    expect(read(element, 'value', 'rawValue')).toEqual([1234.5, '1,234.5']);
    // Leaving the field commits the number first and formats the text afterwards. The second
    // change has no event of the user behind it, hence `undefined`.
    expect(events.slice(-2)).toEqual(['value 1234.5 blur', 'rawValue "1,234.5" undefined']);
    expect(events).toContain('rawValue "1234.5" input');
    element.setProperty('messagesCustom', [{ summary: 'Refused', detail: 'The server refused it.' }]);
    expect([shownMessages, ...read(element, 'valid')]).toEqual([['The server refused it.'], 'invalidShown']);
    // A text that cannot be parsed stays in the field and in `rawValue`, while `value` keeps the
    // last good number. The new text also removes the message of the application, so one message
    // remains, that of the converter.
    await typeText(element, 'about a dozen');
    expect(read(element, 'valid', 'value', 'rawValue')).toEqual(['invalidShown', 1234.5, 'about a dozen']);
    expect([inputOf(element).ariaInvalid, shownMessages.length, element.getProperty('messagesCustom')]).toEqual([
      'true',
      1,
      [],
    ]);
    // A value from the application replaces the rejected text and takes its error away.
    element.setProperty('value', 7);
    expect([shownMessages, ...read(element, 'valid', 'rawValue')]).toEqual([[], 'valid', '7']);
  });

  it('validates an unchanged value without changing it', async () => {
    const converter = new IntlNumberConverter({ maximumFractionDigits: 2 });
    const element = await show('<kx-input-text value="1"></kx-input-text>', { converter });
    element.setProperty('value', 1234.5678);
    element.setProperty('readonly', true);
    // The text shows two decimals, '1,234.57'. If validation parsed that text and stored the
    // result, the value would lose its other decimals.
    expect(await element.validate()).toBe('valid');
    expect(read(element, 'value', 'rawValue')).toEqual([1234.5678, '1,234.57']);
  });

  it('waits until the converter is loaded', async () => {
    // A placeholder until the promise is constructed. The function passed to a promise runs
    // immediately, so `load` is the real one before the field is shown.
    let load = (_converter: IntlNumberConverter) => {};
    const converter = new Promise<IntlNumberConverter>((resolve) => {
      load = resolve;
    });
    // Not awaited, because the steps below have to run while the converter is still pending.
    void show('<kx-input-text></kx-input-text>', { converter });
    const element = page.find('kx-input-text');
    await vi.waitUntil(() => element.classList.contains('kx-loading'));
    await typeText(element, '1234');
    // Without the converter the text cannot become a number, so the value stays null. The commit
    // is made up for after loading, and the text is formatted then as well.
    expect(read(element, 'value')).toEqual([null]);
    load(new IntlNumberConverter());
    await page.settle();
    expect(read(element, 'value', 'rawValue')).toEqual([1234, '1,234']);
    expect(element.classList.contains('kx-loading')).toBe(false);
  });

  // Each row has a title, an action performed during loading, and the text expected afterwards.
  // One action returns a promise, so the test awaits the result of each.
  it.each<[string, (element: HTMLElementTagNameMap['kx-input-text']) => unknown, string]>([
    ['a value set by the application', (element) => element.setProperty('value', 1234.5), '1,234.5'],
    ['text typed by the user', (element) => userEvent.type(inputOf(element), '12.50'), '12.50'],
    [
      'another converter and value',
      (element) => element.setProperties({ converter: new IntlNumberConverter(), value: 1234.5 }),
      '1,234.5',
    ],
  ])('while a converter loads, accepts %s', async (_, act, text) => {
    let load = (_converter: IntlNumberConverter) => {};
    const converter = new Promise<IntlNumberConverter>((resolve) => {
      load = resolve;
    });
    void show('<kx-input-text label-hint="Amount" label-edge="inside"></kx-input-text>', { converter });
    const element = page.find('kx-input-text');
    await vi.waitUntil(() => element.classList.contains('kx-loading'));
    await act(element);
    // In the last row this converter has been replaced in the meantime, and its late arrival must
    // not disturb the newer one. In the second row the user has not left the field, so '12.50'
    // remains unformatted.
    load(new IntlNumberConverter());
    await page.settle();
    expect([inputOf(element).value, inputOf(element).labels?.[0]?.textContent]).toEqual([text, 'Amount']);
  });

  it('commits its text only once if the user presses Enter and then leaves the field', async () => {
    const element = await show('<kx-input-text></kx-input-text>');
    await userEvent.type(inputOf(element), 'ab{Enter}');
    await userEvent.tab();
    // The commit is attributed to the Enter key. Leaving the field adds no entry, as the text has
    // not changed since.
    expect(events).toEqual(['rawValue "a" input', 'rawValue "ab" input', 'value "ab" keydown']);
  });

  it.each(['disabled', 'readonly'] as const)('commits the typed text when it becomes %s', async (lock) => {
    const element = await show('<kx-input-text value="old"></kx-input-text>');
    await userEvent.fill(inputOf(element), 'new');
    // The field can no longer be edited after this, so the text is committed now instead of on
    // blur. The event reported with it is the last input of the user.
    element.setProperty(lock, true);
    expect([events.at(-1), ...read(element, 'value')]).toEqual(['value "new" input', 'new']);
  });

  it('keeps the typed text when it is refreshed', async () => {
    const element = await show('<kx-input-text value="old"></kx-input-text>');
    await userEvent.fill(inputOf(element), 'new');
    // A refresh that displayed the stored value again would bring back 'old' and lose the text.
    element.refresh();
    await userEvent.tab();
    expect(read(element, 'value', 'rawValue')).toEqual(['new', 'new']);
  });

  it('commits text that the browser fills in', async () => {
    const element = await show('<kx-input-text label-hint="Mail"></kx-input-text>');
    const input = inputOf(element);
    // Setting the text from a script fires no event. The test then sends `change` alone, without
    // `input`, so the field has to take its text from that event too.
    input.value = 'kim@example.com';
    input.dispatchEvent(new Event('change', { bubbles: true }));
    expect(read(element, 'value', 'rawValue')).toEqual(['kim@example.com', 'kim@example.com']);
    expect(element.classList.contains('kx-has-no-value')).toBe(false);
  });

  it('hides the clear button that browsers add to search fields', async () => {
    const element = await show('<kx-input-text value="mallow"></kx-input-text>');
    const input = inputOf(element);
    input.type = 'search';
    // Clicks six pixels from the right edge, where a browser would place its own clear button. If
    // that button were there, the click would empty the field.
    await userEvent.click(input, { position: { x: input.clientWidth - 6, y: input.clientHeight / 2 } });
    expect(input.value).toBe('mallow');
  });

  it('is cleared by its clear icon', async () => {
    const element = await show('<kx-input-text clear-icon="conditional" value="a"></kx-input-text>');
    await userEvent.type(inputOf(element), 'b');
    const icon = element.querySelector('[role=button]');
    expect(icon?.className).toBe('kx-inputtext-clear-icon');
    if (icon) await userEvent.click(icon);
    // Clearing changes the text and commits it in the same click, without waiting for blur. The
    // conditional icon then disappears, and the focus goes to the input so that the user can type
    // on.
    expect(events).toEqual(['rawValue "ab" input', 'rawValue "" click', 'value "" click']);
    expect([icon?.isConnected, document.activeElement]).toEqual([false, inputOf(element)]);
  });

  it('keeps its text when the clear icon is pressed in a disabled fieldset', async () => {
    const element = await show('<kx-input-text clear-icon="always" value="a"></kx-input-text>');
    // The `disabled` property of the field itself stays false. The lock comes from the surrounding
    // fieldset, which the clear icon has to respect as well.
    const fieldset = Object.assign(document.createElement('fieldset'), { disabled: true });
    element.before(fieldset);
    fieldset.append(element);
    element.querySelector<HTMLElement>('.kx-inputtext-clear-icon')?.click();
    expect([element.value, inputOf(element).value]).toEqual(['a', 'a']);
  });

  it('validates again when its validators change, and keeps messages of the application', async () => {
    const messagesCustom = [{ summary: 'Note', detail: 'Ask first.', severity: 'info' }] as const;
    const element = await show('<kx-input-text value="a"></kx-input-text>', {
      validators: [new LengthValidator({ min: 3 })],
    });
    await typeText(element, 'ab');
    element.setProperty('messagesCustom', messagesCustom);
    // 'ab' has two characters and fails the minimum of three. The validator's message comes before
    // that of the application.
    expect(shownMessages).toEqual(['Enter 3 or more characters.', 'Ask first.']);
    // The rejected text is checked again under the new rule. It now passes and is committed
    // without another action of the user, while the message of the application stays.
    element.setProperty('validators', [new LengthValidator({ min: 2 })]);
    expect([shownMessages, ...read(element, 'valid', 'value')]).toEqual([['Ask first.'], 'valid', 'ab']);
  });

  it('shows the initial messages of the application', async () => {
    const messagesCustom = [{ summary: 'Refused', detail: 'The server refused it.' }];
    const element = await show('<kx-input-text value="a"></kx-input-text>', { messagesCustom });
    expect([shownMessages, ...read(element, 'valid')]).toEqual([['The server refused it.'], 'invalidShown']);
  });

  it('is not validated while it is disabled', async () => {
    const element = await show('<kx-input-text required disabled></kx-input-text>');
    expect(await element.validate()).toBe('invalid');
    expect([shownMessages, ...read(element, 'valid')]).toEqual([[], 'valid']);
    // Enabling the field restores the error about the missing value, but hidden, since nobody has
    // asked for it yet.
    element.setProperty('disabled', false);
    expect(read(element, 'valid')).toEqual(['invalidHidden']);
  });

  it('does not show the error about a missing value together with a warning', async () => {
    const messagesCustom = [{ summary: 'Note', detail: 'Ask first.', severity: 'warning' }] as const;
    const element = await show('<kx-input-text required></kx-input-text>', { messagesCustom });
    // Switching the field off and on makes it determine its state again while the warning is
    // present. The visible warning must not pull the hidden error along with it.
    element.setProperty('disabled', true);
    element.setProperty('disabled', false);
    expect([shownMessages, ...read(element, 'valid')]).toEqual([['Ask first.'], 'invalidHidden']);
  });
});

describe('an asynchronous validator', () => {
  // Lets a test decide when each check ends. The key is the text being checked; calling the stored
  // function with an error rejects it, calling it without one accepts it. A repeated text replaces
  // the earlier entry.
  const answers = new Map<string, (error?: Error) => void>();
  const asyncValidators = [
    {
      validate: (value: string) =>
        new Promise<void>((resolve, reject) => {
          answers.set(value, (error) => (error ? reject(error) : resolve()));
        }),
    },
  ];

  it.each([
    ['slow', 'fast'],
    ['fast', 'slow'],
  ] as const)('only decides about the last text, even if the answers arrive in the order %s, %s', async (...order) => {
    const element = await show('<kx-input-text></kx-input-text>', { asyncValidators });
    await typeText(element, 'slow');
    // Until the validator has answered, the new text is not committed, so the value is still null.
    expect(read(element, 'valid', 'value')).toEqual(['pending', null]);
    await typeText(element, 'fast');
    // 'slow' is rejected and 'fast' accepted in both orders. If the answer about the replaced text
    // still counted, the field would end up invalid whenever that answer came last.
    const finish = { slow: () => answers.get('slow')?.(new Error('Wrong')), fast: () => answers.get('fast')?.() };
    for (const name of order) finish[name]();
    await page.settle();
    expect([shownMessages, ...read(element, 'valid', 'value')]).toEqual([[], 'valid', 'fast']);
  });

  it('does not overwrite text that the user types in the meantime', async () => {
    const element = await show('<kx-input-text></kx-input-text>', { asyncValidators });
    await typeText(element, 'one');
    await userEvent.type(inputOf(element), ' two');
    answers.get('one')?.();
    await page.settle();
    // The answer commits the text it was asked about, 'one', but the longer text in the field
    // stays and needs a check of its own once the user leaves.
    expect(read(element, 'value', 'rawValue')).toEqual(['one', 'one two']);
    await userEvent.tab();
    answers.get('one two')?.();
    await page.settle();
    expect(read(element, 'value')).toEqual(['one two']);
  });

  it('changes nothing after the application has set another value', async () => {
    const element = await show('<kx-input-text></kx-input-text>', { asyncValidators });
    await typeText(element, 'mine');
    element.setProperty('value', 'of the next record');
    // The answer is positive, but it concerns a text that is no longer in the field. Committing
    // 'mine' now would overwrite the value of another record.
    answers.get('mine')?.();
    await page.settle();
    expect(read(element, 'valid', 'value', 'rawValue')).toEqual(['valid', 'of the next record', 'of the next record']);
  });
});

describe('a maximum length', () => {
  // Returns the texts of the live regions in document order and leaves out empty ones. In the test
  // below the first announces the remaining length, the second that the limit is reached.
  const getAnnouncements = (element: Element) =>
    [...element.querySelectorAll('[aria-live]')].map(({ textContent }) => textContent).filter(Boolean);

  it('is enforced while the user types, and the remaining length is announced', async () => {
    const element = await show('<kx-text-area length.max="5" length.counter="remaining" value="ab"></kx-text-area>');
    const counter = () => element.querySelector('.kx-textarea-counter')?.textContent;
    expect([counter(), getAnnouncements(element)]).toEqual(['3', ['Characters left: 3.']]);
    const area = inputOf(element);
    await userEvent.click(area);
    area.setSelectionRange(1, 1);
    // Iterating a string goes by code points, so an emoji is inserted whole. 'ab' has room for
    // three more characters: 😀, c and d fit, and the last 😀 would be the sixth. The caret is then
    // at 5, because positions count code units: a is 1, 😀 is 2, c and d are 1 each.
    for (const character of '😀cd😀') document.execCommand('insertText', false, character);
    expect([area.value, area.selectionEnd, ...read(element, 'rawValue')]).toEqual(['a😀cdb', 5, 'a😀cdb']);
    expect([counter(), getAnnouncements(element)]).toEqual([
      '0',
      ['Characters left: 3.', 'The limit is 5 characters.'],
    ]);
    // The counter changes at once, but its announcement lags behind and still said 3 above. The
    // wait is long enough for it to catch up.
    await new Promise((resolve) => setTimeout(resolve, 600));
    expect(getAnnouncements(element)[0]).toBe('Characters left: 0.');
    element.setProperty('disabled', true);
    expect(counter()).toBeUndefined();
  });
});

it('updates a bound rawValue on every keystroke, and a bound value on blur', async () => {
  const model = { name: observable('Kim'), typed: observable<string | undefined>(undefined) };
  const markup = '<kx-input-text value="{{name}}" raw-value="{{typed}}" length.max="5"></kx-input-text>';
  await page.bind(markup, model);
  const state = () => [model.name.value, model.typed.value];
  // The model gave no raw value; the binding has written the displayed text into it.
  expect(state()).toEqual(['Kim', 'Kim']);
  await userEvent.type(inputOf(page.host), 'berly');
  // Only 'be' of the typed 'berly' fits into five characters. `rawValue` follows the keys, whereas
  // `value` waits until the field is left.
  expect(state()).toEqual(['Kim', 'Kimbe']);
  await userEvent.tab();
  expect(state()).toEqual(['Kimbe', 'Kimbe']);
  model.name.value = 'Lee';
  await page.settle();
  expect([inputOf(page.host).value, ...state()]).toEqual(['Lee', 'Lee', 'Lee']);
});

describe('accessibility', () => {
  it('uses the label hint as the name of a field without another name', async () => {
    const element = await show('<kx-input-text label-edge="none" label-hint="Name"></kx-input-text>');
    const name = () => inputOf(element).ariaLabel;
    expect(name()).toBe('Name');
    element.setProperty('labelHint', 'First name');
    expect(name()).toBe('First name');
    element.setProperty('labelEdge', 'provided');
    // With `provided` the label comes from elsewhere, so a name made from the hint would compete
    // with it. In the same way an explicit `aria-label` takes precedence over the hint in the last
    // step.
    expect(name()).toBeNull();
    element.setAttribute('aria-label', 'Search');
    element.setProperty('labelEdge', 'none');
    expect(name()).toBe('Search');
  });

  it('uses a kx-label that refers to the field', async () => {
    await show(`<kx-input-text id="city" required></kx-input-text><kx-label for="city">City</kx-label>`);
    // The label refers to the outer element, which is not a native control. The click still has to
    // reach the inner input, and `labels` has to list the label there.
    await userEvent.click(page.host.querySelector('label') ?? page.host);
    const input = inputOf(page.host);
    expect([document.activeElement, input.labels?.[0]?.textContent, input.ariaRequired]).toEqual([
      input,
      'City',
      'true',
    ]);
  });

  it('moves the focus to the read-only text when the field becomes read-only', async () => {
    const element = await show('<kx-input-text aria-label="Name" value="Kerrigan"></kx-input-text>');
    await userEvent.click(inputOf(element));
    element.setProperty('readonly', true);
    await page.settle();
    // The input gives way to an element with the role of a text box. Without moving the focus,
    // keyboard users would lose their place, in both directions.
    const text = document.activeElement;
    expect([text?.role, text?.ariaReadOnly, text?.ariaLabel, text?.textContent]).toEqual([
      'textbox',
      'true',
      'Name',
      'Kerrigan',
    ]);
    element.setProperty('readonly', false);
    await page.settle();
    expect(document.activeElement).toBe(inputOf(element));
    const button = document.createElement('button');
    page.host.append(button);
    element.setProperty('readonly', true);
    // The user moves on before the change to read-only has settled. The field must not take the
    // focus back from the button.
    button.focus();
    await page.settle();
    expect(document.activeElement).toBe(button);
  });

  it('gives a read-only text the name and description of its field', async () => {
    await show(`<span id="city">City</span><span id="note">As on the contract</span>
      <kx-input-text labelled-by="city" readonly></kx-input-text>`);
    page.find('kx-input-text').setProperty('describedBy', 'note');
    // The references set on the field have to be repeated on the element that displays the
    // read-only text, even when, like `describedBy`, they are set later.
    const text = page.find('[aria-readonly]');
    expect(['aria-labelledby', 'aria-describedby'].map((name) => text.getAttribute(name))).toEqual(['city', 'note']);
  });
});

it('reveals a password only when the user asks for it', async () => {
  const element = await show('<kx-input-password mask-icon="visible" value="perched"></kx-input-password>');
  const button = element.querySelector('button');
  const state = () => [inputOf(element).type, button?.ariaLabel];
  expect(state()).toEqual(['password', 'Show password']);
  if (button) await userEvent.click(button);
  expect(state()).toEqual(['text', 'Hide password']);
  // A password revealed earlier must be masked again when the field becomes read-only, without
  // another click.
  element.setProperty('readonly', true);
  expect(inputOf(element).type).toBe('password');
});

it('grows a text area with its text', async () => {
  const element = await show('<kx-text-area rows="2" max-rows="4"></kx-text-area>');
  // The empty field is two rows high, which gives the height of one. Padding is included in
  // `clientHeight`, so the results below are rounded.
  const rowHeight = inputOf(element).clientHeight / 2;
  const visibleRows = ['a\nb\nc', 'a\nb\nc\nd\ne', 'a'].map((value) => {
    element.setProperty('value', value);
    return Math.round(inputOf(element).clientHeight / rowHeight);
  });
  // Three lines fit under the maximum of four, five lines are cut off there, and a single line
  // shrinks the area back to its two initial rows. The height is measured right after the value is
  // set, so sizing may not be postponed.
  expect(visibleRows).toEqual([3, 4, 2]);
});

it('turns an input of the application into a plain widget, and restores it when destroyed', () => {
  page.host.innerHTML =
    '<label for="code">Code</label><input id="code" value="abc" pattern="[a-c]+" required title="Letters" class="mine">';
  const before = page.host.innerHTML;
  const input = page.host.querySelector('input');
  if (!input) throw new Error('There is no input.');
  // The options missing here are taken from the attributes of the input, and the label is found
  // through its `for` attribute.
  const widget = createWidget(InputText, input, {
    help: { definition: 'On the back of the machine' },
    translations: { regexp: { messageDetail: '{label} has other letters' } },
  });
  expect(widget.option()).toMatchObject({ value: 'abc', pattern: '[a-c]+', required: true, title: 'Letters' });
  expect(widget.getNodeBySubId({ subId: 'kx-label-help-icon' })).toBeInstanceOf(HTMLElement);
  input.value = 'x';
  // On a plain widget `validate` returns a boolean at once, whereas the element gives a promise of
  // 'valid' or 'invalid'. The rejected 'x' does not replace the value.
  expect([widget.validate(), widget.option('valid'), widget.option('value')]).toEqual([false, 'invalidShown', 'abc']);
  expect(widget.option('messagesShown')).toMatchObject([{ detail: 'Code has other letters' }]);
  widget.destroy();
  // Everything the widget has added around the input is gone, and its attributes are as before.
  // The typed 'x' makes no difference here, since the markup contains the `value` attribute and
  // not the current text.
  expect(page.host.innerHTML).toBe(before);
});
