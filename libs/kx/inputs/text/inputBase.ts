import { isForInputMethod } from 'vdom-components/utils';
import { KestrixElementError } from '../../elements/elementError.ts';
import { getElementState } from '../../elements/registry.ts';
import { AgentUtils } from '../../kernel/agent.ts';
import { RegExpValidator } from '../../locale/validation/regExpValidator.ts';
import { addIdReference } from '../../widget/idReferences.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { type DomOption, initializeOptionsFromDom } from '../editableValue/domOptions.ts';
import { EditableValue } from '../editableValue/editableValue.ts';
import { _getKxLabelAriaLabelledBy, _labelledByUpdatedForInputComp } from '../editableValue/labels.ts';
import { ReadonlyText } from '../editableValue/readonlyText.ts';
import { LengthLimit } from './lengthLimit.ts';
import { replaceText } from './replaceText.ts';
import type { InputOptions } from './textOptions.ts';
import 'vdom-components/fieldFrame';
import '../../kernel/dom/pressedControls.ts';
import './textField.css';

type MaybeEvent = Event | null | undefined;

const domOptions: readonly DomOption[] = [
  { attribute: 'disabled' },
  { attribute: 'readonly', option: 'readOnly' },
  { attribute: 'required' },
  { attribute: 'pattern' },
  { attribute: 'placeholder' },
  { attribute: 'title' },
  { attribute: 'value' },
];

const eventTypes = ['focus', 'blur', 'keydown', 'input', 'change', 'compositionstart', 'compositionend', 'drop'];

/** Elements that react to a press themselves, or focus the field by themselves. */
const interactiveElements = 'a, button, input, label, textarea, [role=button], [slot]';

/** Base class of text fields. */
export abstract class InputBase<Options extends InputOptions = InputOptions> extends EditableValue<Options> {
  static override readonly widgetName: string = 'inputBase';
  static override readonly defaults: object = { length: { countBy: 'codePoint' } };

  /** Contains the text with its label, and the buttons beside it. */
  protected readonly container = document.createElement('div');
  readonly #middle = document.createElement('div');
  /** Wraps the input of a plain widget. Undefined for custom elements. */
  #wrapper: HTMLElement | undefined;
  #isComposing = false;
  #hasFocus = false;
  /** Event of the user's last edit, until the text is committed or replaced. */
  #lastEdit: Event | undefined;
  #lengthLimit: LengthLimit | undefined;
  #readonlyText: ReadonlyText | undefined;
  readonly #handleEvent = (event: Event) => this.#handle(event);

  protected get input(): HTMLInputElement | HTMLTextAreaElement {
    const { element } = this;
    if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) return element;
    throw new KestrixElementError(element, 'There is no input.');
  }

  override widget(): HTMLElement {
    return this.#wrapper ?? super.widget();
  }

  override destroy(): void {
    super.destroy();
    for (const type of eventTypes) this.element.removeEventListener(type, this.#handleEvent);
    this.#lengthLimit?.remove();
    this.#wrapper?.replaceWith(this.element);
  }

  override _IsTextFieldComponent(): boolean {
    return true;
  }

  override _GetFormControlContainer(): HTMLElement | null {
    return this.host ? this.container : null;
  }

  override _GetContentWrapper(): HTMLElement {
    return this.#middle;
  }

  protected override _InitOptions(options: Partial<Options>): void {
    super._InitOptions(options);
    if (!this.host) initializeOptionsFromDom(domOptions, options, this);
  }

  protected override _ComponentCreate(): void {
    this.#wrap();
    super._ComponentCreate();
    this.#updatePatternValidator();
    this.#updateLengthLimit();
  }

  protected override _AfterCreate(): void {
    const { input } = this;
    const { id } = this._getRootElement();
    if (this.host && id) input.id ||= `${id}|input`;
    super._AfterCreate();
    _labelledByUpdatedForInputComp(null, this.readText('labelledBy'), input);
    this._refreshRequired(this._IsRequired());
    this._AppendInputHelper();
    this.#updateAccess();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    // The browser clears the field after the event. The value stays, so it must be displayed again.
    const reset = (event: Event) =>
      setTimeout(() => !event.defaultPrevented && !this.areResourcesReleased && this.reset());
    const { form } = this.input;
    if (form) form.addEventListener('reset', reset, { signal: this.resources });
  }

  protected override _ReleaseResources(): void {
    this._EndEdit();
    super._ReleaseResources();
  }

  override _NotifyHidden(): void {
    super._NotifyHidden();
    this._EndEdit();
  }

  protected override _EndEdit(): void {
    if (this.#lastEdit) this._HandleChangeEvent(this.#lastEdit);
  }

  /** Adds an element after the text. */
  protected _AppendToField(element: HTMLElement): void {
    this.#middle.after(element);
  }

  /** Returns the text that the user has typed so far. */
  protected _GetWrittenText(): string {
    return this.input.value;
  }

  override _GetDisplayValue(): unknown {
    return this._GetWrittenText();
  }

  override _SetDisplayValue(value: unknown): void {
    replaceText(this.input, String(value ?? ''));
  }

  protected override _IsEditing(): boolean {
    return this.#lastEdit !== undefined && this.input === document.activeElement;
  }

  protected override _IsInOtherWindow(event: unknown): boolean {
    return event instanceof FocusEvent && event.type === 'blur' && this.input === document.activeElement;
  }

  override _SetRawValue(text: unknown, event?: MaybeEvent): void {
    // Without an event, the field shows its value instead of the typed text.
    if (!event) this.#lastEdit = undefined;
    super._SetRawValue(text, event);
    this._AfterDisplayText(this.readText('rawValue'));
  }

  /** Called with every text that the field displays. */
  protected _AfterDisplayText(text: string): void {
    this._createOrUpdateReadonlyDiv(this.input, text);
    this.#lengthLimit?.showRemaining(text, this._IsEditable());
  }

  protected override _GetReadonlyFocusElement(): HTMLElement | null {
    return this.readOption('readOnly') === true ? this._getReadonlyDiv() : null;
  }

  protected _getReadonlyDiv(): HTMLElement | null {
    return this.#readonlyText?.element ?? null;
  }

  /** Creates the element that replaces a read-only input, if the theme uses one. */
  protected _createReadonlyDiv(input: HTMLElement): HTMLElement | null {
    if (!this._UseReadonlyDiv()) return null;
    this.#readonlyText = new ReadonlyText(input);
    this.#nameReadonlyText();
    return this.#readonlyText.element;
  }

  protected _createOrUpdateReadonlyDiv(input: HTMLElement, text: string): void {
    const isReadonly = this.readOption('readOnly') === true;
    if (isReadonly && !this.#readonlyText) this._createReadonlyDiv(input);
    this.#readonlyText?.show(isReadonly, text);
  }

  /** Additional description of the field for screen readers. */
  protected _GetInputHelperText(): string {
    return '';
  }

  protected _AppendInputHelper(): void {
    const text = this._GetInputHelperText();
    const id = this._GetSubId('helper');
    if (!text || document.getElementById(id)) return;
    const helper = document.createElement('div');
    helper.id = id;
    helper.className = 'kx-helper-hidden-accessible';
    helper.ariaHidden = 'true';
    helper.textContent = text;
    this.widget().append(helper);
    addIdReference(this.input, 'aria-describedby', id);
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    const before = name === 'labelledBy' ? this.readText(name) : null;
    const isLocked = (name === 'disabled' || name === 'readOnly') && value === true;
    if (isLocked && this._IsEditable()) this._EndEdit();
    super._setOption(name, value, flags);
    if (name === 'labelledBy') _labelledByUpdatedForInputComp(before, this.readText(name), this.input);
    if (name === 'pattern') this.#updatePatternValidator();
    this.#nameReadonlyText();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    switch (name) {
      case 'disabled':
      case 'readOnly':
        this.#updateAccess();
        break;
      case 'converter':
        this._AfterSetOptionConverter();
        break;
      case 'length':
        this.#updateLengthLimit();
        this._AfterDisplayText(this.readText('rawValue'));
        break;
    }
  }

  /** Listens to the field's events only while it is editable. */
  protected _attachDetachEventHandlers(): void {
    const { element } = this;
    this.#isComposing = false;
    for (const type of eventTypes) {
      if (this._IsEditable()) element.addEventListener(type, this.#handleEvent);
      else element.removeEventListener(type, this.#handleEvent);
    }
  }

  protected override _HandleChangeEvent(event: Event): void {
    this.#lastEdit = undefined;
    super._HandleChangeEvent(event);
  }

  protected _onBlurHandler(event: Event): void {
    // Saves the text in case that the user doesn't come back.
    if (this._IsInOtherWindow(event)) void this._CommitDisplayedText(event);
    else this._HandleChangeEvent(event);
  }

  protected _onKeyDownHandler(event: KeyboardEvent): void {
    const isLine = this.input instanceof HTMLInputElement;
    if (isLine && event.key === 'Enter' && !isForInputMethod(event)) this._HandleChangeEvent(event);
  }

  protected _onInputHandler(event: Event): void {
    const text = this._GetWrittenText();
    if (!this.#isComposing) {
      this._filterTextAndSetValues(this.readText('rawValue'), text, event);
    } else if (AgentUtils.getAgentInfo().os === AgentUtils.OS.ANDROID) {
      // Android keyboards compose every word. The field itself can't be changed until the word is complete.
      this._SetRawValue(this.#lengthLimit?.filter(this.readText('rawValue'), text) ?? text, event);
    }
  }

  /** Updates `rawValue` while the user is typing, and enforces the maximum length. */
  protected _filterTextAndSetValues(previous: string, proposed: string, event?: MaybeEvent): void {
    const text = this.#lengthLimit?.filter(previous, proposed) ?? proposed;
    if (text !== proposed) this.#restoreText(text, proposed);
    this.#lengthLimit?.announceExcess(text, proposed);
    this._SetRawValue(text, event);
  }

  /** Focuses the field when the user presses a part of it that has no action of its own. */
  protected _HandleClick({ target }: MouseEvent): void {
    const pressed = target instanceof Element && target.closest(interactiveElements);
    if (!pressed || !this.container.contains(pressed)) this.GetFocusElement().focus();
  }

  #handle(event: Event): void {
    switch (event.type) {
      case 'focus':
        this.#hasFocus = true;
        break;
      case 'blur':
        this.#hasFocus = false;
        this._onBlurHandler(event);
        break;
      case 'keydown':
        if (event instanceof KeyboardEvent) this._onKeyDownHandler(event);
        break;
      case 'compositionstart':
        this.#isComposing = true;
        break;
      case 'compositionend':
        this.#isComposing = false;
        this._onInputHandler(event);
        break;
      case 'input':
        this.#lastEdit = event;
        this._onInputHandler(event);
        break;
      case 'change':
        if (!this.#hasFocus) this.#commitAutofill(event);
        break;
      case 'drop':
        // The text is committed when the field loses the focus, so it must have the focus first.
        this.input.focus();
        break;
    }
  }

  /**
   * Commits a text that the browser has filled in, even if the field never had the focus. Some browsers only send a
   * "change" event.
   */
  #commitAutofill(event: Event): void {
    if (this._GetWrittenText() !== this.readText('rawValue')) this._onInputHandler(event);
    this._HandleChangeEvent(event);
  }

  /** Restores the previous text, with the caret where the user was typing. */
  #restoreText(text: string, proposed: string): void {
    const { input } = this;
    const caret = (input.selectionEnd ?? proposed.length) - (proposed.length - text.length);
    this._SetDisplayValue(text);
    if (input.selectionEnd !== null) input.setSelectionRange(Math.max(0, caret), Math.max(0, caret));
  }

  #wrap(): void {
    const { element, host } = this;
    const { container } = this;
    const middle = this.#middle;
    const styleClass = this._GetDefaultStyleClass();
    container.className = 'kx-text-field-container';
    container.role = 'presentation';
    middle.className = 'kx-text-field-middle';
    if (!host) {
      this.#wrapper = document.createElement('div');
      element.before(this.#wrapper);
    }
    const root = this.widget();
    root.classList.add(styleClass, 'kx-component');
    const { start = [], end = [] } = (host && getElementState(host.element)?.getSlotMap()) ?? {};
    container.append(...start, middle, ...end);
    middle.append(element);
    root.prepend(container);
    element.classList.add(`${styleClass}-input`, 'kx-text-field-input');
    for (const type of ['mousedown', 'click']) {
      container.addEventListener(type, (event) => this.#isDisabledByFieldset && event.stopPropagation(), true);
    }
    container.addEventListener('click', (event) => this._HandleClick(event));
    this._focusable({ element: root, applyHighlight: true });
  }

  /**
   * Whether a surrounding fieldset is disabled. The browser then only disables the input, but the icons of the field
   * must not work either.
   */
  get #isDisabledByFieldset(): boolean {
    return this.input.matches(':disabled') && this.readOption('disabled') !== true;
  }

  #updateAccess(): void {
    const { input } = this;
    input.readOnly = this.readOption('readOnly') === true;
    this._SetDisabledDom(input);
    this._attachDetachEventHandlers();
    this._AfterDisplayText(this.readText('rawValue'));
  }

  #nameReadonlyText(): void {
    this.#readonlyText?.copyAccessibleName(_getKxLabelAriaLabelledBy(this.readText('labelledBy')) ?? '');
  }

  #updatePatternValidator(): void {
    const pattern = this.readText('pattern');
    if (!pattern) {
      this._setValidatorOption('regexp', null);
      return;
    }
    const messageSummary = this.readText('translations.regexp.messageSummary');
    const messageDetail = this.readText('translations.regexp.messageDetail');
    const getLabel = () => this._GetLabelText();
    const validator = new RegExpValidator({
      pattern,
      messageSummary,
      messageDetail,
      // A getter, because the label may be added after the control.
      get label() {
        return getLabel();
      },
    });
    this._setValidatorOption('regexp', validator);
  }

  #updateLengthLimit(): void {
    this.#lengthLimit?.remove();
    this.#lengthLimit = undefined;
    const length = this.option('length');
    if (!length?.max) return;
    const field = {
      input: this.input,
      root: this.widget(),
      container: this.container,
      styleClass: this._GetDefaultStyleClass(),
      getText: (key: string, parameters: object) => this.getTranslatedString(key, parameters),
    };
    this.#lengthLimit = new LengthLimit(field, length.max, length);
  }
}
