import { forwardTab, isForInputMethod, isTextKey } from 'vdom-components/utils';
import { getElementState } from '../../elements/registry.ts';
import { InputBase } from '../../inputs/text/inputBase.ts';
import type { InputTextOptions } from '../../inputs/text/inputText.ts';
import { disableAutocorrection, keyboards, setKeyboard } from '../../inputs/text/inputType.ts';
import { replaceText } from '../../inputs/text/replaceText.ts';
import type { InputOptions } from '../../inputs/text/textOptions.ts';
import { Config } from '../../kernel/l10n/config.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { LaterChoice } from '../listbox/laterChoice.ts';
import { FilterField } from './filterField.ts';
import { AbstractLovBase } from './queryController.ts';
import type { ValueItem } from './valueItem.ts';
import './select.css';

export interface SelectBaseOptions extends InputOptions {
  data?: unknown;
  labelHint?: string | null;
  virtualKeyboard?: InputTextOptions['virtualKeyboard'];
}

/**
 * Base class of fields with a searchable list. On phones, a tap on the field opens the list. It fills the screen, and
 * has its own search field. On other devices, the user types into the field, and the list below shows the matches.
 */
export abstract class SelectBase<Options extends SelectBaseOptions = SelectBaseOptions> extends InputBase<Options> {
  static override readonly widgetName: string = 'kxSelectBase';
  static override readonly defaults: object = {};

  protected readonly isFullScreen = Config.getDeviceRenderMode() === 'phone';
  /** Text of the chosen row. The field shows it unless the user is typing. */
  #text = '';
  #hasTyped = false;
  /** Text of the row that was chosen when the user began to type. */
  #editedText = '';
  /** Whether the last press moved the focus to the field, or opened its list. */
  #isFirstPress = false;
  /** The searchable list ("list of values"). Undefined until the user first opens it. */
  #lov: AbstractLovBase | undefined;
  /** Search field inside a list that fills the screen. */
  #filter: FilterField | undefined;
  #clearIcon: HTMLElement | undefined;
  readonly #laterChoice = new LaterChoice({
    addBusyState: (description) => this._AddBusyState(description),
    isEditable: () => this._IsEditable(),
  });

  protected abstract _GetItemText(item: ValueItem): string;

  /** Called when the user has chosen a row, or cleared the field. `item` is null after clearing. */
  protected abstract _HandleSelection(item: ValueItem | null, event: Event): void;

  override _GetDefaultStyleClass(): string {
    return 'kx-searchselect';
  }

  protected get provider(): DataProvider | undefined {
    const data = this.readOption('data');
    return DataProviderFeatureChecker.isDataProvider(data) ? data : undefined;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { input, container } = this;
    container.className += ' kx-searchselect-main-field';
    input.ariaAutoComplete = 'list';
    input.ariaExpanded = 'false';
    this._Listen('keydown', (event) => this.#handleKey(event));
    if (this.isFullScreen) {
      this.widget().classList.add('kx-searchselect-mobile');
      this._Listen('focus', () => this.#showClearIcon());
    } else {
      input.setAttribute('autocomplete', 'off');
      disableAutocorrection(input);
      this._Listen('input', () => this.#handleTyping());
      this._Listen('blur', (event) => this.#handleBlur(event));
      if (input instanceof HTMLInputElement) setKeyboard(input, keyboards, [this.option('virtualKeyboard')]);
    }
    // This listener needs no cleanup: the container is removed with the widget.
    container.addEventListener('mousedown', (event) => this.#handlePress(event), true);
  }

  override reset(): void {
    this._EndEdit();
    super.reset();
  }

  protected override _EndEdit(): void {
    this._RestoreText();
    this._CloseDropdown();
  }

  /** Typed text is only a search, not a value, so the handlers of the base class aren't attached. */
  protected override _attachDetachEventHandlers(): void {
    const { classList } = this.widget();
    const isReadOnly = this.readOption('readOnly') === true;
    this.input.readOnly = isReadOnly || this.isFullScreen;
    this.input.role = isReadOnly ? null : 'combobox';
    const isEditable = this._IsEditable();
    classList.toggle('kx-read-only', isReadOnly);
    classList.toggle('kx-enabled', isEditable);
    if (!isEditable) this._CloseDropdown();
    this.#showClearIcon();
  }

  protected override _AfterDisplayText(): void {
    super._AfterDisplayText(this.#text);
  }

  /** Shows the text of the chosen row. */
  protected _ShowText(text: string): void {
    if (text === this.#text && text === this.input.value) return;
    this.#text = text;
    const { input } = this;
    const wasEmpty = input.value === '';
    if (!this.#hasTyped) this._RestoreText();
    // The user has pressed the field before the text arrived. Typing must still replace it.
    if (wasEmpty && input === document.activeElement && this.#lov?.isDropdownOpen) input.select();
    this._AfterDisplayText();
    this.#showClearIcon();
  }

  protected _RestoreText(): void {
    this.#hasTyped = false;
    replaceText(this.input, this.#text);
  }

  protected _UpdateListData(): void {
    this.#lov?.setData(this.provider);
  }

  protected _CloseDropdown(): void {
    this.#lov?.closeDropdown();
  }

  /** Closes the list without choosing a row. */
  protected _Cancel(): void {
    this.input.focus({ preventScroll: true });
    this._CloseDropdown();
  }

  #openDropdown(): void {
    const lov = this.#getLov();
    const filter = this.#filter;
    if (filter) this.#prepareFilter(filter, lov.dropdown.element);
    // Focuses the list instead of its search field. Otherwise the keyboard would cover the rows.
    if (lov.openDropdown() && filter) lov.dropdown.element.focus({ preventScroll: true });
  }

  #prepareFilter(filter: FilterField, dialog: HTMLElement): void {
    const label = this.input.getAttribute('aria-label') ?? this._GetLabelText();
    const placeholder = this.readText('placeholder');
    filter.text = '';
    filter.element.setProperties({ labelHint: label, placeholder, virtualKeyboard: this.option('virtualKeyboard') });
    dialog.ariaLabel = label;
  }

  /** Creates the list on first use. Forms can have dozens of selects, but users open only a few. */
  #getLov(): AbstractLovBase {
    if (this.#lov) return this.#lov;
    const { input, isFullScreen, uuid: idSuffix } = this;
    const component = this._getRootElement();
    const slots = getElementState(component)?.getSlotMap() ?? {};
    const collectionTemplate = slots.collectionTemplate?.[0];
    const lov = new AbstractLovBase({
      input,
      component,
      idSuffix,
      itemTemplate: slots.itemTemplate?.[0],
      collectionTemplate: collectionTemplate instanceof Element ? collectionTemplate : undefined,
      isFullScreen,
      field: this._GetMessagingPositionElement(),
      canOpen: () => this._IsEditable(),
      getValue: () => this.readOption('value'),
      getItemText: (item) => this._GetItemText(item),
      translate: (key, parameters) => this.getTranslatedString(key, parameters),
      choose: (item, event) => {
        this.#laterChoice.cancel();
        this._HandleSelection(item, event);
      },
      dismiss: (trigger) => {
        // Keeps the typed text if the list closes while the user is typing, for example because the page was scrolled.
        if (trigger === 'clickAway' || document.activeElement !== input) this._RestoreText();
        if (lov.dropdown.element.contains(document.activeElement)) input.focus({ preventScroll: true });
        this._CloseDropdown();
      },
    });
    const { element } = lov.dropdown;
    element.addEventListener('keydown', (event) => this.#handleKeyInList(event));
    if (isFullScreen) {
      const back = { label: this.getTranslatedString('cancel'), press: () => this._Cancel() };
      const textChanged = (text: string) => void lov.updateResults(text);
      this.#filter = new FilterField({ idSuffix, back, textChanged });
      element.prepend(this.#filter.element);
      element.role = 'dialog';
      element.tabIndex = -1;
    } else {
      // Keeps the focus in the field when the user presses something in the list.
      element.addEventListener('mousedown', (event) => event.preventDefault());
    }
    lov.setData(this.provider);
    this.#lov = lov;
    return lov;
  }

  /** Whether the user pressed the arrow, which is the background of the container itself. */
  #isBesideText({ target }: Event): boolean {
    return target === this.container;
  }

  #handlePress(event: MouseEvent): void {
    const { input } = this;
    this.#isFirstPress = document.activeElement !== input || !this.#lov?.isDropdownOpen;
    // Chrome removes an old selection after the click, which would also remove the new one. It ignores changes to the
    // selection before the field has the focus.
    const hasOldSelection = this.#isFirstPress && input.selectionStart !== input.selectionEnd;
    if (hasOldSelection && !this.isFullScreen && this._IsEditable()) {
      input.focus({ preventScroll: true });
      input.setSelectionRange(0, 0);
    }
    // If the field lost the focus, the list would close, and the click would open it again.
    if (this.#isBesideText(event)) event.preventDefault();
  }

  protected override _HandleClick(event: MouseEvent): void {
    super._HandleClick(event);
    if (!this._IsEditable()) return;
    if (this.#isBesideText(event) && this.#lov?.isDropdownOpen) {
      this._CloseDropdown();
      return;
    }
    if (!this.isFullScreen) this.#startTyping();
    this.#openDropdown();
  }

  /** Selects the text after the first press, so that typing replaces it. Later presses place the caret. */
  #startTyping(): void {
    const { input } = this;
    input.focus({ preventScroll: true });
    const hasSelection = input.selectionStart !== input.selectionEnd;
    if (this.#isFirstPress && !this.#hasTyped && !hasSelection) input.select();
  }

  #handleTyping(): void {
    this.#laterChoice.cancel();
    if (!this.#hasTyped) this.#editedText = this.#text;
    this.#hasTyped = true;
    void this.#getLov().updateResults(this.input.value);
  }

  #handleBlur(event: FocusEvent): void {
    const { relatedTarget } = event;
    if (this._IsInOtherWindow(event)) return;
    if (relatedTarget instanceof Node && this.#lov?.dropdown.element.contains(relatedTarget)) return;
    if (this.#isCleared) this._HandleSelection(null, event);
    this._RestoreText();
    this._CloseDropdown();
  }

  /** Whether the user has deleted the text. A field that was already empty has nothing to clear. */
  get #isCleared(): boolean {
    return this.#hasTyped && this.input.value === '' && this.#text !== '' && !this.#isUnedited;
  }

  /** Whether the user has restored the text before the edit, while the application has set another value. */
  get #isUnedited(): boolean {
    return this.#hasTyped && this.input.value === this.#editedText && this.#text !== this.#editedText;
  }

  #handleKey(event: KeyboardEvent): void {
    const { key } = event;
    if (!this._IsEditable() || event.ctrlKey || event.metaKey || event.altKey || isForInputMethod(event)) return;
    const isOpen = this.#lov?.isDropdownOpen ?? false;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      if (isOpen) this.#lov?.focusRows(key);
      else this.#openDropdown();
    } else if (key === 'Enter') {
      if (this.isFullScreen) this.#openDropdown();
      // There is nothing to choose, so Enter belongs to the form or table around the field.
      else if (!isOpen && !this.#hasTyped) return;
      else this.#chooseByKey(event);
    } else if (key === 'Escape' && isOpen) {
      this.#laterChoice.cancel();
      this._RestoreText();
      this._CloseDropdown();
    } else if (key === 'Tab') {
      if (!this.isFullScreen) this.#chooseByKey(event);
      this._CloseDropdown();
      return;
    } else if (key !== 'PageUp' && key !== 'PageDown') {
      return;
    }
    event.preventDefault();
  }

  #chooseByKey(event: KeyboardEvent): void {
    const lov = this.#lov;
    // The list closes when its field leaves the visible part of the page, although the user is still typing.
    const isInterrupted = this.#hasTyped && lov?.isDropdownOpen === false && this.input.value.trim() !== '';
    const comingMatch = isInterrupted ? lov.findFirstMatch(this.input.value) : lov?.findComingMatch();
    const item = this.#lov?.getValueItemForSelection();
    const isReplaced = this.#isUnedited && (!item || this._GetItemText(item) === this.#editedText);
    // Leaving the field must not choose the row again that the application has replaced.
    if (event.key === 'Tab' && isReplaced) return;
    if (this.#isCleared) this._HandleSelection(null, event);
    else if (comingMatch) {
      const choose = (match: ValueItem) =>
        this._HandleSelection(match, this._HasFocus() ? event : new FocusEvent('blur'));
      void this.#laterChoice.make(comingMatch, choose);
    } else if (item) this._HandleSelection(item, event);
    // The next Enter belongs to the form or table around the field.
    else if (!this.#hasTyped) this._CloseDropdown();
  }

  #handleKeyInList(event: KeyboardEvent): void {
    const { key, target, currentTarget } = event;
    if (isForInputMethod(event)) return;
    const isAboveRows = target === currentTarget || (target instanceof Node && this.#filter?.element.contains(target));
    if (isAboveRows && (key === 'ArrowDown' || key === 'ArrowUp')) {
      event.preventDefault();
      this.#lov?.focusRows(key);
    } else if (key === 'Enter' && !isAboveRows) {
      // Choosing a row moves the focus to the field, where Enter would submit the form.
      event.preventDefault();
    } else if (key === ' ' && target instanceof Element && target.closest('li')) {
      const item = this.#lov?.getValueItemForSelection();
      if (item) this._HandleSelection(item, event);
    } else if (key === 'Escape') {
      event.preventDefault();
      this._RestoreText();
      this._Cancel();
    } else if (key === 'Tab' && !this.isFullScreen) {
      // The Tab key must continue from the field, not from the list.
      this.input.focus({ preventScroll: true });
      forwardTab(event, this.input);
    } else if (isTextKey(event) && !this.isFullScreen) {
      // Typing in the list continues the text in the field, or replaces that of the chosen row.
      this.input.focus({ preventScroll: true });
      if (!this.#hasTyped) this.input.select();
    }
  }

  /**
   * Shows the clear icon on phones, where users can't delete the text. It is created when the field first gets the
   * focus.
   */
  #showClearIcon(): void {
    const isWanted = this.isFullScreen && this.#text !== '' && this._IsEditable() && !this._IsRequired();
    if (!isWanted) {
      this.#clearIcon?.remove();
      this.#clearIcon = undefined;
    } else if (!this.#clearIcon && this._HasFocus()) {
      this.#clearIcon = document.createElement('span');
      this.#clearIcon.className = 'kx-searchselect-clear-value';
      this.#clearIcon.role = 'button';
      this.#clearIcon.ariaLabel = this.getTranslatedString('labelAccClearValue');
      // Keeps the focus in the field. Otherwise the icon would disappear before the click.
      this.#clearIcon.addEventListener('mousedown', (event) => event.preventDefault());
      this.#clearIcon.addEventListener('click', (event) => {
        // The click would also open the list.
        event.stopPropagation();
        this._HandleSelection(null, event);
      });
      this._AppendToField(this.#clearIcon);
    }
  }
}
