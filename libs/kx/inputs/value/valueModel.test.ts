/*
 * Tests `ValueModel` with a plain object as its state, so no element or page is needed.
 * `makeField` connects the model to callbacks that convert, validate and store values, and the
 * tests type a text, commit it and then read the state. An accepted value goes back through
 * `model.show`, which writes the formatted text into the same state. `slowCheck` supplies
 * validators that answer when the test tells them to, so a test can change the field while a
 * validation is running.
 */
import { expect, test } from 'vitest';
import { IntlNumberConverter } from '../../ids/kxconverter-number.ts';
import { LengthValidator } from '../../ids/kxvalidator-length.ts';
import { RequiredValidator } from '../../ids/kxvalidator-required.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import { converterOptionOptions, requiredOptionOptions } from '../editableValue/validationRequest.ts';
import { messagesOfError } from './messageLists.ts';
import { type ValueHolder, ValueModel, type ValueRules } from './valueModel.ts';

/**
 * Besides these shortcuts, a test can pass callbacks of `ValueRules`, which replace the defaults
 * in `makeField`.
 */
interface Options extends Partial<ValueRules> {
  readonly value?: unknown;
  readonly converter?: ConverterLike;
  readonly isRequired?: boolean;
  readonly validators?: readonly ValidatorLike[];
}

function makeField({ value = null, converter, isRequired, validators = [], ...rules }: Options) {
  const writtenValues: unknown[] = [];
  // The mapped type removes `readonly`, because the tests and callbacks write `value` and `text`
  // directly.
  const state: { -readonly [Name in keyof ValueHolder]: ValueHolder[Name] } = {
    value,
    text: '',
    valid: null,
    custom: [],
    shown: [],
    hidden: [],
    set: (changes) => Object.assign(state, changes),
  };
  const model = new ValueModel(
    {
      parse: (text) => (converter?.parse ? converter.parse(String(text)) : text),
      // Null is displayed as an empty text.
      format: (given) => String((converter?.format ? converter.format(given) : given) ?? ''),
      getRequired: () => (isRequired ? new RequiredValidator() : undefined),
      // Validators that return promises can be listed here too: `startValidation` recognizes the
      // promise and treats it as pending.
      getChecks: () => ({ synchronous: validators, asynchronous: [] }),
      canChange: () => true,
      messagesOf: (error, display) => messagesOfError(error, { display }),
      // Stores the value and then formats it, so a committed "1234.6" is displayed as "1,234.6".
      accept: (accepted) => {
        writtenValues.push(accepted);
        state.value = accepted;
        model.show(accepted);
      },
      addBusyState: () => () => undefined,
      ...rules,
    },
    state,
  );
  /** Sets the value as applications do. */
  const setValue = (next: unknown) => {
    // The value must be stored first, because `startOver` checks the stored value for being
    // missing. `show` comes last, because `startOver` would remove the message of a value that
    // can't be formatted.
    state.value = next;
    model.startOver({});
    model.show(next);
  };
  // Brings the initial text and validity in line with the value. Until then `valid` is null.
  setValue(value);
  return {
    model,
    state,
    setValue,
    written: writtenValues,
    // Leaves out hidden messages, so the tests see what a user would see.
    getMessages: () => [...state.custom, ...state.shown].map(({ detail }) => detail),
    // Changes only the state. The model notices the new text when it is committed.
    type: (text: string) => {
      state.text = text;
    },
    commit: () => model.commit(state.text),
  };
}

/** A validator whose results are set by the test. */
function slowCheck() {
  // Keyed by the validated value, so that a test can answer the check of "old" after "new" was
  // committed.
  const answers = new Map<unknown, (error?: string) => void>();
  const validate = (value: unknown) =>
    new Promise<void>((resolve, reject) => {
      // An error text rejects the promise, which the model treats as a failed check. No text means
      // that the value is valid.
      answers.set(value, (error) => (error ? reject(new Error(error)) : resolve()));
    });
  return { validate, answer: (value: unknown, error?: string) => answers.get(value)?.(error) };
}

const roundingConverter = new IntlNumberConverter({ maximumFractionDigits: 2 });

test('a value keeps its precision until the user types another text', async () => {
  const { state, written, type, commit } = makeField({ value: 1234.5678, converter: roundingConverter });
  expect(state.text).toBe('1,234.57');
  expect(await commit()).toBe(true);
  type('about');
  expect(await commit()).toBe(false);
  // The failed commit of "about" doesn't make the model forget the formatted text. Typing it again
  // therefore yields the stored 1234.5678, not 1234.57, and nothing is written.
  type('1,234.57');
  expect([await commit(), state.valid, state.value, written]).toEqual([true, 'valid', 1234.5678, []]);
  type('1234.6');
  expect([await commit(), written, state.text]).toEqual([true, [1234.6], '1,234.6']);
});

test('a new converter formats an unchanged value, and parses a typed text', async () => {
  // The callbacks read this variable at each call, so assigning it replaces the converter of the
  // existing model.
  let converter = roundingConverter;
  const format = (value: unknown) => converter.format(Number(value));
  const { model, state, type, commit } = makeField({
    value: 0.125,
    format,
    parse: (text) => converter.parse(String(text)),
  });
  converter = new IntlNumberConverter({ style: 'percent', maximumFractionDigits: 1 });
  model.reconvert(converterOptionOptions);
  expect([state.text, state.value]).toEqual(['12.5%', 0.125]);
  // This text is neither formatted nor committed yet, so `reconvert` leaves it alone and the later
  // commit parses it with the converter of that moment.
  type('30');
  converter = roundingConverter;
  model.reconvert(converterOptionOptions);
  expect([await commit(), state.text, state.value]).toEqual([true, '30', 30]);
});

test('a missing value makes the field invalid at once, but its message is hidden until it is requested', async () => {
  const { model, state, setValue, commit, getMessages } = makeField({ isRequired: true });
  expect([state.valid, getMessages()]).toEqual(['invalidHidden', []]);
  model.showHidden();
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['Enter a value.']]);
  // Setting even the same value starts over, which hides the message again.
  setValue(state.value);
  expect([state.valid, getMessages()]).toEqual(['invalidHidden', []]);
  // `commit` shows the message at once, while `startOver` only records it as hidden.
  expect([await commit(), getMessages()]).toEqual([false, ['Enter a value.']]);
});

test('messages are in the order of their validators, whichever finishes first', async () => {
  const [first, second] = [slowCheck(), slowCheck()];
  const { state, type, commit, getMessages } = makeField({
    validators: [first, new LengthValidator({ min: 3 }), second],
  });
  // Two letters are too few for the `LengthValidator`. Its synchronous error is shown before
  // either slow check answers, and stays first.
  type('ab');
  const outcome = commit();
  second.answer('ab', 'Second');
  // Lets the model handle the rejection before the state is read.
  await Promise.resolve();
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['Enter 3 or more characters.', 'Second']]);
  first.answer('ab', 'First');
  expect([await outcome, getMessages()]).toEqual([false, ['Enter 3 or more characters.', 'First', 'Second']]);
});

// Each action starts a new run in the model, so the late error of "old" is dropped and its commit
// returns false. The check of "new" is never answered, which is why the value stays null in the
// first case.
test.each<[string, (field: ReturnType<typeof makeField>) => unknown, unknown]>([
  ['another text', ({ model }) => model.commit('new'), null],
  ['a value set by the application', ({ setValue }) => setValue('of the page'), 'of the page'],
  ['a reset', ({ state, setValue }) => setValue(state.value), null],
])('a validation result that arrives after %s changes nothing', async (_, supersede, expected) => {
  const check = slowCheck();
  const field = makeField({ validators: [check] });
  field.type('old');
  const outcome = field.commit();
  supersede(field);
  check.answer('old', 'Wrong');
  expect([await outcome, field.getMessages(), field.state.value]).toEqual([false, [], expected]);
});

test('new validation rules do not interrupt a running validation', async () => {
  const check = slowCheck();
  const { model, state, type, commit } = makeField({ validators: [check] });
  type('a');
  const outcome = commit();
  model.checkAgain(requiredOptionOptions);
  expect(state.valid).toBe('pending');
  // The value is still null, so this empties the text for now. `show` also updates the text that
  // `commit` compares with, so the change isn't mistaken for typing, and the accepted "a" is
  // displayed.
  model.reconvert(converterOptionOptions);
  check.answer('a');
  expect([await outcome, state.valid, state.value, state.text]).toEqual([true, 'valid', 'a', 'a']);
});

test('an error set by the application makes the value invalid until the user enters another value', async () => {
  const custom = [{ detail: 'The server refused it.' }];
  const { model, state, getMessages } = makeField({ value: 'a' });
  model.setCustom(custom);
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['The server refused it.']]);
  // This request keeps the application's messages. Its error then doesn't block the value: "b" is
  // stored, although the field stays invalid.
  expect([await model.commit('b', { request: requiredOptionOptions }), state.value, state.valid]).toEqual([
    true,
    'b',
    'invalidShown',
  ]);
  // Without a request, `commit` removes the application's messages before it validates.
  expect([await model.commit('c'), state.valid, getMessages()]).toEqual([true, 'valid', []]);
});

test("a text that can't be parsed removes the application's messages", async () => {
  const { model, state, getMessages } = makeField({ converter: roundingConverter });
  model.setCustom([{ detail: 'Ask first.', severity: 'info' }]);
  // Messages are cleared before parsing, so the only one left is the converter's error.
  expect([await model.commit('a dozen'), state.custom, getMessages().length]).toEqual([false, [], 1]);
});
