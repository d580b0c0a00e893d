import { expect, test } from 'vitest';
import { IntlNumberConverter } from '../../ids/kxconverter-number.ts';
import { LengthValidator } from '../../ids/kxvalidator-length.ts';
import { RequiredValidator } from '../../ids/kxvalidator-required.ts';
import { PlainHolder, ValueModel, type ValueRules } from '../../ids/kxvaluemodel.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';

interface Options extends Partial<ValueRules<unknown, string>> {
  readonly value?: unknown;
  readonly converter?: ConverterLike;
  readonly isRequired?: boolean;
  readonly validators?: readonly ValidatorLike[];
}

function makeField({ value = null, converter, isRequired, validators = [], ...rules }: Options) {
  const writtenValues: unknown[] = [];
  const state = new PlainHolder<unknown, string>(null, '', (changes) => {
    if ('value' in changes) writtenValues.push(changes.value);
  });
  const model = new ValueModel<unknown>(
    {
      parse: (text) => (converter?.parse ? converter.parse(text) : text),
      format: (given) => String((converter?.format ? converter.format(given) : given) ?? ''),
      formatWithoutConverter: (given) => String(given ?? ''),
      getRequired: () => (isRequired ? new RequiredValidator() : undefined),
      getChecks: () => ({ synchronous: validators, asynchronous: [] }),
      ...rules,
    },
    state,
  );
  model.setValue(value);
  writtenValues.length = 0;
  const getMessages = () => [...state.custom, ...state.shown].map(({ detail }) => detail);
  return { model, state, written: writtenValues, getMessages };
}

/** A validator whose results are set by the test. */
function slowCheck() {
  const answers = new Map<unknown, (error?: string) => void>();
  const validate = (value: unknown) =>
    new Promise<void>((resolve, reject) => {
      answers.set(value, (error) => (error ? reject(new Error(error)) : resolve()));
    });
  return { validate, answer: (value: unknown, error?: string) => answers.get(value)?.(error) };
}

const roundingConverter = new IntlNumberConverter({ maximumFractionDigits: 2 });

test('a value keeps its precision until the user types another text', async () => {
  const { model, state, written } = makeField({ value: 1234.5678, converter: roundingConverter });
  expect(state.text).toBe('1,234.57');
  expect(await model.commit()).toBe('valid');
  model.write('about');
  expect(await model.commit()).toBe('invalid');
  model.write('1,234.57');
  expect([await model.commit(), state.valid, state.value, written]).toEqual(['valid', 'valid', 1234.5678, []]);
  model.write('1234.6');
  expect([await model.commit(), written, state.text]).toEqual(['valid', [1234.6], '1,234.6']);
});

test('a new converter formats an unchanged value, and parses a typed text', async () => {
  let converter = roundingConverter;
  const format = (value: unknown) => converter.format(Number(value));
  const { model, state } = makeField({ value: 0.125, format, parse: (text) => converter.parse(text) });
  converter = new IntlNumberConverter({ style: 'percent', maximumFractionDigits: 1 });
  model.reconvert();
  expect([state.text, state.value]).toEqual(['12.5%', 0.125]);
  model.write('30');
  converter = roundingConverter;
  model.reconvert();
  expect([await model.commit(), state.text, state.value]).toEqual(['valid', '30', 30]);
});

test('a missing value makes the field invalid at once, but its message is hidden until it is requested', async () => {
  const { model, state, getMessages } = makeField({ isRequired: true });
  expect([state.valid, getMessages()]).toEqual(['invalidHidden', []]);
  model.showHidden();
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['Enter a value.']]);
  model.reset();
  expect([state.valid, getMessages()]).toEqual(['invalidHidden', []]);
  expect([await model.commit(), getMessages()]).toEqual(['invalid', ['Enter a value.']]);
});

test('messages are in the order of their validators, whichever finishes first', async () => {
  const [first, second] = [slowCheck(), slowCheck()];
  const { model, state, getMessages } = makeField({ validators: [first, new LengthValidator({ min: 3 }), second] });
  model.write('ab');
  const outcome = model.commit();
  second.answer('ab', 'Second');
  await Promise.resolve();
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['Enter 3 or more characters.', 'Second']]);
  first.answer('ab', 'First');
  expect([await outcome, getMessages()]).toEqual(['invalid', ['Enter 3 or more characters.', 'First', 'Second']]);
});

test.each<[string, (field: ReturnType<typeof makeField>) => unknown, unknown]>([
  ['another text', ({ model }) => model.commitText('new'), null],
  ['a value set by the application', ({ model }) => model.setValue('of the page'), 'of the page'],
  ['a reset', ({ model }) => model.reset(), null],
])('a validation result that arrives after %s changes nothing', async (_, supersede, expected) => {
  const check = slowCheck();
  const field = makeField({ validators: [check] });
  field.model.write('old');
  const outcome = field.model.commit();
  supersede(field);
  check.answer('old', 'Wrong');
  expect([await outcome, field.getMessages(), field.state.value]).toEqual(['stale', [], expected]);
});

test('new validation rules do not interrupt a running validation', async () => {
  const check = slowCheck();
  const { model, state } = makeField({ validators: [check] });
  model.write('a');
  const outcome = model.commit();
  model.checkAgain();
  expect(state.valid).toBe('pending');
  model.reconvert();
  check.answer('a');
  expect([await outcome, state.valid, state.value, state.text]).toEqual(['valid', 'valid', 'a', 'a']);
});

test('an error set by the application makes the value invalid until the user enters another value', async () => {
  const custom = [{ detail: 'The server refused it.' }];
  const { model, state, getMessages } = makeField({ value: 'a' });
  model.setCustom(custom);
  expect([state.valid, getMessages()]).toEqual(['invalidShown', ['The server refused it.']]);
  expect([await model.commitText('b', { keepsMessages: true }), state.value, state.valid]).toEqual([
    'valid',
    'b',
    'invalidShown',
  ]);
  expect([await model.commitText('c'), state.valid, getMessages()]).toEqual(['valid', 'valid', []]);
});

test.each([
  [false, 0],
  [true, 1],
])(
  'an unreadable text keeps messages of the application if the rules say so: %s',
  async (keepsCustomWhenUnreadable, expectedCount) => {
    const { model, state } = makeField({ converter: roundingConverter, keepsCustomWhenUnreadable });
    model.setCustom([{ detail: 'Ask first.', severity: 'info' }]);
    expect([await model.commitText('a dozen'), state.custom.length, state.shown.length]).toEqual([
      'invalid',
      expectedCount,
      1,
    ]);
  },
);
