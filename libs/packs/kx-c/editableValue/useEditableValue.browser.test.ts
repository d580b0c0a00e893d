/*
 * Tests the value, validation and help text hooks together, through a small custom element in a
 * real page. The element renders an input for the text, an output for the messages and a small
 * element for the help. Each test shows the element, changes it through its properties or by a
 * simulated entry, waits for the page to settle, and compares the element's properties with what
 * is rendered.
 */
import { Context } from 'kxs/kxcontext';
import type { ConverterLike } from 'kxs/kxconverter';
import { anything, type ElementOf, element, object } from 'kxs/kxelement';
import { useTestPage } from 'kxs/kxtestpage';
import { createElement } from 'preact';
import { expect, it } from 'vitest';
import { defineFormField, type FormFieldProps } from '../formField/defineFormField.tsx';
import { type FormFieldHandle, useFormFieldHandle } from '../formField/handle.ts';
import { type FieldValidator, textFieldDetails, textFieldProperties } from '../formField/properties.ts';
import { useAssistiveText } from './useAssistiveText.ts';
import { useEditableValue } from './useEditableValue.ts';

/**
 * Strings are included so that a test can set a value that the converters below refuse to format.
 */
type Amount = number | string;

const amount = element(
  'test-amount',
  {
    ...textFieldProperties,
    value: anything<Amount | null>().or(null).writeback(),
    converter: object<ConverterLike<Amount>>(),
  },
  textFieldDetails,
);

declare global {
  interface HTMLElementTagNameMap {
    'test-amount': ElementOf<typeof amount, FormFieldHandle>;
  }
}

defineFormField(amount, ({ ref, addBusyState, ...props }: FormFieldProps<typeof amount>) => {
  const { methods, textFieldProps } = useEditableValue({ ...props, addBusyState });
  useFormFieldHandle(ref, methods);
  // `addBusyState` was taken out of `props` above, so fetching hints doesn't make the page busy
  // here.
  const { assistiveText = '' } = useAssistiveText(props);
  const { messages = [], value, onInput, onCommit } = textFieldProps;
  const handleChange = ({ currentTarget }: { readonly currentTarget: HTMLInputElement }) => {
    // The typed text has to be recorded before the commit, which compares the displayed text
    // before and after validation to notice further typing.
    onInput(currentTarget);
    void onCommit(currentTarget);
  };
  return [
    createElement('input', { value, onChange: handleChange }),
    createElement('output', null, messages.map(({ detail }) => detail).join(', ')),
    createElement('small', null, assistiveText),
  ];
});

const page = useTestPage();

/** Creates a converter that displays amounts in euros (1) or cents (100). */
const converterFor = (unitsPerEuro: number, hint = ''): ConverterLike<Amount> => ({
  parse(text) {
    // For example, 'none' gives NaN and is rejected, while '-200' in cents gives -2.
    if (Number.isNaN(Number(text))) throw new Error('Not an amount');
    return Number(text) / unitsPerEuro;
  },
  format(value) {
    if (typeof value !== 'number') throw new Error('Nothing to count');
    return String(value * unitsPerEuro);
  },
  getHint: () => hint,
});

const [euros, cents] = [converterFor(1), converterFor(100, 'In cents')];
/**
 * A missing value passes, since `Number(null)` is 0.
 */
const positive: FieldValidator = {
  validate(value) {
    if (Number(value) < 0) throw new Error('Not below zero');
  },
  getHint: () => 'From zero',
};
const withFailingHint: FieldValidator = {
  validate() {},
  // A getter creates the rejected promise only when the hint is read. As a plain property it would
  // be rejected while the module loads, with nothing there to handle it.
  get hint() {
    return Promise.reject(new Error('No connection'));
  },
};
const pageError = [{ severity: 'error', detail: 'Refused' }] as const;

function read() {
  const { value, valid, rawValue } = page.find('test-amount');
  return { value, valid, rawValue, text: page.find('input').value, messages: page.find('output').textContent };
}

/**
 * Setting `value` from a script fires no event, so the change event is dispatched by hand. It
 * needn't bubble, because Preact listens on the input itself.
 */
async function write(text: string): Promise<void> {
  const input = page.find('input');
  input.value = text;
  input.dispatchEvent(new Event('change'));
  await page.settle();
}

it('a field starts with its value, and hides the error about a missing value until showMessages() is called', async () => {
  const field = await page.show('<test-amount required required-message-detail="How much?"></test-amount>');
  expect(read()).toEqual({ value: null, valid: 'invalidHidden', rawValue: '', text: '', messages: '' });
  field.showMessages();
  await page.settle();
  expect(read()).toMatchObject({ valid: 'invalidShown', messages: 'How much?' });
  field.required = false;
  await page.settle();
  expect(read()).toMatchObject({ valid: 'valid', messages: '' });
  // Requiring a value again starts with a hidden message, even though the earlier one had been
  // shown.
  field.required = true;
  await page.settle();
  expect(read()).toMatchObject({ valid: 'invalidHidden', messages: '' });
});

it('a field immediately shows errors set by the application, and errors of formatting the value', async () => {
  const field = await page.show('<test-amount></test-amount>', { value: 3, messagesCustom: pageError });
  expect(read()).toMatchObject({ value: 3, valid: 'invalidShown', messages: 'Refused' });
  // An info message doesn't count as an error, so replacing the error with it makes the field
  // valid again.
  field.messagesCustom = [{ severity: 'info', detail: 'Saved' }];
  await page.settle();
  expect(read()).toMatchObject({ valid: 'valid', messages: 'Saved' });
  field.displayOptions = { messages: 'none' };
  await page.settle();
  expect(read()).toMatchObject({ messages: '' });
  // The converter can't format 'many', so the field falls back to the unconverted text and shows
  // the converter's error.
  await page.show('<test-amount></test-amount>', { value: 'many', converter: euros });
  expect(read()).toMatchObject({ text: 'many', valid: 'invalidShown', messages: 'Nothing to count' });
});

it('a field applies validators, converters and values that the application sets after the user has typed', async () => {
  const field = await page.show('<test-amount></test-amount>', { value: 1, converter: euros, validators: [positive] });
  const events: unknown[] = [];
  field.onValueChanged = ({ detail: { value, updatedFrom } }) => events.push([value, updatedFrom]);
  // The text can be parsed but fails the validator, so the value stays 1 and no event is recorded.
  await write('-2');
  expect(read()).toMatchObject({ value: 1, text: '-2', valid: 'invalidShown', messages: 'Not below zero' });
  // The refused text is validated again when the validators change.
  field.validators = [];
  await page.settle();
  expect(read()).toMatchObject({ value: -2, text: '-2', valid: 'valid', messages: '' });
  // Only the text changes: -2 times 100 is shown as '-200', and the value keeps its amount without
  // an event.
  field.converter = cents;
  await page.settle();
  expect(read()).toMatchObject({ value: -2, text: '-200', rawValue: '-200' });
  // This text can't be parsed, so it is never stored. The application's value then replaces it and
  // removes its error.
  await write('none');
  field.value = 4;
  await page.settle();
  expect(read()).toEqual({ value: 4, text: '400', rawValue: '400', valid: 'valid', messages: '' });
  // Exactly two changes are reported. The first counts as internal although new validators
  // triggered it, because the user had typed the value.
  expect(events).toEqual([
    [-2, 'internal'],
    [4, 'external'],
  ]);
});

it('a field keeps the page busy while it validates', async () => {
  const field = await page.show('<test-amount id="city"></test-amount>');
  let pass: (() => void) | undefined;
  // The check stays open until the test calls `pass`, which holds the field in its pending state.
  field.validators = [{ validate: () => new Promise<void>((resolve) => (pass = resolve)) }];
  await page.settle();
  // Not awaited yet, because the validation can't finish before `pass` is called below.
  const written = write('5');
  // The description is that of the busy state held while asynchronous checks are awaited.
  await expect(Context.getContext(field).getBusyContext().whenReady(0)).rejects.toThrow(
    'test-amount id=city is running validation',
  );
  expect(field.valid).toBe('pending');
  pass?.();
  await written;
  // Without a converter the text itself is stored, so the value is '5' and not a number.
  expect(read()).toMatchObject({ value: '5', valid: 'valid' });
});

it('a field shows only the most important help text', async () => {
  const slow = [positive, { validate() {}, hint: Promise.resolve('Whole') }, withFailingHint];
  const field = await page.show('<test-amount></test-amount>', { converter: cents, validators: slow });
  const help = () => page.find('small').textContent;
  // Polls because no busy state covers the fetching. The immediate hint comes first, and the
  // rejected one leaves no empty line.
  await expect.poll(help).toBe('From zero\nWhole');
  field.validators = [positive];
  // The properties add up from step to step, and each new one outranks the text shown before it.
  const steps = [
    [{ displayOptions: { validatorHint: 'none' } }, 'In cents'],
    [{ helpHints: { definition: 'What it costs' } }, 'What it costs'],
    [{ help: { instruction: 'Ask first' } }, 'Ask first'],
  ] as const;
  for (const [properties, text] of steps) {
    Object.assign(field, properties);
    await page.settle();
    expect(help()).toBe(text);
  }
});
