import { isPromise } from '../../kernel/isPromise.ts';
import { type ComponentMessage, Message, type MessageDisplay } from '../../locale/message.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { ValidState } from '../editableValue/editableValueOptions.ts';
import { type Checks, startValidation } from './checks.ts';
import { type MessageList, messagesOfError, revealMessages, validityOf } from './messageLists.ts';
import type { ValueHolder } from './valueState.ts';

/** "stale" if a newer text, or a value set by the application, has replaced this one. */
export type Outcome = 'valid' | 'invalid' | 'stale';

/** Callbacks and settings that a field passes to its value model. */
export interface ValueRules<Value, Text, Cause = unknown> {
  /** Throws when the text can't be parsed. */
  parse(text: Text, cause?: Cause): Value | null;
  /** Throws when the value can't be formatted. `formatWithoutConverter` is then used instead. */
  format(value: Value | null): Text;
  formatWithoutConverter(value: Value | null): Text;
  /** The check for a missing value, if the field requires one. */
  getRequired(): ValidatorLike | undefined;
  getChecks(): Omit<Checks, 'required'>;
  /** Returns false while the value must not change. Nothing is validated then. */
  canChange?(): boolean;
  messagesOf?(error: unknown, display: MessageDisplay, cause?: Cause): readonly ComponentMessage[];
  /** Stores and displays a valid value. Only needed by fields that do more than the model does by itself. */
  accept?(value: Value | null, request: CommitRequest<Cause>): void;
  /** Whether the application's messages are kept when a text can't be parsed. */
  readonly keepsCustomWhenUnreadable?: boolean;
  /** Marks the field as busy during asynchronous validation, until the returned function is called. */
  addBusyState?(run: number): (() => void) | undefined;
}

export interface CommitRequest<Cause = unknown> {
  readonly cause?: Cause | undefined;
  /** Keeps the messages shown so far. Errors set by the application then don't block the value. */
  readonly keepsMessages?: boolean | undefined;
}

/** The result of a validation. `isNew` is false if the current value was only validated again. */
export type Checked<Value> =
  | { readonly outcome: 'valid'; readonly value: Value | null; readonly isNew: boolean }
  | { readonly outcome: 'invalid' | 'stale' };

const invalid = { outcome: 'invalid' } as const;

/**
 * Turns what users type into a value and back: it parses and validates the text, formats the value, and keeps the
 * messages about both. It has no element, so widgets and virtual-DOM components can share it.
 */
export class ValueModel<Value = unknown, Text = string, Cause = unknown> {
  /** Counts validations, to recognize answers that arrive too late. */
  #run = 0;
  /** The text that was last validated or formatted. */
  #checkedText: { readonly text: Text } | undefined;
  /** The text that was formatted from the value. It isn't parsed again, because the value may be more precise. */
  #formattedText: { readonly text: Text } | undefined;
  #shownValue: Value | null | undefined;
  /** The text when the last validation started. If it changes during the validation, the user kept typing. */
  #textAtStart: Text | undefined;
  /** True if the user kept typing during an asynchronous validation. */
  #hasUserTypedOn = false;

  constructor(
    private readonly rules: ValueRules<Value, Text, Cause>,
    readonly state: ValueHolder<Value, Text, Cause>,
  ) {}

  /** True if no errors are known, including hidden ones. */
  get isValid(): boolean {
    const { custom, shown, hidden } = this.state;
    return Message.isValid([...custom, ...shown, ...hidden]);
  }

  get isShowingInvalid(): boolean {
    const { custom, shown } = this.state;
    return !Message.isValid([...custom, ...shown]);
  }

  /** Whether the text is still being edited: it hasn't been validated yet, or has errors. */
  get isBeingEdited(): boolean {
    return this.isShowingInvalid || this.isNew(this.state.text);
  }

  /** Whether a text differs from the one that was last validated or formatted. */
  isNew(text: Text): boolean {
    return this.#checkedText?.text !== text;
  }

  /** Stores the text while the user is typing. It is parsed and validated by `commit`. */
  write(text: Text, cause?: Cause): void {
    this.state.set({ text }, cause);
  }

  /** Parses and validates the text, and stores the value if it is valid. */
  async commit(request: CommitRequest<Cause> = {}): Promise<Outcome> {
    return this.commitText(this.state.text, request);
  }

  /** Like `commit` for any text. Synchronous unless a check is asynchronous. */
  commitText(text: Text, request: CommitRequest<Cause> = {}): Outcome | Promise<Outcome> {
    return this.#acceptIfValid(this.check(text, request), request);
  }

  /** Like `commitText` for a value that needs no parsing, such as a chosen one. */
  commitValue(value: Value | null, request: CommitRequest<Cause> = {}): Outcome | Promise<Outcome> {
    return this.#acceptIfValid(this.checkValue(value, request), request);
  }

  /** Parses and validates a text without storing the value. */
  check(text: Text, request: CommitRequest<Cause> = {}): Checked<Value> | Promise<Checked<Value>> {
    const { cause } = request;
    if (!this.#canChange()) return invalid;
    const clear = () => {
      if (!request.keepsMessages) this.clearMessages(cause);
    };
    if (!this.rules.keepsCustomWhenUnreadable) clear();
    this.#run += 1;
    const isFormatted = this.#formattedText?.text === text;
    this.#checkedText = { text };
    let value: Value | null;
    try {
      value = (isFormatted ? this.state.value : null) ?? this.rules.parse(text, cause);
    } catch (error) {
      if (this.rules.keepsCustomWhenUnreadable) this.state.set({ shown: [] }, cause);
      this.showErrors([error], cause);
      return invalid;
    }
    if (this.rules.keepsCustomWhenUnreadable) clear();
    return this.#runChecks(value, !isFormatted, cause);
  }

  /** Validates a value without storing it. */
  checkValue(value: Value | null, request: CommitRequest<Cause> = {}): Checked<Value> | Promise<Checked<Value>> {
    if (!this.#canChange()) return invalid;
    if (!request.keepsMessages) this.clearMessages(request.cause);
    this.#run += 1;
    return this.#runChecks(value, true, request.cause);
  }

  /** Shows errors to the user. */
  showErrors(errors: readonly unknown[], cause?: Cause): void {
    this.state.set({ shown: [...this.state.shown, ...this.#messagesOf(errors, 'shown', cause)] }, cause);
    this.#setValid('invalidShown', cause);
  }

  /** Starts over after the application has set a value. Messages and pending answers belong to the previous one. */
  startOver({ cause, keepsMessages }: CommitRequest<Cause> = {}): void {
    this.#run += 1;
    if (!keepsMessages) this.clearMessages();
    this.checkRequired(cause);
  }

  /** Sets the value programmatically, valid or not. */
  setValue(value: Value | null, cause?: Cause): void {
    this.state.set({ value }, cause);
    this.startOver({ cause });
    this.show(value);
  }

  /** Formats and shows a value. Without `force`, only if it isn't shown already. */
  show(value: Value | null, force = true): void {
    if (!force && value === this.#shownValue) return;
    this.#shownValue = value;
    this.#formattedText = undefined;
    if (this.#hasUserTypedOn) return;
    try {
      this.state.set({ text: this.rules.format(value) });
      this.#formattedText = { text: this.state.text };
    } catch (error) {
      this.showErrors([error]);
      this.state.set({ text: this.rules.formatWithoutConverter(value) });
    }
    this.#checkedText = { text: this.state.text };
    this.#textAtStart = this.state.text;
  }

  /** Restores the text of the value and removes all messages. */
  reset(cause?: Cause): void {
    this.startOver({ cause });
    this.show(this.state.value);
  }

  /** Checks for a missing value and hides the message until `showHidden`. */
  checkRequired(cause?: Cause): void {
    const required = this.rules.getRequired();
    if (required && this.#canChange()) {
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
  setCustom(custom: MessageList, cause?: Cause): void {
    this.state.set({ custom }, cause);
    if (this.state.valid !== 'pending' || this.isShowingInvalid) this.updateValidity();
  }

  /** Validates again after a change of the rules if an error is shown. Otherwise only checks for a missing value. */
  checkAgain(request: CommitRequest<Cause> = {}): void {
    const { isShowingInvalid } = this;
    // The running validation will set the new state.
    if (this.state.valid === 'pending') return;
    this.state.set({ hidden: [], shown: [] });
    if (!isShowingInvalid) {
      this.checkRequired(request.cause);
      return;
    }
    const outcome = this.commitText(this.state.text, { ...request, keepsMessages: true });
    if (!isPromise(outcome)) this.updateValidity();
  }

  /**
   * Applies a new converter. It formats the value, but doesn't change a text that the user is typing. That is parsed
   * later.
   */
  reconvert(request: CommitRequest<Cause> = {}): void {
    const isFormatted = this.#formattedText?.text === this.state.text;
    const { isBeingEdited } = this;
    if (this.isShowingInvalid) this.checkAgain(request);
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

  get #derivedValidity(): ValidState {
    const { custom, shown, hidden } = this.state;
    return validityOf([...custom, ...shown], hidden);
  }

  #canChange(): boolean {
    return this.rules.canChange?.() ?? true;
  }

  #setValid(valid: ValidState, cause?: Cause): void {
    if (valid !== this.state.valid) this.state.set({ valid }, cause);
  }

  #acceptIfValid(
    checked: Checked<Value> | Promise<Checked<Value>>,
    request: CommitRequest<Cause>,
  ): Outcome | Promise<Outcome> {
    this.#textAtStart = this.state.text;
    const finish = (result: Checked<Value>) => {
      if (result.outcome === 'valid' && result.isNew && this.#mayWrite(request)) this.#accept(result.value, request);
      return result.outcome;
    };
    if (!isPromise(checked)) return finish(checked);
    return checked.then((result) => {
      this.#hasUserTypedOn = this.state.text !== this.#textAtStart;
      try {
        return finish(result);
      } finally {
        this.#hasUserTypedOn = false;
      }
    });
  }

  #mayWrite({ keepsMessages }: CommitRequest<Cause>): boolean {
    return this.isValid || (keepsMessages === true && Message.isValid(this.state.shown));
  }

  #accept(value: Value | null, request: CommitRequest<Cause>): void {
    if (this.rules.accept) {
      this.rules.accept(value, request);
      return;
    }
    this.state.set({ value }, request.cause);
    this.show(value);
  }

  #runChecks(value: Value | null, isNew: boolean, cause?: Cause): Checked<Value> | Promise<Checked<Value>> {
    const required = this.rules.getRequired();
    const { synchronous, asynchronous } = this.rules.getChecks();
    if (required || synchronous.length > 0 || asynchronous.length > 0) this.markPending(cause);
    const { errors, pending } = startValidation(value, { required, synchronous, asynchronous });
    if (errors.length > 0) this.showErrors(errors, cause);
    if (pending.length > 0) return this.#awaitChecks(pending, { value, isNew, hasFailed: errors.length > 0 }, cause);
    if (errors.length > 0) return invalid;
    this.updateValidity(cause);
    return { outcome: 'valid', value, isNew };
  }

  async #awaitChecks(
    pending: readonly Promise<unknown>[],
    { value, isNew, hasFailed }: { value: Value | null; isNew: boolean; hasFailed: boolean },
    cause?: Cause,
  ): Promise<Checked<Value>> {
    const run = this.#run;
    const release = this.rules.addBusyState?.(run);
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
    release?.();
    if (run !== this.#run) return { outcome: 'stale' };
    this.updateValidity(cause);
    return hasFailed || lateMessages.some((messages) => messages.length > 0)
      ? invalid
      : { outcome: 'valid', value, isNew };
  }

  #messagesOf(errors: readonly unknown[], display: MessageDisplay, cause?: Cause): readonly ComponentMessage[] {
    return errors.flatMap(
      (error) => this.rules.messagesOf?.(error, display, cause) ?? messagesOfError(error, { display }),
    );
  }
}
