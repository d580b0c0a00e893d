import { compareValues } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { completeDisplayOptions } from './defaults.ts';
import { isPromise } from './isPromise.ts';
import { areSameMessages, copyMessages, type MessageList } from './messageLists.ts';
import { type EditableValueOptions, fieldDefaults } from './options.ts';
import {
  _VALIDATE_METHOD_OPTIONS,
  converterOptionOptions,
  disabledOptionOptions,
  refreshOptions,
  requiredOptionOptions,
  VALIDATION_CONTEXT,
  type ValidationRequest,
  validatorsOptionOptions,
} from './validationRequest.ts';
import { ValueFlow } from './valueFlow.ts';
import '../strategies.ts';

/** Written by the control alone. */
const ownOptions: readonly string[] = ['messagesHidden', 'messagesShown', 'rawValue'];

const silently = { _context: { internalSet: true, skipEvent: true } };

/** What all form controls are built on: a value with its label, its checks and what there is to say of it. */
export abstract class EditableValue<
  Options extends EditableValueOptions = EditableValueOptions,
> extends ValueFlow<Options> {
  static override readonly widgetName: string = 'editableValue';
  static override readonly defaults: object = { ...fieldDefaults, title: '' };

  /** Checks what the control shows, whether or not it was checked before, and tells the user what is wrong. */
  validate(): boolean | Promise<'valid' | 'invalid'> {
    const done = this._SetValue(this._GetDisplayValue(), null, _VALIDATE_METHOD_OPTIONS);
    if (!this.host && !isPromise(done)) return done;
    return Promise.resolve(done).then((isDone) => (isDone ? 'valid' : 'invalid'));
  }

  /** Goes back to the value, and forgets the text and all messages. */
  reset(): void {
    this._ForgetPendingChecks();
    this._clearAllMessages();
    this._runDeferredValidation(VALIDATION_CONTEXT.RESET_METHOD);
    this._Refresh('value', this.readOption('value'), true);
  }

  override refresh(): void {
    super.refresh();
    this._ResetComponentState();
    this._initComponentMessaging();
    this._Refresh('disabled', this.readOption('disabled'));
    if (this._CheckAgain(refreshOptions) === 'missing') this._Refresh('value', this.readOption('value'), true);
  }

  /** Takes over what the user did. */
  protected _HandleChangeEvent(event: Event): void {
    void this._SetValue(this._GetDisplayValue(), event);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.writeOptions(
      { messagesHidden: [], messagesShown: copyMessages(this._GetMessages('messagesCustom')) },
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
    this._runDeferredValidation(VALIDATION_CONTEXT.COMPONENT_CREATE);
    this._FollowConverter(() => this._AfterCreateConverterCached());
  }

  /** The converter is there, and the control can show its value and speak of it. */
  protected _AfterCreateConverterCached(): void {
    if (this._HasPlaceholderSet()) {
      this._SetPlaceholder(this.readText('placeholder'));
      this._KeepPlaceholder();
    }
    this._initComponentMessaging();
    this._Refresh('value', this.readOption('value'));
    this._setValidOption();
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
        this._AfterSetOptionMessagesCustom();
        break;
      case 'placeholder':
        if (this._FollowPlaceholder(flags) && this._GetReadyConverter()) this._initComponentMessaging();
        break;
      case 'translations':
        this.refresh();
        break;
    }
  }

  protected _AfterSetOptionDisabledReadOnly(name: string, request: ValidationRequest): void {
    const value = this.readOption(name);
    this._Refresh(name, value);
    if (value === false) this._CheckAgain(request);
  }

  protected _AfterSetOptionConverter(): void {
    this._FollowConverter(() => this._ResetConverter());
  }

  protected _ResetConverter(): void {
    this._UpdateConverterHint(this._GetReadyConverter());
    if (this._IsShowingInvalid()) this._CheckAgain(converterOptionOptions);
    else this._Refresh('converter', this.readOption('converter'), true);
  }

  protected _AfterSetOptionRequired(): void {
    this._refreshRequired(this._IsRequired());
    this._ResetAllValidators();
    this._CheckAgain(requiredOptionOptions);
  }

  protected _AfterSetOptionValidators(): void {
    this._ResetAllValidators();
    this._CheckAgain(validatorsOptionOptions);
  }

  protected _AfterSetOptionAsyncValidators(): void {
    this._AfterSetOptionValidators();
  }
}

function toList(value: unknown): MessageList {
  return Array.isArray(value) ? value : [];
}
