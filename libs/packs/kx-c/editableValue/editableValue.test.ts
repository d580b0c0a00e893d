import { RequiredValidator } from 'kxs/kxvalidator-required';
import { describe, expect, it } from 'vitest';
import type { FieldValidator, ValidState } from '../formField/properties.ts';
import { ComponentMessaging } from './componentMessaging.ts';
import { EditableValue } from './editableValue.ts';
import { FieldValidation } from './fieldValidation.ts';
import type { MessageList } from './messages.ts';

const custom: MessageList = [{ severity: 'error', detail: 'The server refuses this' }];

/** Reads amounts, rounds what it shows, and refuses texts that are none. */
const converter = {
  parse(text: string): number {
    if (Number.isNaN(Number(text))) throw new Error('Not an amount');
    return Number(text);
  },
  format: (value: number) => value.toFixed(1),
};

const refuse = (limit: number, detail: string): FieldValidator => ({
  validate(value) {
    if (Number(value) > limit) throw new Error(detail);
  },
});

/** Answers each check when the test says so. */
class SlowValidator implements FieldValidator {
  readonly answers: ((error?: Error) => void)[] = [];

  validate(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.answers.push((error) => (error ? reject(error) : resolve()));
    });
  }
}

function makeField(validators: readonly FieldValidator[] = [], required = false) {
  const busy = new Set<string>();
  const addBusyState = (work: string) => {
    busy.add(work);
    return () => void busy.delete(work);
  };
  const messagesCustom = { value: custom };
  const messaging = new ComponentMessaging(messagesCustom, { value: [] }, { value: [] });
  const valid: { value: ValidState } = { value: 'valid' };
  const implicitValidators = required ? [new RequiredValidator({ messageDetail: 'Required' })] : [];
  const rules = { current: { implicitValidators, validators, addBusyState, converter } };
  const validation = new FieldValidation(messaging, valid, rules);
  const value: { value: number | null } = { value: 1.25 };
  const displayValue = { value: '' };
  const field = new EditableValue<number>({ messaging, validation, value, displayValue, rules });
  field.refreshDisplayValue();
  return {
    field,
    busy,
    messaging,
    /** What the user sees, and what is stored. */
    state: () => ({
      value: value.value,
      text: displayValue.value,
      valid: valid.value,
      messages: messaging.visibleMessages.map(({ detail }) => detail),
    }),
    write(text: string) {
      field.onInput({ value: text });
      return field.onCommit({ value: text });
    },
  };
}

describe('what a user writes', () => {
  const isNew = { messages: ['The server refuses this'], valid: 'valid' };

  it('becomes the value, and takes the messages of the page away', async () => {
    const { write, state } = makeField();
    expect(state()).toEqual({ ...isNew, value: 1.25, text: '1.3' });
    await write('2.34');
    expect(state()).toEqual({ value: 2.34, text: '2.3', valid: 'valid', messages: [] });
    await write('');
    expect(state()).toMatchObject({ value: null, text: '' });
  });

  it('stays as it is where it cannot be read or is refused, by all who have something to say', async () => {
    const { write, state } = makeField([refuse(50, 'Too much'), refuse(90, 'Far too much')], true);
    await write('ten');
    const unreadable = { value: 1.25, text: 'ten', valid: 'invalidShown' };
    expect(state()).toEqual({ ...unreadable, messages: ['The server refuses this', 'Not an amount'] });
    await write('99');
    expect(state()).toEqual({ ...unreadable, text: '99', messages: ['Too much', 'Far too much'] });
    await write('');
    expect(state()).toEqual({ ...unreadable, text: '', messages: ['Required'] });
  });

  it('is stored once a slow check has passed, unless something newer came', async () => {
    const slow = new SlowValidator();
    const { write, state, busy } = makeField([slow]);
    const first = write('2');
    const second = write('3');
    expect(busy).toEqual(new Set(['running validateValueOnInternalChange', 'running validation']));
    slow.answers[1]?.();
    await second;
    slow.answers[0]?.(new Error('Too late'));
    await first;
    expect(state()).toEqual({ value: 3, text: '3.0', valid: 'valid', messages: [] });
    expect(busy.size).toBe(0);
  });

  it.each<[string, (field: EditableValue<number>) => unknown, object]>([
    ['the user writes on', (field) => field.onInput({ value: '25' }), { value: 2, text: '25', valid: 'valid' }],
    [
      'the user leaves a text that cannot be read',
      (field) => {
        field.onInput({ value: 'two' });
        return field.onCommit({ value: 'two' });
      },
      { value: 1.25, text: 'two', valid: 'invalidShown', messages: ['Not an amount'] },
    ],
    ['the page sets a value', (field) => field.takeFromPage(7), { value: 7, text: '7.0', valid: 'valid' }],
    ['the page resets the field', (field) => field.reset(), { value: 1.25, text: '1.3', valid: 'valid' }],
  ])('loses nothing newer when a slow check ends after %s', async (_case, meanwhile, expected) => {
    for (const start of ['commit', 'validate'] as const) {
      const slow = new SlowValidator();
      const { field, state, write } = makeField([slow]);
      field.onInput({ value: '2' });
      const done = start === 'commit' ? write('2') : field.validate();
      await meanwhile(field);
      slow.answers[0]?.();
      await done;
      expect(state()).toMatchObject(expected);
    }
  });
});

describe('a field that is asked whether it is valid', () => {
  it('reads what was written, and keeps a value that it only shows rounded', async () => {
    const { field, state } = makeField([refuse(50, 'Too much')]);
    expect(await field.validate()).toBe('valid');
    expect(state()).toEqual({ value: 1.25, text: '1.3', valid: 'valid', messages: [] });
    field.onInput({ value: '51' });
    expect(await field.validate()).toBe('invalid');
    field.onInput({ value: '5' });
    expect(await field.validate()).toBe('valid');
    expect(state()).toMatchObject({ value: 5, text: '5.0' });
  });

  it('notes that something is missing, and says so when it is asked to', () => {
    const { field, state, messaging } = makeField([], true);
    field.takeFromPage(null);
    expect(state()).toEqual({ value: null, text: '', valid: 'invalidHidden', messages: [] });
    field.showMessages();
    field.showMessages();
    expect(state()).toMatchObject({ valid: 'invalidShown', messages: ['Required'] });
    expect(messaging.hasHiddenMessages()).toBe(false);
    field.reset();
    expect(state()).toMatchObject({ valid: 'invalidHidden', messages: [] });
  });
});
