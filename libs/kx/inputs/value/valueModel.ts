import { isPromise } from '../../kernel/isPromise.ts';
import { type ComponentMessage, Message, type MessageDisplay } from '../../locale/message.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { ValidState } from '../editableValue/editableValueOptions.ts';
import { VALIDATION_MODE, type ValidationRequest } from '../editableValue/validationRequest.ts';
import { type Checks, startValidation } from './checks.ts';
import { type MessageList, revealMessages, validityOf } from './messageLists.ts';

/** Why a control changes: the user's event, and the validation request. */
export interface Cause {
  readonly event?: Event | null | undefined;
  readonly request?: ValidationRequest;
}

/** State of a control's value. */
export interface ValueState {
  readonly value: unknown;
  /** Displayed value that the user edits. Usually a text. */
  readonly text: unknown;
  /** Null until it is first determined. */
  readonly valid: ValidState | null;
  /** Messages of the application. They are removed when the value changes. */
  readonly custom: MessageList;
  /** Messages of the control that are shown to the user. */
  readonly shown: readonly ComponentMessage[];
  /** Messages of the control that are hidden until `showHidden` is called. */
  readonly hidden: readonly ComponentMessage[];
}

export interface ValueHolder extends ValueState {
  set(changes: Partial<Omit<ValueState, 'value'>>, cause?: Cause): void;
}

/** Callbacks that a control passes to its value model. */
export interface ValueRules {
  /** Throws when the text can't be parsed. */
  parse(text: unknown, cause: Cause): unknown;
  /** Throws when the value can't be formatted. It is then shown as it is. */
  format(value: unknown): unknown;
  /** The check for a missing value, if the control requires one. */
  getRequired(): ValidatorLike | undefined;
  getChecks(): Omit<Checks, 'required'>;
  /** Returns false while the value must not change. Nothing is validated then. */
  canChange(): boolean;
  messagesOf(error: unknown, display: MessageDisplay, cause?: Cause): readonly ComponentMessage[];
  /** Stores and displays a valid value. */
  accept(value: unknown, cause: Cause): void;
  /** Marks the control as busy during asynchronous validation, until the returned function is called. */
  addBusyState(run: number): () => void;
}

/** A valid value. `isNew` is false if the current value was only validated again. */
interface ValidValue {
  readonly value: unknown;
  readonly isNew: boolean;
}

/** Undefined if the value isn't valid, or if a newer one has replaced it during the validation. */
type Checked = ValidValue | undefined;

/**
 * Turns what users type into a value and back: it parses and validates the text, formats the value, and keeps the
 * messages about both. It has no element, so that it can be tested without a page.
 */
export class ValueModel {
  /** Counts validations, to recognize answers that arrive too late. */
  #run = 0;
  /** The text that was last validated or formatted. */
  #checkedText: { readonly text: unknown } | undefined;
  /** The text that was formatted from the value. It isn't parsed again, because the value may be more precise. */
  #formattedText: { readonly text: unknown } | undefined;
  #shownValue: unknown;
  /** The text of a value that the application replaced while the user was typing. */
  #replacedText: { readonly text: unknown } | undefined;
  /** The text when the last validation started. If it changes during the validation, the user kept typing. */
  #textAtStart: unknown;
  /** True if the user kept typing during an asynchronous validation. */
  #didUserKeepTyping = false;

  constructor(
    private readonly rules: ValueRules,
    private readonly state: ValueHolder,
  ) {}

  /** True if there are no known errors, neither shown nor hidden. */
  get isValid(): boolean {
    const { custom, shown, hidden } = this.state;
    return Message.isValid([...custom, ...shown, ...hidden]);
  }

  /** Whether the text is still being edited: it hasn't been validated yet, or has errors. */
  get isBeingEdited(): boolean {
    return this.#isShowingInvalid || this.isNew(this.state.text);
  }

  /** Whether a text differs from the one that was last validated or formatted. */
  isNew(text: unknown): boolean {
    return this.#checkedText?.text !== text;
  }

  /**
   * Parses and validates a text, and stores the value if it is valid. Returns whether the text was valid, or a promise
   * of this if a validator is asynchronous.
   */
  commit(text: unknown, cause: Cause = {}): boolean | Promise<boolean> {
    const checked = this.#check(text, cause);
    this.#textAtStart = this.state.text;
    const finish = (result: Checked) => {
      if (result?.isNew && this.#mayWrite(cause)) this.rules.accept(result.value, cause);
      return result !== undefined;
    };
    if (!isPromise(checked)) return finish(checked);
    return checked.then((result) => {
      this.#didUserKeepTyping = this.state.text !== this.#textAtStart;
      try {
        return finish(result);
      } finally {
        this.#didUserKeepTyping = false;
      }
    });
  }

  /**
   * Parses and validates a text without storing the value. Returns the value or a promise of it. Undefined if it isn't
   * valid.
   */
  validate(text: unknown, cause: Cause = {}): unknown {
    const checked = this.#check(text, cause);
    return isPromise(checked) ? checked.then((result) => result?.value) : checked?.value;
  }

  /** Shows errors to the user. */
  showErrors(errors: readonly unknown[], cause?: Cause): void {
    this.state.set({ shown: [...this.state.shown, ...this.#messagesOf(errors, 'shown', cause)] }, cause);
    this.#setValid('invalidShown', cause);
  }

  /**
   * Called when the application sets or resets the value. Removes messages and ignores pending validations, because
   * they belong to the previous value.
   */
  startOver(cause: Cause): void {
    this.#run += 1;
    if (!keepsMessages(cause)) this.clearMessages(cause);
    this.checkRequired(cause);
  }

  /** Formats and shows a value. Without `force`, only if it isn't shown already. */
  show(value: unknown, force = true): void {
    if (!force && value === this.#shownValue) return;
    this.#shownValue = value;
    this.#formattedText = undefined;
    this.#replacedText = undefined;
    if (this.#didUserKeepTyping) return;
    try {
      this.state.set({ text: this.rules.format(value) });
      this.#formattedText = { text: this.state.text };
    } catch (error) {
      this.showErrors([error]);
      this.state.set({ text: value });
    }
    this.#checkedText = { text: this.state.text };
    this.#textAtStart = this.state.text;
  }

  /**
   * Called when the application sets a value while the user is typing. Keeps the typed text until it is committed.
   * Returns false if it is the text of the new value, which can be shown then.
   */
  keepText(value: unknown): boolean {
    if (this.#isTextOf(value)) return false;
    this.#replacedText ??= this.#formattedText ?? this.#checkedText;
    this.#shownValue = value;
    this.#formattedText = undefined;
    // Even a text that was validated before must be committed, or the field would show something else than its value.
    this.#checkedText = undefined;
    return true;
  }

  /**
   * Whether the text is the one that the user began to edit, but the application has set another value since. Nothing
   * was edited then, so the new value must be shown.
   */
  isReplaced(text: unknown): boolean {
    return this.#replacedText !== undefined && this.#replacedText.text === text;
  }

  /** Checks for a missing value and hides the message until `showHidden`. */
  checkRequired(cause?: Cause): void {
    const required = this.rules.getRequired();
    if (required && this.rules.canChange()) {
      this.markPending();
      const { errors } = startValidation(this.state.value, { required, synchronous: [], asynchronous: [] });
      const messages = this.#messagesOf(errors, 'hidden', cause);
      if (messages.length > 0) this.state.set({ hidden: [...this.state.hidden, ...messages] });
    }
    this.updateValidity();
  }

  /** Shows the messages that were hidden so far. */
  showHidden(): void {
    const { hidden, shown } = this.state;
    if (hidden.length === 0) return;
    this.state.set({ hidden: [], shown: [...shown, ...revealMessages(hidden)] });
    this.#setValid('invalidShown');
  }

  /** Replaces the application's messages. */
  setCustom(custom: MessageList): void {
    this.state.set({ custom });
    if (this.state.valid !== 'pending' || this.#isShowingInvalid) this.updateValidity();
  }

  /**
   * Called when the validation rules have changed. If an error is shown, validates the text again. If not, only checks
   * for a missing value.
   */
  checkAgain(request: ValidationRequest): void {
    const isShowingInvalid = this.#isShowingInvalid;
    // The running validation will set the new state.
    if (this.state.valid === 'pending') return;
    this.state.set({ hidden: [], shown: [] });
    if (!isShowingInvalid) {
      this.checkRequired({ request });
      return;
    }
    const result = this.commit(this.state.text, { request });
    if (!isPromise(result)) this.updateValidity();
  }

  /**
   * Formats the value with a new converter. A text that the user is still typing stays as it is, and is parsed later.
   */
  reconvert(request: ValidationRequest): void {
    const isFormatted = this.#formattedText?.text === this.state.text;
    const { isBeingEdited } = this;
    if (this.#isShowingInvalid) this.checkAgain(request);
    if (isFormatted || !isBeingEdited) this.show(this.state.value);
  }

  clearMessages(cause?: Cause): void {
    this.state.set({ hidden: [], shown: [], custom: [] }, cause);
  }

  /** Sets `valid` to "pending" unless an error is known already. */
  markPending(cause?: Cause): void {
    if (this.#derivedValidity === 'valid') this.#setValid('pending', cause);
  }

  /** Derives `valid` from the messages. */
  updateValidity(cause?: Cause): void {
    this.#setValid(this.#derivedValidity, cause);
  }

  #isTextOf(value: unknown): boolean {
    try {
      return String(this.rules.format(value) ?? '') === this.state.text;
    } catch {
      return false;
    }
  }

  get #derivedValidity(): ValidState {
    const { custom, shown, hidden } = this.state;
    return validityOf([...custom, ...shown], hidden);
  }

  get #isShowingInvalid(): boolean {
    return this.#derivedValidity === 'invalidShown';
  }

  #setValid(valid: ValidState, cause?: Cause): void {
    if (valid !== this.state.valid) this.state.set({ valid }, cause);
  }

  /** If messages are kept, errors set by the application don't block the value. */
  #mayWrite(cause: Cause): boolean {
    return this.isValid || (keepsMessages(cause) && Message.isValid(this.state.shown));
  }

  #check(text: unknown, cause: Cause): Checked | Promise<Checked> {
    if (!this.rules.canChange()) return undefined;
    if (!keepsMessages(cause)) this.clearMessages(cause);
    this.#run += 1;
    const { validationMode = VALIDATION_MODE.FULL } = cause.request ?? {};
    if (validationMode !== VALIDATION_MODE.FULL) return this.#runChecks({ value: text, isNew: true }, cause);
    const isFormatted = this.#formattedText?.text === text;
    this.#checkedText = { text };
    this.#replacedText = undefined;
    let value: unknown;
    try {
      value = (isFormatted ? this.state.value : null) ?? this.rules.parse(text, cause);
    } catch (error) {
      this.showErrors([error], cause);
      return undefined;
    }
    return this.#runChecks({ value, isNew: !isFormatted }, cause);
  }

  #runChecks(checked: ValidValue, cause: Cause): Checked | Promise<Checked> {
    const required = this.rules.getRequired();
    const { synchronous, asynchronous } = this.rules.getChecks();
    if (required || synchronous.length > 0 || asynchronous.length > 0) this.markPending(cause);
    const { errors, pending } = startValidation(checked.value, { required, synchronous, asynchronous });
    if (errors.length > 0) this.showErrors(errors, cause);
    const result = errors.length > 0 ? undefined : checked;
    if (pending.length > 0) return this.#awaitChecks(pending, result, cause);
    if (result) this.updateValidity(cause);
    return result;
  }

  /** Returns the given result, or undefined if a check fails or a newer validation starts in the meantime. */
  async #awaitChecks(pending: readonly Promise<unknown>[], result: Checked, cause: Cause): Promise<Checked> {
    const run = this.#run;
    const release = this.rules.addBusyState(run);
    // Messages appear in the order of the validators, whichever answers first.
    const lateMessages: (readonly ComponentMessage[])[] = pending.map(() => []);
    const awaitCheck = async (check: Promise<unknown>, index: number) => {
      try {
        await check;
      } catch (error) {
        if (run !== this.#run) return;
        const others = this.state.shown.filter((message) => !lateMessages.flat().includes(message));
        lateMessages[index] = this.#messagesOf([error], 'shown', cause);
        this.state.set({ shown: [...others, ...lateMessages.flat()] }, cause);
        this.#setValid('invalidShown', cause);
      }
    };
    await Promise.all(pending.map(awaitCheck));
    release();
    if (run !== this.#run) return undefined;
    this.updateValidity(cause);
    return lateMessages.every((messages) => messages.length === 0) ? result : undefined;
  }

  #messagesOf(errors: readonly unknown[], display: MessageDisplay, cause?: Cause): readonly ComponentMessage[] {
    return errors.flatMap((error) => this.rules.messagesOf(error, display, cause));
  }
}

function keepsMessages({ request }: Cause): boolean {
  return request?.doNotClearMessages === true;
}
