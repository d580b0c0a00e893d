/*
 * Tests EditableValue together with the real messaging and validation classes, without rendering
 * anything. The function makeField connects the three through plain objects that serve as cells,
 * and its state function reads these back, so that tests can compare the stored value, text,
 * validity and visible messages. Input arrives either through write, which types and commits a
 * text, or through methods of the field. With SlowValidator, a test decides when and in which
 * order the checks end.
 */
import { RequiredValidator } from 'kxs/kxvalidator-required';
import { describe, expect, it } from 'vitest';
import type { FieldValidator, ValidState } from '../formField/properties.ts';
import { ComponentMessaging } from './componentMessaging.ts';
import { EditableValue } from './editableValue.ts';
import { FieldValidation } from './fieldValidation.ts';
import type { MessageList } from './messages.ts';

const applicationMessages: MessageList = [{ severity: 'error', detail: 'The server refuses this' }];

/** Parses amounts, displays them rounded, and throws for texts that aren't numbers. */
const converter = {
  // An empty text must not get here: Number('') is 0, but the tests expect null for it.
  parse(text: string): number {
    if (Number.isNaN(Number(text))) throw new Error('Not an amount');
    return Number(text);
  },
  // Rounding makes text and value differ, for example "1.3" for 1.25, which reveals whether a
  // value was needlessly parsed back from its text.
  format: (value: number) => value.toFixed(1),
};

const createMaximum = (limit: number, detail: string): FieldValidator => ({
  validate(value) {
    if (Number(value) > limit) throw new Error(detail);
  },
});

/** Validator whose checks finish when the test calls `answers`. */
class SlowValidator implements FieldValidator {
  /**
   * One entry for each call of validate, in the order of the calls. Calling an entry with an error
   * refuses the value, calling it without one accepts it.
   */
  readonly answers: ((error?: Error) => void)[] = [];

  validate(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.answers.push((error) => (error ? reject(error) : resolve()));
    });
  }
}

function makeField(validators: readonly FieldValidator[] = [], required = false) {
  const busy = new Set<string>();
  // Returns the function that ends the busy state. Equal descriptions share one entry in the set,
  // so the first run to end removes it for the others too.
  const addBusyState = (work: string) => {
    busy.add(work);
    return () => void busy.delete(work);
  };
  // The field starts with an error from the application although its state is "valid", so that
  // tests can see when this message is cleared.
  const messagesCustom = { value: applicationMessages };
  const messaging = new ComponentMessaging(messagesCustom, { value: [] }, { value: [] });
  const valid: { value: ValidState } = { value: 'valid' };
  const implicitValidators = required ? [new RequiredValidator({ messageDetail: 'Required' })] : [];
  const rules = { current: { implicitValidators, validators, addBusyState, converter } };
  const validation = new FieldValidation(messaging, valid, rules);
  const value: { value: number | null } = { value: 1.25 };
  const displayValue = { value: '' };
  const field = new EditableValue<number>({ messaging, validation, value, displayValue, rules });
  // The text starts out empty, and this call fills it with the formatted value.
  field.refreshDisplayValue();
  return {
    field,
    busy,
    messaging,
    /** Returns the visible state of the field and its stored value. */
    state: () => ({
      value: value.value,
      text: displayValue.value,
      valid: valid.value,
      messages: messaging.visibleMessages.map(({ detail }) => detail),
    }),
    // Returns the promise of the commit, so a test can start a slow validation and act before it
    // ends.
    write(text: string) {
      field.onInput({ value: text });
      return field.onCommit({ value: text });
    },
  };
}

describe('user input', () => {
  const initialState = { messages: ['The server refuses this'], valid: 'valid' };

  it("becomes the value and clears the application's messages", async () => {
    const { write, state } = makeField();
    expect(state()).toEqual({ ...initialState, value: 1.25, text: '1.3' });
    await write('2.34');
    expect(state()).toEqual({ value: 2.34, text: '2.3', valid: 'valid', messages: [] });
    await write('');
    expect(state()).toMatchObject({ value: null, text: '' });
  });

  it("leaves the value unchanged if it can't be parsed or is refused, and shows all errors", async () => {
    const { write, state } = makeField([createMaximum(50, 'Too much'), createMaximum(90, 'Far too much')], true);
    // Parsing fails here, so the application's message stays beside the new one. The readable "99"
    // below removes it.
    await write('ten');
    const unreadable = { value: 1.25, text: 'ten', valid: 'invalidShown' };
    expect(state()).toEqual({ ...unreadable, messages: ['The server refuses this', 'Not an amount'] });
    // Exceeds both limits, 50 and 90, so the errors of both validators are expected.
    await write('99');
    expect(state()).toEqual({ ...unreadable, text: '99', messages: ['Too much', 'Far too much'] });
    // An empty value counts as 0 in the maximum checks and passes them, which leaves only the
    // error about the missing value.
    await write('');
    expect(state()).toEqual({ ...unreadable, text: '', messages: ['Required'] });
  });

  it('is stored after a slow validation, unless a newer input was stored first', async () => {
    const slow = new SlowValidator();
    const { write, state, busy } = makeField([slow]);
    const first = write('2');
    const second = write('3');
    expect(busy).toEqual(new Set(['running validateValueOnInternalChange', 'running validation']));
    // The newer input is accepted first and stored as 3. The refusal of the older one, which
    // follows, must change neither the value nor the messages.
    slow.answers[1]?.();
    await second;
    slow.answers[0]?.(new Error('Too late'));
    await first;
    expect(state()).toEqual({ value: 3, text: '3.0', valid: 'valid', messages: [] });
    expect(busy.size).toBe(0);
  });

  it.each<[string, (field: EditableValue<number>) => unknown, object]>([
    ['the user continues typing', (field) => field.onInput({ value: '25' }), { value: 2, text: '25', valid: 'valid' }],
    [
      'the user enters a text that cannot be parsed',
      (field) => {
        field.onInput({ value: 'two' });
        return field.onCommit({ value: 'two' });
      },
      { value: 1.25, text: 'two', valid: 'invalidShown', messages: ['Not an amount'] },
    ],
    ['the application sets a value', (field) => field.setFromApplication(7), { value: 7, text: '7.0', valid: 'valid' }],
    ['the application resets the field', (field) => field.reset(), { value: 1.25, text: '1.3', valid: 'valid' }],
  ])('a slow validation overwrites nothing newer when it ends after %s', async (_case, action, expected) => {
    // Committing and calling validate() both start a slow check of "2", and each must give way to
    // the newer action.
    for (const start of ['commit', 'validate'] as const) {
      const slow = new SlowValidator();
      const { field, state, write } = makeField([slow]);
      field.onInput({ value: '2' });
      const done = start === 'commit' ? write('2') : field.validate();
      await action(field);
      // The check of "2" succeeds only after the action. If the user has merely typed on, 2 is
      // still stored, but the text must stay "25"; in the other cases 2 must not be stored.
      slow.answers[0]?.();
      await done;
      expect(state()).toMatchObject(expected);
    }
  });
});

describe('methods of a field', () => {
  it('validate() checks the typed text, and keeps the precision of a value that is displayed rounded', async () => {
    const { field, state } = makeField([createMaximum(50, 'Too much')]);
    // Nothing was typed, so 1.25 must survive. Parsing the displayed text would store 1.3 instead.
    expect(await field.validate()).toBe('valid');
    expect(state()).toEqual({ value: 1.25, text: '1.3', valid: 'valid', messages: [] });
    field.onInput({ value: '51' });
    expect(await field.validate()).toBe('invalid');
    field.onInput({ value: '5' });
    // A successful validate() also stores the typed text, without a commit, and formats it as
    // "5.0".
    expect(await field.validate()).toBe('valid');
    expect(state()).toMatchObject({ value: 5, text: '5.0' });
  });

  it('showMessages() shows the hidden error about a missing value', () => {
    const { field, state, messaging } = makeField([], true);
    // A missing value from the application makes the field invalid at once, but its error stays
    // hidden until showMessages() is called.
    field.setFromApplication(null);
    expect(state()).toEqual({ value: null, text: '', valid: 'invalidHidden', messages: [] });
    field.showMessages();
    // The repeated call must not show the message twice.
    field.showMessages();
    expect(state()).toMatchObject({ valid: 'invalidShown', messages: ['Required'] });
    expect(messaging.hasHiddenMessages()).toBe(false);
    // After the reset the field is still invalid, but the error is no longer visible.
    field.reset();
    expect(state()).toMatchObject({ valid: 'invalidHidden', messages: [] });
  });
});
