import { getElementInfo } from '../../elements/elementError.ts';
import { Logger } from '../../kernel/logger.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { Message } from '../../locale/message.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { type StartedChecks, startChecks } from './checks.ts';
import { isEmptyValue } from './emptyValue.ts';
import { isPromise } from './isPromise.ts';
import { MessagedValue } from './messagedValue.ts';
import { isComponentMessage } from './messageLists.ts';
import type { EditableValueOptions } from './options.ts';
import {
  VALIDATION_CONTEXT,
  VALIDATION_MODE,
  type ValidationContext,
  type ValidationMode,
  type ValidationRequest,
} from './validationRequest.ts';

type MaybeEvent = Event | null | undefined;

/** Leads what the user writes by the converter and the validators to the value, and the value back to what he sees. */
export abstract class ValueFlow<
  Options extends EditableValueOptions = EditableValueOptions,
> extends MessagedValue<Options> {
  /** The value that the control shows. */
  #lastModelValue: unknown;
  /** The text that was checked last; the same one is not checked again. */
  #lastDisplayValue: unknown = '';
  /** Grows with each check, so that answers that come too late can be told. */
  #run = 0;
  /** The user did not wait for the value, and is at the next text already. */
  #isWritingOn = false;
  /** While the converter loads. */
  #loading: Promise<void> | undefined;
  #endLoadingSign: (() => void) | undefined;

  /** What the user sees as the value; a text as a rule. */
  protected abstract _GetDisplayValue(): unknown;

  protected abstract _SetDisplayValue(value: unknown): void;

  /** What may be told of a text to those who look for what the page waits for. */
  protected _GetTextForLog(displayValue: unknown): string {
    return String(displayValue);
  }

  protected _CanSetValue(): boolean {
    return this.readOption('disabled') !== true;
  }

  /** Reads and checks what is given, and makes it the value. Tells whether that went well. */
  _SetValue(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): boolean | Promise<boolean> {
    if (this.#loading) return this.#loading.then(() => this._SetValue(displayValue, event, request));
    this.#showWhetherEmpty(displayValue);
    if (displayValue === undefined) {
      Logger.warn('Attempt to set a value of undefined');
      return false;
    }
    if (request.doValueChangeCheck !== false && displayValue === this.#lastDisplayValue) return false;
    const finish = (value: unknown) => {
      if (value !== undefined) this.#writeValue(value, event, request);
      return value !== undefined;
    };
    const shown = this._GetDisplayValue();
    const value = this._AsyncValidate(displayValue, event, request);
    if (!isPromise(value)) return finish(value);
    return value.then((checked) => {
      this.#isWritingOn = this._GetDisplayValue() !== shown;
      try {
        return finish(checked);
      } finally {
        this.#isWritingOn = false;
      }
    });
  }

  /** Reads and checks without writing. Gives the value, or a promise of it; nothing once the user is told what is wrong. */
  _AsyncValidate(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): unknown {
    const { validationMode = VALIDATION_MODE.FULL, validationContext = VALIDATION_CONTEXT.USER_ACTION } = request;
    if (!this._CanSetValue()) return undefined;
    if (!request.doNotClearMessages) this._clearAllMessages(event);
    this.#run += 1;
    if (validationMode !== VALIDATION_MODE.FULL) {
      return this.#check(displayValue, event, validationContext, validationMode);
    }
    this.#lastDisplayValue = displayValue;
    try {
      const value = this._parseValue(displayValue, event, true);
      return this.#check(value, event, validationContext, validationMode);
    } catch (error) {
      this.#showErrors([error], event, validationContext);
      return undefined;
    }
  }

  /** Throws when the converter can't read the text. */
  protected _parseValue(displayValue: unknown, event?: MaybeEvent, setPending = false): unknown {
    const converter = this._GetReadyConverter();
    if (!converter?.parse) return displayValue;
    if (setPending) this._setValidOption('pending', event);
    // Without a value at all, this would count as a failure.
    return converter.parse(String(displayValue ?? '')) ?? null;
  }

  protected _ParseValueShowErrors(displayValue: unknown, event?: MaybeEvent): unknown {
    this._clearAllMessages(event);
    try {
      return this._parseValue(displayValue, event);
    } catch (error) {
      this.#showErrors([error], event, VALIDATION_CONTEXT.USER_ACTION);
      return undefined;
    }
  }

  /** Notes that a required value is missing, without telling the user yet. */
  protected _runDeferredValidation(context: ValidationContext): void {
    if (this._CanSetValue() && this._IsRequired()) {
      this._setValidOption('pending');
      const checks = { required: this._getImplicitRequiredValidator(), synchronous: [], asynchronous: [] };
      this._AddErrors(startChecks(this.readOption('value'), checks).errors, context, { display: 'hidden' });
    }
    this._setValidOption();
  }

  /** Checks still under way no longer count: they are about what stood here before. */
  protected _ForgetPendingChecks(): void {
    this.#run += 1;
  }

  /** After a change of the control: an error that shows is checked anew, otherwise only what is missing is noted. */
  protected _CheckAgain(request: ValidationRequest): 'errors' | 'missing' {
    const isShowingInvalid = this._IsShowingInvalid();
    this._clearComponentMessages();
    if (isShowingInvalid) {
      const done = this._SetValue(this._GetDisplayValue(), null, request);
      if (!isPromise(done)) this._setValidOption();
      return 'errors';
    }
    this._runDeferredValidation(request.validationContext ?? VALIDATION_CONTEXT.USER_ACTION);
    return 'missing';
  }

  /** Shows a value as the converter writes it, if it is a new one or `force` is set. */
  protected _RefreshDisplay(value: unknown, force: boolean): void {
    this.#showWhetherEmpty(value);
    if (!force && value === this.#lastModelValue) return;
    this.#lastModelValue = value;
    if (this.#isWritingOn) return;
    this._SetDisplayValue(this.#format(value));
    this.#lastDisplayValue = this._GetDisplayValue();
    this._SetRawValue(this.#lastDisplayValue);
  }

  /** Keeps `rawValue` equal to what the user sees. */
  protected _SetRawValue(displayValue: unknown, event?: MaybeEvent): void {
    this.writeOption('rawValue', displayValue, {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  /** A value was written. Unless the user did it, nothing said of the one before holds any longer. */
  protected _AfterSetOptionValue(name: string, { _context }: OptionFlags): void {
    if (!_context?.originalEvent) {
      this._ForgetPendingChecks();
      if (!_context?.doNotClearMessages) this._clearAllMessages();
      this._runDeferredValidation(VALIDATION_CONTEXT.VALUE_OPTION_CHANGE);
    }
    this._Refresh(name, this.readOption(name), true);
  }

  /** Shows what an option says. */
  protected _Refresh(name: string, value: unknown, force = false): void {
    if (name === 'value') this._RefreshDisplay(value, force);
    if (name === 'converter') this._RefreshDisplay(this.readOption('value'), force);
    if (name === 'disabled') this.widget().classList.toggle('kx-disabled', value === true);
  }

  /** Puts the converter to use, at once or when it is there. Of several that load, only the last one counts. */
  protected _FollowConverter(use: () => void): void {
    this.#endLoadingSign?.();
    const converter = this._GetConverter();
    if (!isPromise(converter)) {
      this.#loading = undefined;
      this._UseConverter(converter);
      use();
      return;
    }
    this._UseConverter(null);
    const release = this._AddBusyState('the converter');
    const endSign = this._ShowLoading();
    const loading = this.#load(converter).then((found) => {
      endSign();
      release();
      if (this.#loading !== loading) return;
      this.#loading = undefined;
      this._UseConverter(found);
      use();
    });
    this.#endLoadingSign = endSign;
    this.#loading = loading;
  }

  async #load(converter: Promise<ConverterLike | null>): Promise<ConverterLike | null> {
    try {
      return await converter;
    } catch (error) {
      Logger.error(`${getElementInfo(this._getRootElement())}: The converter could not be loaded. %o`, error);
      return null;
    }
  }

  #showWhetherEmpty(value: unknown): void {
    const { classList } = this.widget();
    const isEmpty = isEmptyValue(value);
    if (classList.contains('kx-has-no-value') === isEmpty) return;
    classList.toggle('kx-has-no-value', isEmpty);
    if (this._IsRequired()) this._UpdateMessaging({ hasNoValueToggled: true });
  }

  #showErrors(errors: readonly unknown[], event: MaybeEvent, context: ValidationContext): void {
    this._AddErrors(errors, context, { event });
    this._setValidOption('invalidShown', event);
  }

  #check(value: unknown, event: MaybeEvent, context: ValidationContext, mode: ValidationMode): unknown {
    const { required, synchronous, asynchronous } = this._GetChecks();
    if (required || synchronous.length > 0 || asynchronous.length > 0) this._setValidOption('pending', event);
    const started = startChecks(
      value,
      mode === VALIDATION_MODE.REQUIRED_VALIDATOR_ONLY
        ? { required, synchronous: [], asynchronous: [] }
        : { required, synchronous, asynchronous },
    );
    if (started.errors.length > 0) this.#showErrors(started.errors, event, context);
    if (started.pending.length > 0) return this.#awaitChecks(value, started, event, context);
    if (started.errors.length > 0) return undefined;
    this._setValidOption(undefined, event);
    return value;
  }

  async #awaitChecks(
    value: unknown,
    { errors, pending }: StartedChecks,
    event: MaybeEvent,
    context: ValidationContext,
  ): Promise<unknown> {
    const run = this.#run;
    const text = this._GetTextForLog(this.#lastDisplayValue);
    const release = this._AddBusyState(`async validators for displayValue ${text}_${run}`);
    let hasFailed = errors.length > 0;
    const follow = async (check: Promise<unknown>) => {
      try {
        await check;
      } catch (error) {
        if (run !== this.#run) return;
        this.#showErrors([error], event, context);
        hasFailed = true;
      }
    };
    await Promise.all(pending.map(follow));
    release();
    if (run !== this.#run) return undefined;
    this._setValidOption(undefined, event);
    return hasFailed ? undefined : value;
  }

  #writeValue(value: unknown, event: MaybeEvent, { targetOptions = ['value'], ...request }: ValidationRequest): void {
    if (!this.isValid() && !(request.doNotClearMessages && this.#hasOnlyErrorsOfPage())) return;
    const originalEvent = event ?? request._context?.originalEvent;
    const flags = { _context: { ...request._context, originalEvent, internalSet: true } };
    this.writeOptions(Object.fromEntries(targetOptions.map((name) => [name, value])), flags);
    if (targetOptions.includes('value')) this._AfterSetOptionValue('value', flags);
  }

  #hasOnlyErrorsOfPage(): boolean {
    return Message.isValid(this._GetMessages('messagesShown').filter(isComponentMessage));
  }

  #format(value: unknown): unknown {
    try {
      const converter = this._GetReadyConverter();
      return converter?.format ? converter.format(value) : value;
    } catch (error) {
      this.#showErrors([error], null, VALIDATION_CONTEXT.VALUE_OPTION_CHANGE);
      return value;
    }
  }
}
