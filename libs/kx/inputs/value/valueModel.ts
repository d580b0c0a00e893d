import { type ComponentMessage, Message, type MessageDisplay } from '../../locale/message.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { ValidState } from '../editableValue/options.ts';
import { type Checks, startChecks } from './checks.ts';
import { isPromise } from './isPromise.ts';
import { type MessageList, messagesOfError, revealMessages, validityOf } from './messageLists.ts';
import type { ValueHolder } from './valueState.ts';

/** "stale" when something newer decides: another text, or a value of the page. */
export type Outcome = 'valid' | 'invalid' | 'stale';

/** What a field knows of its values that others do not. */
export interface ValueRules<Value, Text, Cause = unknown> {
  /** Throws when the text cannot be read. */
  parse(text: Text, cause?: Cause): Value | null;
  /** Throws when the value cannot be written; then `formatPlainly` has to do. */
  format(value: Value | null): Text;
  formatPlainly(value: Value | null): Text;
  /** What refuses that there is no value, in fields that need one. */
  getRequired(): ValidatorLike | undefined;
  getChecks(): Omit<Checks, 'required'>;
  /** False while the value may not change, which also means that nothing is checked. */
  canChange?(): boolean;
  messagesOf?(error: unknown, display: MessageDisplay, cause?: Cause): readonly ComponentMessage[];
  /** Makes a valid value the field's and shows it, for fields that do more than that. */
  accept?(value: Value | null, request: CommitRequest<Cause>): void;
  /** A text that cannot be read leaves the messages of the page alone. */
  readonly keepsCustomWhenUnreadable?: boolean;
  /** Has the page wait while checks take their time, and returns what ends that. */
  addBusyState?(run: number): (() => void) | undefined;
}

export interface CommitRequest<Cause = unknown> {
  readonly cause?: Cause | undefined;
  /** What was said before still holds. Errors of the page then keep no value out. */
  readonly keepsMessages?: boolean | undefined;
}

/** What checks made of a text. A value that is not new was there before, and only checked. */
export type Checked<Value> =
  | { readonly outcome: 'valid'; readonly value: Value | null; readonly isNew: boolean }
  | { readonly outcome: 'invalid' | 'stale' };

const invalid = { outcome: 'invalid' } as const;

/**
 * What a field does with what its user writes: it leads a text by the converter and the checks to the value, and the value
 * back to the text, and keeps what there is to say of either.
 */
export class ValueModel<Value = unknown, Text = string, Cause = unknown> {
  /** Grows with each check, so that answers that come too late can be told. */
  #run = 0;
  /** The text that was checked or shown last. */
  #known: { readonly text: Text } | undefined;
  /** The text that the value was written as. Reading it back could change the value, which may hold more than it shows. */
  #written: { readonly text: Text } | undefined;
  #shownValue: Value | null | undefined;
  /** The user did not wait for the value, and is at the next text already. */
  #isWritingOn = false;

  constructor(
    private readonly rules: ValueRules<Value, Text, Cause>,
    readonly state: ValueHolder<Value, Text, Cause>,
  ) {}

  /** Whether no error is known, shown or not. */
  get isValid(): boolean {
    const { custom, shown, hidden } = this.state;
    return Message.isValid([...custom, ...shown, ...hidden]);
  }

  get isShowingInvalid(): boolean {
    const { custom, shown } = this.state;
    return !Message.isValid([...custom, ...shown]);
  }

  /** Whether a text was neither checked nor shown last. */
  isNew(text: Text): boolean {
    return this.#known?.text !== text;
  }

  /** Follows what the user types. Nothing is read or checked before `commit`. */
  write(text: Text, cause?: Cause): void {
    this.state.set({ text }, cause);
  }

  /** Reads and checks the text, and makes it the value if nothing is wrong with it. */
  async commit(request: CommitRequest<Cause> = {}): Promise<Outcome> {
    return this.take(this.state.text, request);
  }

  /** The same for any text, and at once where no check takes its time. */
  take(text: Text, request: CommitRequest<Cause> = {}): Outcome | Promise<Outcome> {
    return this.#finish(this.check(text, request), request);
  }

  /** The same for a value that was chosen and not written. */
  takeValue(value: Value | null, request: CommitRequest<Cause> = {}): Outcome | Promise<Outcome> {
    return this.#finish(this.checkValue(value, request), request);
  }

  /** Reads and checks a text without writing a value. */
  check(text: Text, request: CommitRequest<Cause> = {}): Checked<Value> | Promise<Checked<Value>> {
    const { cause } = request;
    if (!this.#canChange()) return invalid;
    const clear = () => {
      if (!request.keepsMessages) this.clearMessages(cause);
    };
    if (!this.rules.keepsCustomWhenUnreadable) clear();
    this.#run += 1;
    const isWritten = this.#written?.text === text;
    this.#known = { text };
    let value: Value | null;
    try {
      value = (isWritten ? this.state.value : null) ?? this.rules.parse(text, cause);
    } catch (error) {
      if (this.rules.keepsCustomWhenUnreadable) this.state.set({ shown: [] }, cause);
      this.refuse([error], cause);
      return invalid;
    }
    if (this.rules.keepsCustomWhenUnreadable) clear();
    return this.#runChecks(value, !isWritten, cause);
  }

  /** Checks a value that needs no reading. */
  checkValue(value: Value | null, request: CommitRequest<Cause> = {}): Checked<Value> | Promise<Checked<Value>> {
    if (!this.#canChange()) return invalid;
    if (!request.keepsMessages) this.clearMessages(request.cause);
    this.#run += 1;
    return this.#runChecks(value, true, request.cause);
  }

  /** Tells the user what is wrong. */
  refuse(errors: readonly unknown[], cause?: Cause): void {
    this.state.set({ shown: [...this.state.shown, ...this.#messagesOf(errors, 'shown', cause)] }, cause);
    this.#setValid('invalidShown', cause);
  }

  /** The page has set another value: nothing said of the one before holds any longer, nor answers under way. */
  begin({ cause, keepsMessages }: CommitRequest<Cause> = {}): void {
    this.#run += 1;
    if (!keepsMessages) this.clearMessages();
    this.noteMissing(cause);
  }

  /** Sets the value from outside, valid or not. */
  setValue(value: Value | null, cause?: Cause): void {
    this.state.set({ value }, cause);
    this.begin({ cause });
    this.show(value);
  }

  /** Shows a value as the converter writes it. Without `force`, only one that is not on show. */
  show(value: Value | null, force = true): void {
    if (!force && value === this.#shownValue) return;
    this.#shownValue = value;
    this.#written = undefined;
    if (this.#isWritingOn) return;
    try {
      this.state.set({ text: this.rules.format(value) });
      this.#written = { text: this.state.text };
    } catch (error) {
      this.refuse([error]);
      this.state.set({ text: this.rules.formatPlainly(value) });
    }
    this.#known = { text: this.state.text };
  }

  /** Goes back to the value, and forgets the text and all messages. */
  reset(cause?: Cause): void {
    this.begin({ cause });
    this.show(this.state.value);
  }

  /** Notes that a required value is missing, without telling the user yet. */
  noteMissing(cause?: Cause): void {
    const required = this.rules.getRequired();
    if (required && this.#canChange()) {
      this.expect();
      const { errors } = startChecks(this.state.value, { required, synchronous: [], asynchronous: [] });
      const messages = this.#messagesOf(errors, 'hidden', cause);
      if (messages.length > 0) this.state.set({ hidden: [...this.state.hidden, ...messages] });
    }
    this.settle();
  }

  /** Tells the user what was held back so far. */
  showHidden(): void {
    const { hidden, shown } = this.state;
    if (hidden.length === 0) return;
    this.state.set({ hidden: [], shown: [...shown, ...revealMessages(hidden)] });
    this.#setValid('invalidShown');
  }

  /** The page has other messages now. */
  setCustom(custom: MessageList, cause?: Cause): void {
    this.state.set({ custom }, cause);
    if (this.state.valid !== 'pending' || this.isShowingInvalid) this.settle();
  }

  /** After a change of the rules: an error that shows is checked anew, otherwise only what is missing is noted. */
  checkAgain(request: CommitRequest<Cause> = {}): void {
    const { isShowingInvalid } = this;
    this.state.set({ hidden: [], shown: [] });
    if (!isShowingInvalid) {
      this.noteMissing(request.cause);
      return;
    }
    const outcome = this.take(this.state.text, { ...request, keepsMessages: true });
    if (!isPromise(outcome)) this.settle();
  }

  /** The rules have another converter. What the user wrote is read with it, and what they did not is written with it. */
  convertAnew(request: CommitRequest<Cause> = {}): void {
    const isWritten = this.#written?.text === this.state.text;
    const { isShowingInvalid } = this;
    if (isShowingInvalid) this.checkAgain(request);
    if (isWritten || !isShowingInvalid) this.show(this.state.value);
  }

  clearMessages(cause?: Cause): void {
    this.state.set({ hidden: [], shown: [], custom: [] }, cause);
  }

  /** Says that nobody knows yet whether the value is valid, unless something is wrong with it already. */
  expect(cause?: Cause): void {
    if (this.#derivedValidity === 'valid') this.#setValid('pending', cause);
  }

  /** Sets `valid` to what the messages say. */
  settle(cause?: Cause): void {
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

  #finish(
    checked: Checked<Value> | Promise<Checked<Value>>,
    request: CommitRequest<Cause>,
  ): Outcome | Promise<Outcome> {
    const { text: before } = this.state;
    const finish = (result: Checked<Value>) => {
      if (result.outcome === 'valid' && result.isNew && this.#mayWrite(request)) this.#accept(result.value, request);
      return result.outcome;
    };
    if (!isPromise(checked)) return finish(checked);
    return checked.then((result) => {
      this.#isWritingOn = this.state.text !== before;
      try {
        return finish(result);
      } finally {
        this.#isWritingOn = false;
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
    if (required || synchronous.length > 0 || asynchronous.length > 0) this.expect(cause);
    const { errors, pending } = startChecks(value, { required, synchronous, asynchronous });
    if (errors.length > 0) this.refuse(errors, cause);
    if (pending.length > 0) return this.#follow(pending, { value, isNew, hasFailed: errors.length > 0 }, cause);
    if (errors.length > 0) return invalid;
    this.settle(cause);
    return { outcome: 'valid', value, isNew };
  }

  async #follow(
    pending: readonly Promise<unknown>[],
    { value, isNew, hasFailed }: { value: Value | null; isNew: boolean; hasFailed: boolean },
    cause?: Cause,
  ): Promise<Checked<Value>> {
    const run = this.#run;
    const release = this.rules.addBusyState?.(run);
    // Messages keep the order of their checks, whichever answers first.
    const late: (readonly ComponentMessage[])[] = pending.map(() => []);
    const wait = async (check: Promise<unknown>, index: number) => {
      try {
        await check;
      } catch (error) {
        if (run !== this.#run) return;
        const others = this.state.shown.filter((message) => !late.flat().includes(message));
        late[index] = this.#messagesOf([error], 'shown', cause);
        this.state.set({ shown: [...others, ...late.flat()] }, cause);
        this.#setValid('invalidShown', cause);
      }
    };
    await Promise.all(pending.map(wait));
    release?.();
    if (run !== this.#run) return { outcome: 'stale' };
    this.settle(cause);
    return hasFailed || late.some((messages) => messages.length > 0) ? invalid : { outcome: 'valid', value, isNew };
  }

  #messagesOf(errors: readonly unknown[], display: MessageDisplay, cause?: Cause): readonly ComponentMessage[] {
    return errors.flatMap(
      (error) => this.rules.messagesOf?.(error, display, cause) ?? messagesOfError(error, { display }),
    );
  }
}
