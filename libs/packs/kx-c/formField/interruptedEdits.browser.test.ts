/*
 * Checks in a real browser that an edit which is cut short leaves a field with matching text and
 * value. Edits are interrupted by disabling, hiding or moving the field, by a new value, by a form
 * reset and by a change of language. A table of fields is combined with a table of interruptions,
 * and the same fields are used again for the form reset. Most tests type first, interrupt, let the
 * page settle, and then compare the text in the input with the `value` of the element.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Config } from 'kxs/kxconfig';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kx-c/input-text';
import 'kx-c/select-multiple';
import 'kx-c/text-area';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputnumber';
import 'kxs/kxinputsearch';
import 'kxs/kxinputtext';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';

const page = useTestPage();

/**
 * The values are 1 for Cork, 2 for Mallow and 3 for Tralee, so a test can tell a chosen row from
 * typed text, which is a string.
 */
const rows = ['Cork', 'Mallow', 'Tralee'].map((label, index) => ({ value: index + 1, label }));
const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });

/** Ways in which an edit ends without the user leaving the field. */
const interruptions: Record<string, (field: HTMLElement) => Promise<void>> = {
  // Settling in between lets the field render as disabled. Without it, the two assignments could
  // cancel each other out before the field notices.
  disabled: async (field) => {
    Object.assign(field, { disabled: true });
    await page.settle();
    Object.assign(field, { disabled: false });
  },
  'disabled by its fieldset': async (field) => {
    // Here the field's own `disabled` property isn't touched. The fieldset comes from the test's
    // markup.
    const fieldset = field.closest('fieldset');
    fieldset?.toggleAttribute('disabled', true);
    // The browser reports the lost focus with one of the next frames.
    await expect.poll(() => document.activeElement).toBe(document.body);
    await page.settle();
    fieldset?.toggleAttribute('disabled', false);
  },
  'read-only': async (field) => {
    // The elements don't agree on the spelling of this property, and assigning the wrong one would
    // just add an unused property to the object.
    const name = 'readonly' in field ? 'readonly' : 'readOnly';
    Object.assign(field, { [name]: true });
    await page.settle();
    Object.assign(field, { [name]: false });
  },
  moved: async (field) => {
    // Read before the removal, because a removed element has no parent any more.
    const { parentElement } = field;
    field.remove();
    await page.settle();
    parentElement?.append(field);
  },
  // Hides everything on the test page, so it needs no field.
  hidden: async () => {
    page.host.hidden = true;
    // The browser reports the lost focus with one of the next frames.
    await expect.poll(() => document.activeElement).toBe(document.body);
    await page.settle();
    page.host.hidden = false;
  },
};

interface Case {
  readonly markup: string;
  readonly properties: object;
  /**
   * Typed after a click into the field, with its value already shown.
   */
  readonly keys: string;
  /** Text and value of the field after the interruption. */
  readonly text: string;
  readonly value: unknown;
}

const town = (tag: string) => `<${tag} label-hint="Town"></${tag}>`;
const multiple = '<kx-c-select-multiple label-hint="Towns" item-text="label"></kx-c-select-multiple>';

/**
 * Typing 's' after 'Cork' gives 'Corks', which the text fields store. The field for many values
 * adds 'Ma' to [1] and empties its input. The selects drop 'Ma' and go back to the label of row 1,
 * even if an arrow key has moved through the list.
 */
const cases: readonly Case[] = [
  { markup: town('kx-input-text'), properties: { value: 'Cork' }, keys: 's', text: 'Corks', value: 'Corks' },
  { markup: town('kx-input-number'), properties: { value: 1 }, keys: '2', text: '12', value: 12 },
  { markup: town('kx-c-text-area'), properties: { value: 'Cork' }, keys: 's', text: 'Corks', value: 'Corks' },
  // In these fields, typed text becomes a value.
  { markup: town('kx-combobox-one'), properties: { options, value: 1 }, keys: 's', text: 'Corks', value: 'Corks' },
  { markup: town('kx-combobox-many'), properties: { options, value: [1] }, keys: 'Ma', text: '', value: [1, 'Ma'] },
  // In these fields, typed text only searches the list.
  { markup: town('kx-select-single'), properties: { data: options, value: 1 }, keys: 'Ma', text: 'Cork', value: 1 },
  {
    markup: town('kx-select-single'),
    properties: { data: options, value: 1 },
    keys: 'Ma{ArrowDown}',
    text: 'Cork',
    value: 1,
  },
  {
    markup: multiple,
    properties: { data: options, value: new Set([1]) },
    keys: 'Ma',
    text: 'Cork',
    value: new Set([1]),
  },
];

const textIn = (field: HTMLElement) =>
  field.querySelector<HTMLInputElement | HTMLTextAreaElement>('input, textarea')?.value;
/**
 * The two kinds of lists mark their open state with different classes.
 */
const isAnyListOpen = () => document.querySelector('.kx-listbox-drop-layer, .kx-select-multiple-open') !== null;

// Makes one test for each pair of field and interruption: 8 cases and 5 interruptions give 40
// tests.
it.each(cases.flatMap((each) => Object.keys(interruptions).map((interruption) => ({ ...each, interruption }))))(
  'if $markup is $interruption after "$keys" was typed, it shows its value',
  async (each) => {
    await page.show(`<fieldset>${each.markup}</fieldset>`);
    // Data providers, arrays and sets can't be passed in the markup, so they are assigned to the
    // element.
    const field = Object.assign(page.find('fieldset > *'), each.properties);
    await page.settle();
    await userEvent.click(page.find('input, textarea'));
    await userEvent.keyboard(each.keys);
    await page.settle();
    await interruptions[each.interruption]?.(field);
    await page.settle();
    // While a select has the focus, it shows the search text instead of its value.
    if (field.contains(document.activeElement)) await userEvent.tab();
    await page.settle();
    // `Reflect.get` is needed because the type `HTMLElement` has no `value`.
    expect([textIn(field), Reflect.get(field, 'value'), isAnyListOpen()]).toEqual([each.text, each.value, false]);
  },
);

it.each(['kx-input-text', 'kx-c-input-text', 'kx-c-text-area'])(
  '%s keeps a rejected text after being moved, until it gets another value',
  async (tag) => {
    // Refuses whatever isn't 'Cork'. It would refuse 'Mallow' too, but that value is set by the
    // application later on, and the test expects it to count as valid.
    const validate = (value: unknown) => {
      if (value !== 'Cork') throw new Error('No such town');
    };
    const field: HTMLElement = await page.show(`<${tag} value="Cork"></${tag}>`);
    Object.assign(field, { validators: [{ validate }] });
    await page.settle();
    const read = () => [textIn(field), Reflect.get(field, 'value'), Reflect.get(field, 'valid')];
    await userEvent.click(page.find('input, textarea'));
    await userEvent.keyboard('s');
    await interruptions.moved?.(field);
    await page.settle();
    // The rejected text is back with its error, while the value is still the last accepted one.
    expect(read()).toEqual(['Corks', 'Cork', 'invalidShown']);
    field.remove();
    await page.settle();
    // Assigned while the field is out of the page, so it returns with another value than the one
    // its rejected text belongs to, and the text must not come back.
    Object.assign(field, { value: 'Mallow' });
    page.host.append(field);
    await page.settle();
    expect(read()).toEqual(['Mallow', 'Mallow', 'valid']);
  },
);

describe.each(['kx-c-input-text', 'kx-c-text-area', 'kx-combobox-one', 'kx-input-search'])(
  'when %s gets another value while the user is typing',
  (tag) => {
    // Selects the whole text first, so that the new text replaces it instead of being added to it.
    const typeOver = (text: string) => userEvent.keyboard(`{Control>}a{/Control}${text}`);
    const typeAndReplace = async (text: string) => {
      const field: HTMLElement = await page.show(`<${tag} value="Cork"></${tag}>`);
      await userEvent.click(page.find('input, textarea'));
      await typeOver(text);
      // Arrives while 'Tra' is typed but not committed.
      Object.assign(field, { value: 'Mallow' });
      await page.settle();
      // Returns a function, so that the tests can read the state again after further steps.
      return () => [textIn(field), Reflect.get(field, 'value')];
    };

    it('the text stays, and is committed', async () => {
      const read = await typeAndReplace('Tra');
      expect(read()).toEqual(['Tra', 'Mallow']);
      // Completes 'Tra' to 'Tralee'. Enter or the following Tab commits it, and it replaces the
      // 'Mallow' of the application.
      await userEvent.keyboard('lee{Enter}');
      await userEvent.tab();
      // Enter starts a new line in a text area.
      await expect.poll(() => read().map((text) => String(text).trim())).toEqual(['Tralee', 'Tralee']);
    });

    it('it shows the value if the user restores the previous text', async () => {
      const read = await typeAndReplace('Tra');
      // 'Cork' is what the field showed before the edit, so the user has changed nothing. Leaving
      // the field must show 'Mallow' and not store 'Cork' again.
      await typeOver('Cork');
      expect(read()).toEqual(['Cork', 'Mallow']);
      await userEvent.tab();
      await expect.poll(read).toEqual(['Mallow', 'Mallow']);
    });
  },
);

it.each(cases)('after typing "$keys", $markup shows its value again when its form is reset', async (each) => {
  await page.show(`<form>${each.markup}<button>Save</button></form>`);
  const field = Object.assign(page.find('form > *'), each.properties);
  await page.settle();
  // Read before typing, because a reset must bring back this state in all fields, also in those
  // that would otherwise store the typed text.
  const [text, value] = [textIn(field), Reflect.get(field, 'value')];
  await userEvent.click(page.find('input, textarea'));
  await userEvent.keyboard(each.keys);
  await page.settle();
  page.find('form').reset();
  // Fields made by `defineFormField` reset themselves in a timer that was started during
  // `reset()`. This later timer fires after it.
  await new Promise((resolve) => setTimeout(resolve));
  await page.settle();
  // Checked before Tab, because leaving the field might close a list that the reset had left open.
  expect(isAnyListOpen()).toBe(false);
  // Leaving the field would commit a text that had survived the reset.
  await userEvent.tab();
  await page.settle();
  expect([textIn(field), Reflect.get(field, 'value')]).toEqual([text, value]);
});

// The date shows the risk: 04/05/2026 is April 5 in en-US but 4 May in en-GB. It was typed as the
// former, so the expected value is 2026-04-05.
it.each([
  ['<kx-c-input-text></kx-c-input-text>', 'Corks', 'Corks'],
  ['<kx-input-text></kx-input-text>', 'Corks', 'Corks'],
  ['<kx-input-date></kx-input-date>', '04/05/2026', '2026-04-05'],
])('a text that is typed into %s keeps its meaning when the language changes', async (markup, text, value) => {
  const changeTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
  await changeTo('en-US');
  try {
    const field: HTMLElement = await page.show(markup);
    await userEvent.click(page.find('input'));
    await userEvent.keyboard(text);
    // The language changes while the text is typed but not committed. The Tab below commits it
    // under the new language.
    await changeTo('en-GB');
    await page.settle();
    await userEvent.tab();
    await page.settle();
    expect(Reflect.get(field, 'value')).toBe(value);
  } finally {
    // The locale is global to the page, so it is set back even if the test fails.
    await changeTo('en');
  }
});

it('fields in a disabled fieldset ignore presses on their icons', async () => {
  await page.show(
    '<fieldset disabled><kx-c-input-text></kx-c-input-text><kx-c-select-multiple></kx-c-select-multiple></fieldset>',
  );
  // 'always' shows the clear icon without focus or hovering, so there is something to press.
  Object.assign(page.find('kx-c-input-text'), { value: 'Cork', clearIcon: 'always' });
  Object.assign(page.find('kx-c-select-multiple'), { data: options, value: new Set([1]) });
  await page.settle();
  page.find('.kx-clear-icon').click();
  page.find('kx-c-select-multiple .kx-text-field-container').click();
  await page.settle();
  const isOpen = document.querySelector('.kx-select-multiple-open') !== null;
  // The text wasn't cleared and the list didn't open.
  expect([page.find('input').value, isOpen]).toEqual(['Cork', false]);
});
