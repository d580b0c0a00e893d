import { compareValues } from '../../kernel/equality.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { Logger } from '../../kernel/logger.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { isEmptyValue } from '../value/emptyValue.ts';
import { areSameMessages, copyMessages, type MessageList, messagesOfError } from '../value/messageLists.ts';
import { type Checked, type CommitRequest, ValueModel } from '../value/valueModel.ts';
import { completeDisplayOptions } from './defaults.ts';
import { MessagedValue } from './messagedValue.ts';
import { type EditableValueOptions, fieldDefaults } from './options.ts';
import { type Cause, OptionsHolder } from './optionsHolder.ts';
import {
  _VALIDATE_METHOD_OPTIONS,
  converterOptionOptions,
  disabledOptionOptions,
  readOnlyOptionOptions,
  refreshOptions,
  requiredOptionOptions,
  VALIDATION_CONTEXT,
  VALIDATION_MODE,
  type ValidationContext,
  type ValidationRequest,
  validatorsOptionOptions,
} from './validationRequest.ts';
import '../strategies.ts';

type MaybeEvent = Event | null | undefined;

/** Written by the control alone. */
const ownOptions: readonly string[] = ['messagesHidden', 'messagesShown', 'rawValue'];

const silently = { _context: { internalSet: true, skipEvent: true } };

const because = (validationContext: ValidationContext): Cause => ({ request: { validationContext } });

/** What is asked of a control, as its value model takes it. */
const toCommit = (request: ValidationRequest, event?: MaybeEvent): CommitRequest<Cause> => ({
  cause: { event, request },
  keepsMessages: request.doNotClearMessages,
});

/** What all form controls are built on: a value with its label, its checks and what there is to say of it. */
export abstract class EditableValue<
  Options extends EditableValueOptions = EditableValueOptions,
> extends MessagedValue<Options> {
  static override readonly widgetName: string = 'editableValue';
  static override readonly defaults: object = { ...fieldDefaults, title: '' };

  readonly #value = this.#makeModel();
  /** From the first converter on. */
  #isShown = false;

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

  /** Whether no error is known, shown or not. */
  isValid(): boolean {
    return this.#value.isValid;
  }

  /** Checks what the control shows, whether or not it was checked before, and tells the user what is wrong. */
  validate(): boolean | Promise<'valid' | 'invalid'> {
    const done = this._SetValue(this._GetDisplayValue(), null, _VALIDATE_METHOD_OPTIONS);
    if (!this.host && !isPromise(done)) return done;
    return Promise.resolve(done).then((isDone) => (isDone ? 'valid' : 'invalid'));
  }

  /** Tells the user what was held back so far. */
  showMessages(): void {
    this.#value.showHidden();
  }

  /** Goes back to the value, and forgets the text and all messages. */
  reset(): void {
    this.#value.begin({ cause: because(VALIDATION_CONTEXT.RESET_METHOD) });
    this._Refresh('value', this.readOption('value'), true);
  }

  override refresh(): void {
    super.refresh();
    this._ResetComponentState();
    this._initComponentMessaging();
    this._Refresh('disabled', this.readOption('disabled'));
    const { isBeingWritten } = this.#value;
    this.#value.checkAgain(toCommit(refreshOptions));
    if (!isBeingWritten) this._Refresh('value', this.readOption('value'), true);
  }

  /** Parses and validates a display value, and writes it to `value`. Returns whether it was valid. */
  _SetValue(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): boolean | Promise<boolean> {
    if (this._loading) return this._loading.then(() => this._SetValue(displayValue, event, request));
    this.#showWhetherEmpty(displayValue);
    if (displayValue === undefined) {
      Logger.warn('Attempt to set a value of undefined');
      return false;
    }
    if (request.doValueChangeCheck !== false && !this.#value.isNew(displayValue)) return false;
    const commit = toCommit(request, event);
    const outcome = isTyped(request)
      ? this.#value.take(displayValue, commit)
      : this.#value.takeValue(displayValue, commit);
    return isPromise(outcome) ? outcome.then((late) => late === 'valid') : outcome === 'valid';
  }

  /** Parses and validates without writing. Returns the value or a promise of it; undefined if the user was shown errors. */
  _AsyncValidate(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): unknown {
    const commit = toCommit(request, event);
    const checked = isTyped(request)
      ? this.#value.check(displayValue, commit)
      : this.#value.checkValue(displayValue, commit);
    const toValue = (result: Checked<unknown>) => (result.outcome === 'valid' ? result.value : undefined);
    return isPromise(checked) ? checked.then(toValue) : toValue(checked);
  }

  /** Throws when the converter can't read the text. */
  protected _parseValue(displayValue: unknown, event?: MaybeEvent, setPending = false): unknown {
    const converter = this._GetReadyConverter();
    if (!converter?.parse) return displayValue;
    if (setPending) this.#value.expect({ event });
    // Without a value at all, this would count as a failure.
    return converter.parse(String(displayValue ?? '')) ?? null;
  }

  /** What the control shows for a value. Throws when the converter can't write it. */
  protected _FormatValue(value: unknown): unknown {
    const converter = this._GetReadyConverter();
    return converter?.format ? converter.format(value) : value;
  }

  protected _ParseValueShowErrors(displayValue: unknown, event?: MaybeEvent): unknown {
    this.#value.clearMessages({ event });
    try {
      return this._parseValue(displayValue, event);
    } catch (error) {
      this.#value.refuse([error], { event });
      return undefined;
    }
  }

  /** Keeps `rawValue` equal to what the user sees. */
  protected _SetRawValue(displayValue: unknown, event?: MaybeEvent): void {
    this.writeOption('rawValue', displayValue, {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  /** Takes over what the user did. */
  protected _HandleChangeEvent(event: Event): void {
    void this._SetValue(this._GetDisplayValue(), event);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.writeOptions(
      { messagesHidden: [], messagesShown: copyMessages(toList(this.readOption('messagesCustom'))) },
      silently,
    );
    this._SetDisabledDom(this.element);
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    const { classList } = this.widget();
    this._Refresh('disabled', this.readOption('disabled'));
    classList.add('kx-form-control');
    if (this._IsTextFieldComponent()) classList.add('kx-text-field');
    this.uniqueId();
    const labelledBy = this.readText('labelledBy');
    if (!this.host) this._setUpPlainLabel();
    else if (labelledBy) this._updateLabels(null, labelledBy);
    else this._setAriaLabelFromLabelHint();
    this._updateDescriptions(null, this.readText('describedBy'));
    this.#value.noteMissing(because(VALIDATION_CONTEXT.COMPONENT_CREATE));
    this.#followConverter();
  }

  /** The converter is there, and the control can show its value and speak of it. */
  protected _AfterCreateConverterCached(): void {
    if (this._HasPlaceholderSet()) {
      this._SetPlaceholder(this.readText('placeholder'));
      this._KeepPlaceholder();
    }
    this._initComponentMessaging();
    // The user may have begun to write while the converter was loading.
    if ((this.readOption('rawValue') ?? null) === null) this._Refresh('value', this.readOption('value'));
    this.#value.settle();
  }

  protected _SetDisabledDom(element: HTMLElement): void {
    const isDisabled = this.readOption('disabled');
    if (typeof isDisabled === 'boolean' && 'disabled' in element) element.disabled = isDisabled;
  }

  /** Resources stay while the element only moves. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    super._SaveAttributes(element);
    if (!this.host) this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this._EndMessaging();
    this._RestoreAllAttributes();
  }

  protected override _CompareOptionValues(name: string, before: unknown, after: unknown): boolean {
    if (name.startsWith('messages')) return areSameMessages(toList(before), toList(after));
    if (name === 'value' || name === 'rawValue') return compareValues(before ?? null, after ?? null);
    return super._CompareOptionValues(name, before, after);
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    if (ownOptions.includes(name)) {
      Logger.error(`${name} option cannot be set`);
      return;
    }
    const before = this.readText(name);
    const hadFocus = name === 'readOnly' && this._HasFocus();
    const isNewRecord = name === 'displayOptions' && !flags.subkey && typeof value === 'object' && value !== null;
    super._setOption(name, isNewRecord ? completeDisplayOptions(value) : value, flags);
    if (name === 'describedBy') this._updateDescriptions(before, this.readText(name));
    if (name === 'labelledBy') this._updateLabels(before, this.readText(name));
    if (name === 'readOnly') this._MarkLabelsReadonly();
    // A label comes and goes with its text.
    if (name === 'labelHint' && !(before && this.readText(name))) this._initComponentMessaging();
    this._AfterSetOption(name, flags);
    if (hadFocus) this._RestoreFocus();
  }

  /** Makes an option effective that is stored. */
  protected _AfterSetOption(name: string, flags: OptionFlags): void {
    switch (name) {
      case 'value':
        this._AfterSetOptionValue(name, flags);
        break;
      case 'disabled':
        this._AfterSetOptionDisabledReadOnly(name, disabledOptionOptions);
        break;
      case 'readOnly':
        this._AfterSetOptionDisabledReadOnly(name, readOnlyOptionOptions);
        break;
      case 'required':
        this._AfterSetOptionRequired();
        break;
      case 'validators':
        this._AfterSetOptionValidators();
        break;
      case 'asyncValidators':
        this._AfterSetOptionAsyncValidators();
        break;
      case 'displayOptions':
      case 'userAssistanceDensity':
        this._initComponentMessaging();
        break;
      case 'labelEdge':
        this._initComponentMessaging();
        this._setAriaLabelFromLabelHint();
        break;
      case 'labelHint':
        this._setAriaLabelFromLabelHint();
        break;
      case 'help':
        this._refreshPlainLabel();
        this._UpdateMessaging(this._GetTitleContent());
        break;
      case 'title':
        this._UpdateMessaging(this._GetTitleContent());
        break;
      case 'messagesCustom':
        this.#value.setCustom(toList(this.readOption(name)));
        break;
      case 'placeholder':
        if (this._FollowPlaceholder(flags) && this._GetReadyConverter()) this._initComponentMessaging();
        break;
      case 'translations':
        this.refresh();
        break;
    }
  }

  /** A value was written. Unless the user did it, nothing said of the one before holds any longer. */
  protected _AfterSetOptionValue(name: string, { _context }: OptionFlags): void {
    if (!_context?.originalEvent) {
      const cause = because(VALIDATION_CONTEXT.VALUE_OPTION_CHANGE);
      this.#value.begin({ cause, keepsMessages: _context?.doNotClearMessages });
    }
    this._Refresh(name, this.readOption(name), true);
  }

  /** Shows what an option says. */
  protected _Refresh(name: string, value: unknown, force = false): void {
    if (name === 'value') {
      this.#showWhetherEmpty(value);
      if (this.#isShown) this.#value.show(value, force);
    }
    if (name === 'disabled') this.widget().classList.toggle('kx-disabled', value === true);
  }

  protected _AfterSetOptionDisabledReadOnly(name: string, request: ValidationRequest): void {
    const value = this.readOption(name);
    this._Refresh(name, value);
    if (value === false) {
      this.#value.checkAgain(toCommit(request));
    } else {
      // A note window beside the control is only for those who can write into it.
      this._FollowMessages();
    }
  }

  protected _AfterSetOptionConverter(): void {
    this.#followConverter();
  }

  protected _ResetConverter(): void {
    this._UpdateConverterHint(this._GetReadyConverter());
    this.#value.convertAnew(toCommit(converterOptionOptions));
  }

  protected _AfterSetOptionRequired(): void {
    this._refreshRequired(this._IsRequired());
    this._ResetAllValidators();
    this.#value.checkAgain(toCommit(requiredOptionOptions));
  }

  protected _AfterSetOptionValidators(): void {
    this._ResetAllValidators();
    this.#value.checkAgain(toCommit(validatorsOptionOptions));
  }

  protected _AfterSetOptionAsyncValidators(): void {
    this._AfterSetOptionValidators();
  }

  #followConverter(): void {
    this._FollowConverter(() => {
      if (this.#isShown) {
        this._ResetConverter();
      } else {
        this.#isShown = true;
        this._AfterCreateConverterCached();
      }
    });
  }

  #makeModel(): ValueModel<unknown, unknown, Cause> {
    const holder = new OptionsHolder({
      readOption: (name) => this.readOption(name),
      writeOption: (name, value, flags) => this.writeOption(name, value, flags),
      getText: () => this._GetDisplayValue(),
      setText: (text) => {
        this._SetDisplayValue(text);
        this._SetRawValue(this._GetDisplayValue());
      },
      followMessages: () => this._FollowMessages(),
    });
    return new ValueModel(
      {
        parse: (text, cause) => this._parseValue(text, cause?.event, true),
        format: (value) => this._FormatValue(value),
        formatPlainly: (value) => value,
        getRequired: () => (this._IsRequired() ? withoutBlanks(this._getImplicitRequiredValidator()) : undefined),
        getChecks: () => this._GetChecks(),
        canChange: () => this._CanSetValue(),
        messagesOf: (error, display, cause) => {
          const { validationContext: context = VALIDATION_CONTEXT.USER_ACTION } = cause?.request ?? {};
          return messagesOfError(error, { context, display });
        },
        accept: (value, { cause }) => this.#write(value, cause),
        addBusyState: (run) => {
          const text = this._GetTextForLog(this._GetDisplayValue());
          return this._AddBusyState(`async validators for displayValue ${text}_${run}`);
        },
      },
      holder,
    );
  }

  #write(value: unknown, { event, request = {} }: Cause = {}): void {
    const { targetOptions = ['value'], _context } = request;
    const flags = { _context: { ..._context, originalEvent: event ?? _context?.originalEvent, internalSet: true } };
    this.writeOptions(Object.fromEntries(targetOptions.map((name) => [name, value])), flags);
    if (targetOptions.includes('value')) this._AfterSetOptionValue('value', flags);
  }

  #showWhetherEmpty(value: unknown): void {
    const { classList } = this.widget();
    const isEmpty = isEmptyValue(value);
    if (classList.contains('kx-has-no-value') === isEmpty) return;
    classList.toggle('kx-has-no-value', isEmpty);
    if (this._IsRequired()) this._UpdateMessaging({ hasNoValueToggled: true });
  }
}

function toList(value: unknown): MessageList {
  return Array.isArray(value) ? value : [];
}

function isTyped({ validationMode = VALIDATION_MODE.FULL }: ValidationRequest): boolean {
  return validationMode === VALIDATION_MODE.FULL;
}

/** A text of blanks is missing, but all other validators get it as it was written. */
function withoutBlanks(required: ValidatorLike): ValidatorLike {
  return { validate: (value) => required.validate(typeof value === 'string' ? value.trim() : value) };
}
