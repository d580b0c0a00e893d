import { getElementState } from '../../elements/registry.ts';
import { InputBase } from '../../inputs/text/inputBase.ts';
import type { InputTextOptions } from '../../inputs/text/inputText.ts';
import { keepAsTyped, keyboards, setKeyboard } from '../../inputs/text/inputType.ts';
import type { InputOptions } from '../../inputs/text/textOptions.ts';
import { Config } from '../../kernel/l10n/config.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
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
 * A field with a list. On phones a tap on it opens the list over the whole screen, with a filter of its own. Elsewhere the
 * user types into the field, and the list below shows what matches.
 */
export abstract class SelectBase<Options extends SelectBaseOptions = SelectBaseOptions> extends InputBase<Options> {
  static override readonly widgetName: string = 'kxSelectBase';
  static override readonly defaults: object = {};

  protected readonly isFullScreen = Config.getDeviceRenderMode() === 'phone';
  /** The text of what is chosen, which the field shows unless the user types. */
  #text = '';
  #hasTyped = false;
  /** Whether the last press brought the user to the field. */
  #isNewcomer = false;
  #lov: AbstractLovBase | undefined;
  #filter: FilterField | undefined;
  #clearIcon: HTMLElement | undefined;

  protected abstract _GetItemText(item: ValueItem): string;

  /** Takes what the user chose; null when they cleared the field. */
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
      keepAsTyped(input);
      this._Listen('input', () => this.#handleTyping());
      this._Listen('blur', (event) => this.#handleBlur(event));
      if (input instanceof HTMLInputElement) setKeyboard(input, keyboards, [this.option('virtualKeyboard')]);
    }
    // It goes with the widget.
    container.addEventListener('mousedown', (event) => this.#handlePress(event), true);
  }

  protected override _ReleaseResources(): void {
    this._CloseDropdown();
    super._ReleaseResources();
  }

  /** What is typed here is no value yet, so the text field's own handlers stay away. */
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

  protected override _FollowText(): void {
    super._FollowText(this.#text);
  }

  /** Shows the text of what is chosen. */
  protected _ShowText(text: string): void {
    if (text === this.#text && text === this.input.value) return;
    this.#text = text;
    if (!this.#hasTyped) this._RestoreText();
    this._FollowText();
    this.#showClearIcon();
  }

  protected _RestoreText(): void {
    this.#hasTyped = false;
    if (this.input.value !== this.#text) this.input.value = this.#text;
  }

  protected _FollowData(): void {
    this.#lov?.setData(this.provider);
  }

  protected _CloseDropdown(): void {
    this.#lov?.closeDropdown();
  }

  /** Leaves the list without a choice. */
  protected _Cancel(): void {
    this._CloseDropdown();
    this.input.focus({ preventScroll: true });
  }

  #openDropdown(): void {
    const lov = this.#getLov();
    const filter = this.#filter;
    if (filter) this.#prepareFilter(filter, lov.dropdown.element);
    // Not the filter, or a keyboard would cover the rows before the user asks for it.
    if (lov.openDropdown() && filter) lov.dropdown.element.focus({ preventScroll: true });
  }

  #prepareFilter(filter: FilterField, dialog: HTMLElement): void {
    const label = this.input.getAttribute('aria-label') ?? this._GetLabelText();
    const placeholder = this.readText('placeholder');
    filter.text = '';
    filter.element.setProperties({ labelHint: label, placeholder, virtualKeyboard: this.option('virtualKeyboard') });
    dialog.ariaLabel = label;
  }

  /** Forms have dozens of selects, of which the user opens one or two. */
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
      choose: (item, event) => this._HandleSelection(item, event),
      leave: (trigger) => {
        if (trigger === 'clickAway') this._RestoreText();
        this._CloseDropdown();
      },
    });
    const { element } = lov.dropdown;
    element.addEventListener('keydown', (event) => this.#handleKeyInList(event));
    if (isFullScreen) {
      const back = { label: this.getTranslatedString('cancel'), press: () => this._Cancel() };
      const follow = (text: string) => void lov.updateResults(text);
      this.#filter = new FilterField({ idSuffix, back, follow });
      element.prepend(this.#filter.element);
      element.role = 'dialog';
      element.tabIndex = -1;
    } else {
      // The user goes on writing after a press beside the rows.
      element.addEventListener('mousedown', (event) => event.preventDefault());
    }
    lov.setData(this.provider);
    this.#lov = lov;
    return lov;
  }

  /** The arrow is drawn by the container itself. */
  #isBesideText({ target }: Event): boolean {
    return target === this.container;
  }

  #handlePress(event: MouseEvent): void {
    this.#isNewcomer = document.activeElement !== this.input;
    // A field that lost the focus would close the list, and the click would open it again.
    if (this.#isBesideText(event)) event.preventDefault();
  }

  protected override _HandleClick(event: MouseEvent): void {
    super._HandleClick(event);
    if (!this._IsEditable()) return;
    if (this.#isBesideText(event) && this.#lov?.isDropdownOpen) {
      this._CloseDropdown();
      return;
    }
    if (!this.isFullScreen) this.#beginWriting();
    this.#openDropdown();
  }

  /** What a newcomer types is looked for, and not added to the text; who is there already puts the caret somewhere. */
  #beginWriting(): void {
    const { input } = this;
    input.focus({ preventScroll: true });
    const hasSelection = input.selectionStart !== input.selectionEnd;
    if (this.#isNewcomer && !this.#hasTyped && !hasSelection) input.select();
  }

  #handleTyping(): void {
    this.#hasTyped = true;
    void this.#getLov().updateResults(this.input.value);
  }

  #handleBlur(event: FocusEvent): void {
    const { relatedTarget } = event;
    if (relatedTarget instanceof Node && this.#lov?.dropdown.element.contains(relatedTarget)) return;
    if (this.#isCleared) this._HandleSelection(null, event);
    this._RestoreText();
    this._CloseDropdown();
  }

  /** The user took a text away that was there. A field that was empty all the time has nothing to clear. */
  get #isCleared(): boolean {
    return this.#hasTyped && this.input.value === '' && this.#text !== '';
  }

  #handleKey(event: KeyboardEvent): void {
    const { key } = event;
    if (!this._IsEditable() || event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
    const isOpen = this.#lov?.isDropdownOpen ?? false;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      if (isOpen) this.#lov?.dropdown.focusRows();
      else this.#openDropdown();
    } else if (key === 'Enter') {
      if (this.isFullScreen) this.#openDropdown();
      else this.#chooseByKey(event);
    } else if (key === 'Escape' && isOpen) {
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
    const item = this.#lov?.getValueItemForSelection();
    if (this.#isCleared) this._HandleSelection(null, event);
    else if (item) this._HandleSelection(item, event);
  }

  #handleKeyInList(event: KeyboardEvent): void {
    const { key, target, currentTarget } = event;
    const isAboveRows = target === currentTarget || (target instanceof Node && this.#filter?.element.contains(target));
    if (isAboveRows && (key === 'ArrowDown' || key === 'ArrowUp')) {
      event.preventDefault();
      this.#lov?.dropdown.focusRows();
    } else if (key === ' ' && target instanceof Element && target.closest('li')) {
      const item = this.#lov?.getValueItemForSelection();
      if (item) this._HandleSelection(item, event);
    } else if (key === 'Escape') {
      event.preventDefault();
      this._RestoreText();
      this._Cancel();
    } else if (key === 'Tab' && !this.isFullScreen) {
      // From the field, the Tab key leads on.
      this.input.focus({ preventScroll: true });
      this.#chooseByKey(event);
      this._CloseDropdown();
    }
  }

  /** On phones, where nobody can take the text away. It is made when the user first turns to the field. */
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
      // With the focus, the icon would go before it was pressed.
      this.#clearIcon.addEventListener('mousedown', (event) => event.preventDefault());
      this.#clearIcon.addEventListener('click', (event) => {
        // It would go on to open the list.
        event.stopPropagation();
        this._HandleSelection(null, event);
      });
      this._AppendToField(this.#clearIcon);
    }
  }
}
