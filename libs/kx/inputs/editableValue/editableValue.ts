import { _describedByUpdated } from '../../controls/label/labelledByUtils.ts';
import { compareValues } from '../../kernel/equality.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import { getConverterInstance } from '../../locale/converter/converterUtils.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { isEmptyValue } from '../value/emptyValue.ts';
import { areSameMessages, copyMessages, type MessageList } from '../value/messageLists.ts';
import type { Cause } from '../value/valueModel.ts';
import type { FieldControl, MaybeConverter } from './assistedControl.ts';
import { ControlAssistance } from './controlAssistance.ts';
import { createModel } from './controlModel.ts';
import { ControlValidation } from './controlValidation.ts';
import { completeDisplayOptions } from './defaults.ts';
import { type EditableValueOptions, fieldDefaults } from './editableValueOptions.ts';
import { ControlLabels, getLabelText } from './labels.ts';
import { PlainLabel } from './plainLabel.ts';
import { usesDensityOfTheme, usesReadonlyElementOfTheme } from './theme.ts';
import {
  _VALIDATE_METHOD_OPTIONS,
  converterOptionOptions,
  disabledOptionOptions,
  readOnlyOptionOptions,
  refreshOptions,
  requiredOptionOptions,
  VALIDATION_CONTEXT,
  type ValidationRequest,
  validatorsOptionOptions,
} from './validationRequest.ts';
import { _GetNormalizedValidatorsFromOption, isValidator } from './validators.ts';
import { addBusyState, restoreFocus } from './waiting.ts';
import '../strategies.ts';

type MaybeEvent = Event | null | undefined;

/** Options that only the control itself may write. */
const ownOptions: readonly string[] = ['messagesHidden', 'messagesShown', 'rawValue'];

const silentFlags = { _context: { internalSet: true, skipEvent: true } };

const helpIconSubId = 'kx-label-help-icon';

/**
 * Base class of all form controls: a value with a label, validation, messages and help. This class contains the hooks
 * that widgets override, and reacts to changed options. Helper classes do the rest.
 *
 * A control belongs to a custom element, or is a "plain widget" that was created on an ordinary element.
 */
export abstract class EditableValue<Options extends EditableValueOptions = EditableValueOptions>
  extends BaseComponent<Options>
  implements FieldControl
{
  static override readonly widgetName: string = 'editableValue';
  static override readonly defaults: object = { ...fieldDefaults, title: '' };

  readonly #checks = new ControlValidation(this);
  readonly #assistance = new ControlAssistance(this, this.#checks);
  readonly #value = createModel(this, this.#checks, this.#assistance, (value, cause) => this.#writeValue(value, cause));
  /** Only for custom elements. Plain widgets use the label in the application's markup. */
  readonly #labels = this.host && new ControlLabels(this);
  #plainLabel: PlainLabel | undefined;
  #hasApplicationPlaceholder = false;
  /** False until a converter is available. Until then, the value isn't displayed. */
  #hasConverter = false;
  /** Locale in which the value is displayed. */
  #locale = Config.getLocale();
  #stopFollowingLocale: (() => void) | undefined;

  abstract _GetDefaultStyleClass(): string;

  abstract _GetDisplayValue(): unknown;

  abstract _SetDisplayValue(value: unknown): void;

  _GetTextForLog(displayValue: unknown): string {
    return String(displayValue);
  }

  _CanSetValue(): boolean {
    return this.readOption('disabled') !== true;
  }

  /** Returns true if there are no known errors, neither shown nor hidden. */
  isValid(): boolean {
    return this.#value.isValid;
  }

  /** Validates the displayed value, even if it was validated before, and shows errors to the user. */
  validate(): boolean | Promise<'valid' | 'invalid'> {
    const result = this._CommitDisplayedText(null, _VALIDATE_METHOD_OPTIONS);
    if (!this.host && !isPromise(result)) return result;
    return Promise.resolve(result).then((isValid) => (isValid ? 'valid' : 'invalid'));
  }

  /** Shows messages that were hidden so far. */
  showMessages(): void {
    this.#value.showHidden();
  }

  /** Displays the current value again, and removes typed text and all messages. */
  reset(): void {
    this.#value.startOver({ request: { validationContext: VALIDATION_CONTEXT.RESET_METHOD } });
    this._Refresh('value', this.readOption('value'), true);
  }

  override refresh(): void {
    super.refresh();
    this.#plainLabel?.refresh();
    this._ResetComponentState();
    this._initComponentMessaging();
    this._Refresh('disabled', this.readOption('disabled'));
    const { isBeingEdited } = this.#value;
    this.#value.checkAgain(refreshOptions);
    if (!isBeingEdited) this._Refresh('value', this.readOption('value'), true);
  }

  override destroy(): void {
    super.destroy();
    this.#plainLabel?.remove();
  }

  override widget(): HTMLElement {
    return this._getRootElement();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (locator?.subId === helpIconSubId) return this.#plainLabel?.getHelpIcon() ?? null;
    return super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (this.#plainLabel?.getHelpIcon()?.contains(node)) return { subId: helpIconSubId };
    return super.getSubIdByNode(node);
  }

  readText(name: string): string {
    const value = this.readOption(name);
    return typeof value === 'string' ? value : '';
  }

  _AddBusyState(what: string): () => void {
    return addBusyState(
      this._getRootElement(),
      (id) => `The page is waiting for ${what} ${id && `for "${id}" `}to finish.`,
    );
  }

  /** Parses and validates a display value, and writes it to `value`. Returns whether it was valid. */
  _SetValue(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): boolean | Promise<boolean> {
    if (this._loading) return this._loading.then(() => this._SetValue(displayValue, event, request));
    this.#updateEmptyState(displayValue);
    if (displayValue === undefined) {
      Logger.warn('Attempt to set a value of undefined');
      return false;
    }
    if (request.doValueChangeCheck !== false && !this.#value.isNew(displayValue)) return false;
    return this.#value.commit(displayValue, { event, request });
  }

  /** Parses and validates without writing. Returns the value or a promise of it. Undefined if it isn't valid. */
  _AsyncValidate(displayValue: unknown, event?: MaybeEvent, request: ValidationRequest = {}): unknown {
    return this.#value.validate(displayValue, { event, request });
  }

  _parseValue(displayValue: unknown, event?: MaybeEvent, setPending = false): unknown {
    const converter = this._GetReadyConverter();
    if (!converter?.parse) return displayValue;
    if (setPending) this.#value.markPending({ event });
    // `undefined` would mean that parsing failed.
    return converter.parse(String(displayValue ?? '')) ?? null;
  }

  _FormatValue(value: unknown): unknown {
    const converter = this._GetReadyConverter();
    return converter?.format ? converter.format(value) : value;
  }

  protected _ParseValueShowErrors(displayValue: unknown, event?: MaybeEvent): unknown {
    this.#value.clearMessages({ event });
    try {
      return this._parseValue(displayValue, event);
    } catch (error) {
      this.#value.showErrors([error], { event });
      return undefined;
    }
  }

  _SetRawValue(displayValue: unknown, event?: MaybeEvent): void {
    this.writeOption('rawValue', displayValue, {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  /** Validates and writes the value that the user entered. */
  protected _HandleChangeEvent(event: Event): void {
    void this._CommitDisplayedText(event);
  }

  /** Parses and validates the displayed text, and writes it to `value`. Returns whether it was valid. */
  protected _CommitDisplayedText(event: MaybeEvent, request?: ValidationRequest): boolean | Promise<boolean> {
    if (this.#value.isReplaced(this._GetDisplayValue())) this._Refresh('value', this.readOption('value'), true);
    return this._SetValue(this._GetDisplayValue(), event, request);
  }

  /** Whether the user is changing the displayed value, and hasn't committed it yet. */
  protected _IsEditing(): boolean {
    return false;
  }

  /** Whether an event only says that the user has switched to another window. They may continue typing later. */
  protected _IsInOtherWindow(_event: unknown): boolean {
    return false;
  }

  /** Overridden by controls that convert even if the application sets no converter. */
  protected _GetDefaultConverter(): MaybeConverter {
    return null;
  }

  _GetConverter(): MaybeConverter | Promise<MaybeConverter> {
    const converter = this.readOption('converter');
    const toConverter = (option: unknown) => getConverterInstance(option) ?? this._GetDefaultConverter();
    return isPromise(converter) ? converter.then(toConverter) : toConverter(converter);
  }

  /** The current converter. Null if there is none, or while it's loading. */
  protected _GetReadyConverter(): MaybeConverter {
    return this.#checks.converter;
  }

  /** Undefined unless the converter is loading. */
  protected get _loading(): Promise<void> | undefined {
    return this.#checks.loading;
  }

  _GetImplicitValidators(): Readonly<Record<string, ValidatorLike>> {
    return this.#checks.implicit;
  }

  /** Replaces one of the control's built-in validators. Null removes it. */
  protected _setValidatorOption(name: string, validator: ValidatorLike | null): void {
    if (validator) this.#checks.implicit[name] = validator;
    else delete this.#checks.implicit[name];
    this._ResetAllValidators();
  }

  _GetNormalizedValidatorsFromOption(): readonly ValidatorLike[] {
    return _GetNormalizedValidatorsFromOption(this.readOption('validators'), {
      converter: this._GetReadyConverter(),
      label: this._GetLabelText(),
    });
  }

  _GetNormalizedAsyncValidatorsFromOption(): readonly ValidatorLike[] {
    const validators = this.readOption('asyncValidators');
    return Array.isArray(validators) ? validators.filter(isValidator) : [];
  }

  _getImplicitRequiredValidator(): ValidatorLike {
    return this.#checks.required;
  }

  protected _ResetAllValidators(): void {
    this.#checks.forgetValidators();
    this.#assistance.renewHints();
  }

  /** Clears the cached converter and validators. */
  protected _ResetComponentState(): void {
    this.#checks.forget();
    this._ResetAllValidators();
  }

  protected _initComponentMessaging(): void {
    this._ClearPlaceholder();
    this.#assistance.start();
  }

  _getValidatorHintsMC(): MessagingContent {
    return this.#assistance.getHints();
  }

  _initAsyncValidatorMessagingHint(): void {
    this.#assistance.fetchHints();
  }

  _GetContentElement(): HTMLElement {
    return this.element;
  }

  _GetFormControlContainer(): HTMLElement | null {
    const name = this._IsTextFieldComponent() ? 'kx-text-field-container' : 'kx-form-control-container';
    return this.host?.element.querySelector<HTMLElement>(`.${name}`) ?? null;
  }

  _GetContentWrapper(): HTMLElement | null {
    return null;
  }

  _GetMessagingLauncherElement(): HTMLElement {
    return this._GetContentElement();
  }

  _GetMessagingPositionElement(): HTMLElement {
    return this._GetFormControlContainer() ?? this._GetMessagingLauncherElement();
  }

  _IsTextFieldComponent(): boolean {
    return false;
  }

  _IsRequired(): boolean {
    return this.readOption('required') === true;
  }

  get _acceptsTypedText(): boolean {
    return true;
  }

  protected _IsEditable(): boolean {
    return this.readOption('disabled') !== true && this.readOption('readOnly') !== true;
  }

  _AriaRequiredUnsupported(): boolean {
    return false;
  }

  _ShowHelpHints(): 'focus' | 'always' {
    return this._IsTextFieldComponent() ? 'focus' : 'always';
  }

  _ShowHelpHintsLocation(): 'inline' {
    return 'inline';
  }

  _getResolvedUserAssistance(): string {
    return usesDensityOfTheme() ? this.readText('userAssistanceDensity') : 'displayOptions';
  }

  _ResolveLabelEdgeStrategyType(): string {
    const edge = this.readText('labelEdge');
    return this.host && edge === 'inside' && !this._IsTextFieldComponent() ? 'insideformcontrol' : edge;
  }

  /** Label of a plain widget. Null if there is none. */
  protected _GetLabelElement(): HTMLElement | null {
    return this.#plainLabel?.element ?? null;
  }

  _GetLabelText(): string | null {
    const text = this._GetLabelElement()?.textContent?.trim() || getLabelText(this.readText('labelledBy'));
    return text || this.readText('labelHint') || null;
  }

  /** Element that has the "aria-label": the root, or the inner element that the attribute is moved to. */
  protected _GetAriaLabelElement(): HTMLElement {
    return this.element;
  }

  protected _setAriaLabelFromLabelHint(): void {
    this.#labels?.updateNameFromHint(this._GetAriaLabelElement());
  }

  /** Shows whether a value is required. */
  protected _refreshRequired(isRequired: boolean): void {
    this.widget().classList.toggle('kx-required', isRequired);
    this.#plainLabel?.showRequired(isRequired);
    if (this._AriaRequiredUnsupported()) {
      this.#plainLabel?.describeRequired(isRequired);
      return;
    }
    const element = this._GetContentElement();
    if (isRequired) element.setAttribute('aria-required', 'true');
    else element.removeAttribute('aria-required');
  }

  _HasPlaceholderSet(): boolean {
    return this.readText('placeholder') !== '';
  }

  _SetPlaceholder(text: string | null): void {
    const element = this._GetContentElement();
    if (text === null) element.removeAttribute('placeholder');
    else element.setAttribute('placeholder', text);
  }

  protected _SetPlaceholderOption(text: string): void {
    this.writeOption('placeholder', text, { _context: { internalSet: true, skipEvent: true } });
  }

  /** Removes a hint that was shown as the placeholder, but not the application's own placeholder. */
  protected _ClearPlaceholder(): void {
    if (this.#hasApplicationPlaceholder) return;
    this._SetPlaceholderOption('');
    this._SetPlaceholder('');
  }

  _KeepPlaceholder(): void {
    this.#hasApplicationPlaceholder = true;
  }

  override GetFocusElement(): HTMLElement {
    return this._GetReadonlyFocusElement() ?? this._GetContentElement();
  }

  /** Element that is shown instead of a read-only input. Null if there is none. */
  protected _GetReadonlyFocusElement(): HTMLElement | null {
    return null;
  }

  protected _UseReadonlyDiv(): boolean {
    return this.host !== undefined && usesReadonlyElementOfTheme();
  }

  protected _HasFocus(): boolean {
    return this._getRootElement().contains(document.activeElement);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.writeOptions(
      { messagesHidden: [], messagesShown: copyMessages(toList(this.readOption('messagesCustom'))) },
      silentFlags,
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
    if (!this.#labels) this.#plainLabel = PlainLabel.find(this.element, this._GetDefaultStyleClass());
    else if (labelledBy) this.#labels.markLabels(null, labelledBy);
    else this._setAriaLabelFromLabelHint();
    this.#showHelpAtLabel();
    _describedByUpdated.call(this, null, this.readText('describedBy'));
    this.#value.checkRequired({ request: { validationContext: VALIDATION_CONTEXT.COMPONENT_CREATE } });
    this.#loadConverter();
  }

  /** Called when the first converter is available, so that the control can show its value and assistance. */
  protected _AfterCreateConverterCached(): void {
    if (this._HasPlaceholderSet()) {
      this._SetPlaceholder(this.readText('placeholder'));
      this._KeepPlaceholder();
    }
    this._initComponentMessaging();
    // The user may have started typing while the converter was loading.
    if ((this.readOption('rawValue') ?? null) === null) this._Refresh('value', this.readOption('value'));
    this.#value.updateValidity();
  }

  protected _SetDisabledDom(element: HTMLElement): void {
    const isDisabled = this.readOption('disabled');
    if (typeof isDisabled === 'boolean' && 'disabled' in element) element.disabled = isDisabled;
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#assistance.setupResources();
    this.#stopFollowingLocale = Config.onLocaleChange(
      () => this.#followLocale(),
      () => this._GetReadyConverter() && this._EndEdit(),
    );
    this.#followLocale();
  }

  /**
   * Commits a pending edit, or restores the text. Called before the locale changes, and when the control is locked,
   * hidden or removed, because it may not receive a "blur" event then.
   */
  protected _EndEdit(): void {}

  /**
   * Displays the value in the current locale. Otherwise, the next edit would parse text in the format of the previous
   * locale.
   */
  #followLocale(): void {
    const locale = Config.getLocale();
    if (locale === this.#locale) return;
    this.#locale = locale;
    if (this.#hasConverter && this._GetReadyConverter()) this._ResetConverter();
  }

  protected override _ReleaseResources(): void {
    this.#assistance.releaseResources();
    this.#stopFollowingLocale?.();
    super._ReleaseResources();
  }

  override _NotifyHidden(): void {
    super._NotifyHidden();
    this.#assistance.close();
  }

  override _NotifyDetached(): void {
    super._NotifyDetached();
    this.#assistance.close();
  }

  /** Keeps the resources when the element is only moved. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    super._SaveAttributes(element);
    if (!this.host) this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this.#assistance.stop();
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
    const previousText = this.readText(name);
    const hadFocus = name === 'readOnly' && this._HasFocus();
    const replacesAllOptions =
      name === 'displayOptions' && !flags.subkey && typeof value === 'object' && value !== null;
    super._setOption(name, replacesAllOptions ? completeDisplayOptions(value) : value, flags);
    if (name === 'describedBy') _describedByUpdated.call(this, previousText, this.readText(name));
    if (name === 'labelledBy') this.#labels?.markLabels(previousText, this.readText(name));
    if (name === 'readOnly') this.#labels?.updateReadonly();
    // An inside label exists only while it has a text. Restarting the messaging adds or removes it.
    if (name === 'labelHint' && !(previousText && this.readText(name))) this._initComponentMessaging();
    this._AfterSetOption(name, flags);
    if (hadFocus) restoreFocus(this);
  }

  /** Applies an option that has already been stored. */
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
        this.#showHelpAtLabel();
        this.#assistance.updateTitle();
        break;
      case 'title':
        this.#assistance.updateTitle();
        break;
      case 'messagesCustom':
        this.#value.setCustom(toList(this.readOption(name)));
        break;
      case 'placeholder':
        if (this.#updatePlaceholder(flags) && this._GetReadyConverter()) this._initComponentMessaging();
        break;
      case 'translations':
        this.refresh();
        break;
    }
  }

  /** Called after the value was written. Unless the user entered it, messages about the previous value are removed. */
  protected _AfterSetOptionValue(name: string, { _context }: OptionFlags): void {
    if (!_context?.originalEvent) {
      const { doNotClearMessages = false } = _context ?? {};
      const validationContext = VALIDATION_CONTEXT.VALUE_OPTION_CHANGE;
      this.#value.startOver({ request: { validationContext, doNotClearMessages } });
    }
    const value = this.readOption(name);
    // If the text changed while the user is typing, the next keys would be added to the new text. A dragged thumb would
    // jump away.
    const isByApplication = !_context?.internalSet;
    const mayContinue = isByApplication || this._IsInOtherWindow(_context?.originalEvent);
    if (mayContinue && this._IsEditing() && this.#value.keepText(value)) return;
    this._Refresh(name, value, true);
  }

  /** Displays the value of an option. */
  protected _Refresh(name: string, value: unknown, force = false): void {
    if (name === 'value') {
      this.#updateEmptyState(value);
      if (this.#hasConverter) this.#value.show(value, force);
    }
    if (name === 'disabled') this.widget().classList.toggle('kx-disabled', value === true);
  }

  protected _AfterSetOptionDisabledReadOnly(name: string, request: ValidationRequest): void {
    const value = this.readOption(name);
    this._Refresh(name, value);
    if (value === false) {
      this.#value.checkAgain(request);
    } else {
      // Closes the note window, which is only for editable controls.
      this.#assistance.updateMessages();
    }
  }

  protected _AfterSetOptionConverter(): void {
    this.#loadConverter();
  }

  protected _ResetConverter(): void {
    this.#assistance.updateConverterHint();
    this.#value.reconvert(converterOptionOptions);
  }

  protected _AfterSetOptionRequired(): void {
    this._refreshRequired(this._IsRequired());
    this._ResetAllValidators();
    this.#value.checkAgain(requiredOptionOptions);
  }

  protected _AfterSetOptionValidators(): void {
    this._ResetAllValidators();
    this.#value.checkAgain(validatorsOptionOptions);
  }

  protected _AfterSetOptionAsyncValidators(): void {
    this._AfterSetOptionValidators();
  }

  #loadConverter(): void {
    this.#checks.loadConverter(() => {
      if (this.#hasConverter) {
        this._ResetConverter();
      } else {
        this.#hasConverter = true;
        this._AfterCreateConverterCached();
      }
    });
  }

  #writeValue(value: unknown, { event, request = {} }: Cause): void {
    const { targetOptions = ['value'], _context } = request;
    const flags = { _context: { ..._context, originalEvent: event ?? _context?.originalEvent, internalSet: true } };
    this.writeOptions(Object.fromEntries(targetOptions.map((name) => [name, value])), flags);
    if (targetOptions.includes('value')) this._AfterSetOptionValue('value', flags);
  }

  #updateEmptyState(value: unknown): void {
    const { classList } = this.widget();
    const isEmpty = isEmptyValue(value);
    if (classList.contains('kx-has-no-value') === isEmpty) return;
    classList.toggle('kx-has-no-value', isEmpty);
    if (this._IsRequired()) this.#assistance.update({ hasNoValueToggled: true });
  }

  /**
   * Shows the new placeholder. Returns true if hints must be shown elsewhere, because the application has set the
   * placeholder.
   */
  #updatePlaceholder({ _context }: OptionFlags): boolean {
    this._SetPlaceholder(this.readText('placeholder') || null);
    if (this._getResolvedUserAssistance() !== 'displayOptions') return false;
    this.#hasApplicationPlaceholder = !_context?.internalMessagingSet;
    return this.#hasApplicationPlaceholder;
  }

  #showHelpAtLabel(): void {
    this.#plainLabel?.showHelp(this.option('help') ?? {});
  }
}

function toList(value: unknown): MessageList {
  return Array.isArray(value) ? value : [];
}
