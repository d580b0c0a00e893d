import { forwardTab, isForInputMethod } from 'vdom-components/utils';
import { disableAutocorrection } from '../../inputs/text/inputType.ts';
import { Context } from '../../kernel/busy/context.ts';
import { whenNotPressed } from '../../kernel/dom/press.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { FilterField } from '../kxselectbase/filterField.ts';
import { ChoiceDropdown } from './choiceDropdown.ts';
import { ChosenEntries } from './chosenEntries.ts';
import { type ChosenItem, ChosenValue } from './chosenValue.ts';
import type { ChoiceOptions } from './comboboxOptions.ts';
import { findOption, leavesOf, type OptionItem } from './optionItem.ts';
import type { FoundOptions, OptionSource } from './optionSource.ts';

/** Delay before a search, in milliseconds. Fast typing then causes only one request. */
const DEFAULT_QUERY_DELAY = 250;

/** Returns the options that match a text. Used for those that are shown if the search for more fails. */
function findMatches(options: readonly OptionItem[], text: string): FoundOptions {
  const part = text.toLocaleLowerCase();
  const items = [...leavesOf(options)].filter(({ label }) => label.toLocaleLowerCase().includes(part));
  return { items, hasMore: false, hasFailed: true };
}

/** Base class of fields with a list, from which the user chooses one or more options. */
export abstract class ChoiceBase<Options extends ChoiceOptions = ChoiceOptions> extends ChosenValue<Options> {
  static override readonly widgetName: string = 'kxChoiceBase';
  static override readonly defaults: object = {};

  /** Whether the list fills the screen, and has its own search field. */
  protected readonly isFullScreen: boolean = false;
  /** Options found by the last search. */
  #foundOptions: readonly OptionItem[] = [];
  /** Text of the last search that has ended. */
  #foundText: string | undefined;
  #entries: ChosenEntries | undefined;
  #dropdown: ChoiceDropdown | undefined;
  #filter: FilterField | undefined;
  readonly #query = new LatestRequest();
  /** The search in progress. */
  #search: { readonly text: string; readonly source: OptionSource } | undefined;
  /** Whether the options have changed since the search in progress began. */
  #isOutdated = false;
  /**
   * Number of options by which the user has moved on with the arrow keys while the search was running. Negative if they
   * have moved up from the end.
   */
  #pendingSteps = 0;

  /** Selects which of the found options are shown. */
  protected abstract _SelectVisible(items: readonly OptionItem[], text: string): readonly OptionItem[];

  /** Returns the current search text. */
  protected abstract _GetSearchText(): string;

  /**
   * Called when the user presses Enter and the list has no current option. Returns false if there is nothing to do, so
   * that the key belongs to the form or table around the field.
   */
  protected abstract _HandleEnter(event: KeyboardEvent): boolean;

  /** Called when the focus moves to something else in the page. */
  protected abstract _HandleLeaving(event: FocusEvent): void;

  protected get isDropdownOpen(): boolean {
    return this.#dropdown?.isOpen ?? false;
  }

  protected get dropdown(): ChoiceDropdown | undefined {
    return this.#dropdown;
  }

  protected get filter(): FilterField | undefined {
    return this.#filter;
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    const styleClass = this._GetDefaultStyleClass();
    const dropdown = this.#dropdown;
    switch (locator?.subId) {
      case `${styleClass}-drop`:
      case 'kx-listbox-drop':
        return dropdown?.element ?? null;
      case `${styleClass}-results`:
      case 'kx-listbox-results':
        return dropdown?.results.element ?? null;
      case 'kx-listitem':
        return dropdown?.results.findElement(locator.value) ?? null;
      case 'kx-listbox-result-label':
        return dropdown?.results.element.querySelectorAll(`.${locator.subId}`)[Number(locator.index)] ?? null;
      case `${styleClass}-remove`:
        return this.#entries?.findRemoveButton(locator.value) ?? null;
      case `${styleClass}-selection`:
      case `${styleClass}-selected-choice`:
        return this.#entries?.element ?? null;
      case `${styleClass}-input`:
      case `${styleClass}-arrow`:
        return this.widget().querySelector(`.${locator.subId}`);
      default:
        return super.getNodeBySubId(locator);
    }
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const styleClass = this._GetDefaultStyleClass();
    const option = this.#dropdown?.results.findItem(node);
    if (option) return { subId: 'kx-listitem', value: option.value };
    const entry = this.#entries?.findByRemoveButton(node);
    if (entry) return { subId: `${styleClass}-remove`, value: entry.value };
    const part = ['input', 'arrow'].map((name) => `${styleClass}-${name}`);
    const subId = part.find((name) => node instanceof Element && node.closest(`.${name}`));
    return subId ? { subId } : super.getSubIdByNode(node);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { input } = this;
    const styleClass = this._GetDefaultStyleClass();
    input.setAttribute('autocomplete', 'off');
    disableAutocorrection(input);
    input.ariaAutoComplete = 'list';
    input.ariaExpanded = 'false';
    this.#updateInputMode();
    if (this.isMultiple) this.#entries = this.#makeEntries(styleClass);
    if (this._HasArrow()) this._AppendToField(makeArrow(styleClass));
    this._Listen('keydown', (event) => this.#handleFieldKey(event));
    this._Listen('blur', (event) => this.#handleBlur(event));
    // These listeners need no cleanup: the container is removed with the widget.
    this.container.addEventListener('pointerdown', (event) => this.#entries?.handlePress(event));
    this.container.addEventListener('click', (event) => this.#handleClick(event));
  }

  override reset(): void {
    this._CloseDropdown();
    super.reset();
  }

  protected override _EndEdit(): void {
    this._CloseDropdown();
  }

  /** Typed text is only a search, not a value, so the handlers of the base class aren't attached. */
  protected override _attachDetachEventHandlers(): void {
    const isReadOnly = this.readOption('readOnly') === true;
    this.input.readOnly = isReadOnly;
    this.input.role = isReadOnly ? null : 'combobox';
    this.widget().classList.toggle('kx-read-only', isReadOnly);
    this.widget().classList.toggle('kx-enabled', this._IsEditable());
    if (!this._IsEditable()) this._CloseDropdown();
    this._ShowEntries();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'virtualKeyboard') this.#updateInputMode();
  }

  protected override _ShowItems(items: readonly ChosenItem[], isByUser: boolean): void {
    super._ShowItems(items, isByUser);
    this._ShowEntries();
  }

  protected override _HandleOptionsChange(): void {
    super._HandleOptionsChange();
    this.#foundOptions = [];
    this.#foundText = undefined;
    this.#refreshResults();
  }

  /** Whether the list has to follow changed options. */
  protected get _awaitsOptions(): boolean {
    return this.isDropdownOpen;
  }

  /** Options that change faster than they arrive would never appear, so a search ends before the next one begins. */
  #refreshResults(): void {
    if (this.#search?.source === this.source) this.#isOutdated = true;
    else if (this._awaitsOptions) void this._UpdateResults(this._GetSearchText());
  }

  /** Chooses an option from the list. If the field has several values, choosing an option again removes it. */
  protected _OnSelect(item: OptionItem, event: Event): Promise<boolean> {
    if (!this.isMultiple) return this._Choose([item], event, 'option_selected');
    const chosen = findOption(this.items, item.value);
    if (chosen) return chosen.locked ? Promise.resolve(false) : this._Unselect(item, event);
    return this._Choose([...this.items, item], event, 'option_selected');
  }

  /** Searches for options, and shows the matches. An empty text shows all options. */
  protected async _UpdateResults(typedText: string): Promise<void> {
    if (!this._IsEditable()) return;
    // Phone keyboards add a space after each word.
    const text = typedText.trim();
    const isLatest = this.#query.start();
    // The arrow keys were meant for the options of the previous text.
    if (text !== this.#search?.text) this.#pendingSteps = 0;
    this.#search = { text, source: this.source };
    this.#isOutdated = false;
    const dropdown = this.#getDropdown();
    // Enter must not choose an option that was found for an earlier text.
    if (text !== dropdown.results.text) dropdown.results.clearCurrent();
    const release = Context.getContext(this.widget()).getBusyContext().addBusyState({ description: 'fetching data' });
    try {
      if (text && !this.source.isImmediate) await new Promise((resolve) => setTimeout(resolve, DEFAULT_QUERY_DELAY));
      if (!isLatest()) return;
      // While the shown options are renewed, they must not move or disappear: the user may be about to press one.
      const isRenewal = this.isDropdownOpen && text === dropdown.results.text;
      if (!isRenewal) dropdown.showLoading();
      const shown = isRenewal ? dropdown.results.items : [];
      const found = await this._FindOptions(text, shown).catch((reason): FoundOptions | undefined => {
        Logger.warn('Select: Failed to fetch the options: %o', reason);
        return isRenewal ? undefined : findMatches(dropdown.results.items, text);
      });
      await whenNotPressed(dropdown.element);
      if (!isLatest()) return;
      const [isOutdated, steps] = [this.#isOutdated, this.#pendingSteps];
      this.#endSearch();
      this.#foundText = text;
      if (found) this._ShowResults(dropdown, found, text);
      if (this.isDropdownOpen && !dropdown.results.hasCurrent) {
        for (let step = 0; step < Math.abs(steps); step++) dropdown.move(steps > 0 ? 1 : -1);
      }
      if (isOutdated) this.#refreshResults();
    } finally {
      release();
    }
  }

  protected async _FindOptions(text: string, shown?: readonly OptionItem[]): Promise<FoundOptions> {
    return this.source.find(text, this.option('maximumResultCount') ?? 0, shown);
  }

  protected _ShowResults(dropdown: ChoiceDropdown, found: FoundOptions, text: string): void {
    const { items } = found;
    this.#foundOptions = items;
    const isChosen = ({ value }: OptionItem) => findOption(this.items, value) !== undefined;
    dropdown.show({ ...found, items: this._SelectVisible(items, text) }, { text, isChosen });
  }

  /** Finds an option by its label, ignoring case. */
  protected _FindByText(text: string): OptionItem | undefined {
    const wanted = text.toLocaleLowerCase();
    return [...this.items, ...leavesOf(this.#foundOptions)].find(({ label }) => label.toLocaleLowerCase() === wanted);
  }

  /**
   * Like `_FindByText`, but fetches the options for the text first. Returns undefined if they have already arrived, or
   * need no request.
   */
  protected _FindComingByText(text: string): Promise<OptionItem | undefined> | undefined {
    if (!text || this.source.isImmediate || text === this.#foundText || this._FindByText(text)) return undefined;
    return this.#fetchByText(text);
  }

  async #fetchByText(text: string): Promise<OptionItem | undefined> {
    const { source } = this;
    const found = await this._FindOptions(text).catch((reason) => {
      Logger.warn('Select: Failed to fetch the options: %o', reason);
      return undefined;
    });
    // In the meantime, the application may have set other options.
    if (source !== this.source) return undefined;
    if (found) this.#foundOptions = found.items;
    this.#foundText = text;
    return this._FindByText(text);
  }

  protected _CloseDropdown(): void {
    this.#query.invalidate();
    this.#endSearch();
    const dropdown = this.#dropdown;
    if (!dropdown) return;
    if (dropdown.element.contains(document.activeElement)) this.GetFocusElement().focus({ preventScroll: true });
    dropdown.close();
  }

  /** Text of the search in progress, if the list doesn't show its options yet. */
  protected get _searchedText(): string | undefined {
    const text = this.#search?.text;
    return text === this.#dropdown?.results.text ? undefined : text;
  }

  /**
   * If the user has pressed arrow keys while the search is running, returns the option to which they lead. Undefined if
   * they haven't.
   */
  protected _findComingOption(): Promise<OptionItem | undefined> | undefined {
    const [text, steps] = [this._searchedText, this.#pendingSteps];
    if (text === undefined || steps === 0) return undefined;
    return this._FindOptions(text).then(({ items }) => {
      const options = [...leavesOf(this._SelectVisible(items, text))].filter(({ disabled }) => !disabled);
      return steps > 0 ? (options[steps - 1] ?? options.at(-1)) : (options.at(steps) ?? options[0]);
    });
  }

  #endSearch(): void {
    this.#search = undefined;
    this.#isOutdated = false;
    this.#pendingSteps = 0;
  }

  /** Moves to the next or previous option, as soon as the list shows the options for the current text. */
  #move(dropdown: ChoiceDropdown | undefined, step: 1 | -1): void {
    if (this._searchedText !== undefined) this.#pendingSteps += step;
    else if (dropdown) dropdown.move(step);
    else void this._UpdateResults(this._GetSearchText());
  }

  /** Whether the field has an arrow that opens the list. */
  protected _HasArrow(): boolean {
    return true;
  }

  /** Creates the search field of the list. Undefined if users search in the field itself. */
  protected _MakeFilter(): FilterField | undefined {
    return undefined;
  }

  protected _HandleKey(event: KeyboardEvent): void {
    const dropdown = this.isDropdownOpen ? this.#dropdown : undefined;
    switch (event.key) {
      case 'ArrowDown':
      case 'ArrowUp':
        this.#move(dropdown, event.key === 'ArrowDown' ? 1 : -1);
        break;
      case 'Enter':
        if (dropdown) event.stopPropagation();
        if (!dropdown?.results.chooseCurrent(event) && !dropdown?.pressAction() && !this._HandleEnter(event)) return;
        break;
      case 'Escape':
        if (!dropdown) return;
        event.stopPropagation();
        this._CloseDropdown();
        break;
      case 'PageUp':
      case 'PageDown':
        break;
      case 'Tab':
        this._CloseDropdown();
        return;
      default:
        return;
    }
    event.preventDefault();
  }

  #getDropdown(): ChoiceDropdown {
    if (this.#dropdown) return this.#dropdown;
    this.#filter = this._MakeFilter();
    this.#dropdown = new ChoiceDropdown({
      component: this.widget(),
      field: this.container,
      idSuffix: this.uuid,
      isFullScreen: this.isFullScreen,
      isMultiple: this.isMultiple,
      input: this.input,
      filter: this.#filter,
      getLabel: () => this.input.getAttribute('aria-label') ?? this._GetLabelText(),
      translate: (key) => this.getTranslatedString(key),
      choose: (item, event) => void this._OnSelect(item, event),
      dismiss: () => this._CloseDropdown(),
    });
    this.#dropdown.element.addEventListener('keydown', (event) => {
      if (isForInputMethod(event)) return;
      this._HandleKey(event);
      if (event.key === 'Tab') forwardTab(event, this.GetFocusElement());
    });
    return this.#dropdown;
  }

  #makeEntries(styleClass: string): ChosenEntries {
    const { input } = this;
    const line = document.createElement('div');
    const description = document.createElement('div');
    const entries = new ChosenEntries({
      styleClass,
      getRemoveLabel: (label) => this.getTranslatedString('removeEntry', { label }),
      remove: (item, event) => void this._Unselect(item, event),
      isRtl: () => this._GetReadingDirection() === 'rtl',
      onFocusChange: (item, entry) => {
        if (item) this._CloseDropdown();
        this.element.dispatchEvent(new CustomEvent(item ? 'choice-selected' : 'choice-deselected', { detail: entry }));
        description.textContent = item ? this.getTranslatedString('removeByKey', { label: item.label }) : '';
      },
    });
    line.className = 'kx-choice-line';
    description.className = `${styleClass}-description kx-helper-hidden-accessible`;
    description.ariaLive = 'assertive';
    input.before(line);
    line.append(entries.element, input);
    entries.followPresses(line, this.ended);
    // Screen readers only announce text in an element that already exists. The element is added on focus, because forms
    // can have dozens of these fields.
    this._Listen('focus', () => {
      if (!description.parentElement) line.append(description);
    });
    return entries;
  }

  /** Shows the chosen values as entries. A read-only field shows them as one text instead. */
  protected _ShowEntries(): void {
    this.#entries?.show(this.readOption('readOnly') === true ? [] : this._shownItems, this._IsEditable());
  }

  /** Sets `inputMode` instead of `type`, because browsers change the text in inputs for email addresses. */
  #updateInputMode(): void {
    const keyboard = this.option('virtualKeyboard') ?? 'auto';
    this.input.inputMode = keyboard === 'auto' ? '' : keyboard === 'number' ? 'decimal' : keyboard;
  }

  #handleClick({ target }: MouseEvent): void {
    // After a click on its label, the browser also clicks the field.
    const isOnLabel = target instanceof Element && target.closest('label')?.control === this.input;
    if (isOnLabel || !this._IsEditable()) return;
    this.#entries?.clearFocus();
    this.GetFocusElement().focus({ preventScroll: true });
    const isInText = target === this.input && !this.input.readOnly;
    if (!this.isDropdownOpen) void this._UpdateResults(this._GetSearchText());
    else if (!isInText) this._CloseDropdown();
  }

  #handleBlur(event: FocusEvent): void {
    const { relatedTarget } = event;
    if (this._IsInOtherWindow(event)) return;
    if (relatedTarget instanceof Node && this.#dropdown?.element.contains(relatedTarget)) return;
    this.#entries?.clearFocus();
    this._HandleLeaving(event);
    this._CloseDropdown();
  }

  #handleFieldKey(event: KeyboardEvent): void {
    const { input } = this;
    if (!this._IsEditable() || event.ctrlKey || event.metaKey || event.altKey || isForInputMethod(event)) return;
    const isAtStart = input.value === '' || (input.selectionStart === 0 && input.selectionEnd === 0);
    if (this.#entries?.handleKey(event, isAtStart)) {
      event.preventDefault();
      if (!this.#entries.hasFocus) void this._UpdateResults(this._GetSearchText());
      return;
    }
    this._HandleKey(event);
  }
}

function makeArrow(styleClass: string): HTMLElement {
  const arrow = document.createElement('span');
  arrow.className = `vkm-icon kx-choice-arrow ${styleClass}-arrow`;
  arrow.ariaHidden = 'true';
  arrow.textContent = 'caret_down';
  // If the field lost the focus, the list would close, and the click would open it again.
  arrow.addEventListener('mousedown', (event) => event.preventDefault());
  return arrow;
}
