/*
 * Lets users pick a value from given options, either in a dropdown with an optional search field
 * or in a native list. The input itself is read-only, so letters typed or pasted into it are
 * collected as a search text, which drives the lookup and then moves to the search field of the
 * dropdown. `_ComponentCreate` decides between the two kinds of list, and later steps tell them
 * apart by whether a native list exists. Closing the dropdown resets the search text.
 */
import { Context } from '../../kernel/busy/context.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { FilterField } from '../kxselectbase/filterField.ts';
import { LaterChoice } from '../listbox/laterChoice.ts';
import { ChoiceBase } from './choiceBase.ts';
import type { ChoiceDropdown } from './choiceDropdown.ts';
import type { ChosenItem } from './chosenValue.ts';
import type { SelectOptions } from './comboboxOptions.ts';
import { NativeList } from './nativeList.ts';
import { leavesOf, type OptionItem } from './optionItem.ts';
import type { FoundOptions } from './optionSource.ts';

/** Whether the key types a character other than a space. */
const isLetter = ({ key }: KeyboardEvent) => key.length === 1 && key !== ' ';

/** Base class of fields for choosing from given options. Long lists have a search field. */
export abstract class Select<Options extends SelectOptions = SelectOptions> extends ChoiceBase<Options> {
  static override readonly widgetName: string = 'kxSelect';
  static override readonly defaults: object = {};

  protected override readonly isFullScreen = Config.getDeviceRenderMode() === 'phone';
  #nativeList: NativeList | undefined;
  readonly #nativeListRequest = new LatestRequest();
  #searchText = '';
  /**
   * Holds a choice made with Enter while the options for the typed text are still being looked up.
   * A new search, Escape or a choice from the list cancels it, so an outdated match can't replace
   * what the user did afterwards.
   */
  readonly #laterChoice = new LaterChoice({
    addBusyState: (description) => this._AddBusyState(description),
    isEditable: () => this._IsEditable(),
  });

  override _GetDefaultStyleClass(): string {
    return 'kx-select';
  }

  /**
   * The native list takes the focus in place of the input, except when the field is read-only.
   */
  override GetFocusElement(): HTMLElement {
    return this.readOption('readOnly') === true || !this.#nativeList
      ? super.GetFocusElement()
      : this.#nativeList.element;
  }

  /** The ids of the "input" refer to the search field, because users can't type into the select itself. */
  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    const search = this.filter?.element;
    switch (locator?.subId) {
      case 'kx-select-search':
        return search ?? null;
      case 'kx-select-input':
      case 'kx-listbox-input':
        return search?.querySelector('input') ?? null;
      case 'kx-select-chosen':
        return this.input;
      default:
        return super.getNodeBySubId(locator);
    }
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // Any node within the search field gives the same id, so a node found as `kx-select-search` is
    // reported as `kx-select-input`.
    if (this.filter?.element.contains(node)) return { subId: 'kx-select-input' };
    return node === this.input ? { subId: 'kx-select-chosen' } : super.getSubIdByNode(node);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { input } = this;
    input.classList.add('kx-select-chosen');
    this._Listen('paste', (event) => this.#handlePaste(event));
    // Only phones open a native list for several values as a popup. Other browsers render it inside the page.
    const isNative = this.option('renderMode') === 'native' && (!this.isMultiple || this.isFullScreen);
    this.widget().classList.add(isNative ? 'kx-select-native' : 'kx-select-kestrix');
    if (!isNative) return;
    this.#nativeList = new NativeList({
      isMultiple: this.isMultiple,
      choose: (items, event) => void this._Choose(items, event, 'option_selected'),
    });
    // The native list stands in for the input, which therefore leaves the tab order and is hidden
    // from screen readers. Otherwise users would meet two controls for one value.
    input.tabIndex = -1;
    input.ariaHidden = 'true';
    this._AppendToField(this.#nativeList.element);
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    void this.#fillNativeList();
  }

  protected override _attachDetachEventHandlers(): void {
    super._attachDetachEventHandlers();
    // Set after the super call so that it holds even for an editable field. Characters then reach
    // the field only through `_HandleKey` and `#handlePaste`.
    this.input.readOnly = true;
    if (this.#nativeList) this.#nativeList.element.disabled = !this._IsEditable();
  }

  /** The browser opens the native list. */
  protected override async _UpdateResults(text: string): Promise<void> {
    if (!this.#nativeList) await super._UpdateResults(text);
  }

  protected override _HandleOptionsChange(): void {
    super._HandleOptionsChange();
    void this.#fillNativeList();
  }

  /** Adds the placeholder as an option that clears the value, unless a value is required. */
  protected override _SelectVisible(items: readonly OptionItem[], text: string): readonly OptionItem[] {
    // The null value of the added option is what `_OnSelect` recognizes as clearing. While a text
    // is searched, the placeholder is left out, since it isn't a match.
    const placeholder = this.readText('placeholder');
    if (this.isMultiple || text || !placeholder || this._IsRequired()) return items;
    return [{ value: null, label: placeholder }, ...items];
  }

  protected override _GetItemForCustomInput(): undefined {
    return undefined;
  }

  /**
   * The input shows the chosen label, so the search text has to be kept separately.
   */
  protected override _GetSearchText(): string {
    return this.#searchText;
  }

  protected override _ShowItems(items: readonly ChosenItem[], isByUser: boolean): void {
    if (!this.isMultiple) this.input.value = items[0]?.label ?? '';
    super._ShowItems(items, isByUser);
    this.dropdown?.results.updateChosen();
    this.#nativeList?.select(items);
  }

  protected override _MakeFilter(): FilterField {
    const back = { label: this.getTranslatedString('cancel'), press: () => this._CloseDropdown() };
    const filter = new FilterField({
      idSuffix: this.uuid,
      back: this.isFullScreen ? back : undefined,
      textChanged: (text) => this.#search(text),
    });
    const labelHint = this.isFullScreen ? this._GetLabelText() : this.getTranslatedString('searchField');
    filter.element.setProperties({ labelHint, virtualKeyboard: this.option('virtualKeyboard') });
    return filter;
  }

  protected override _ShowResults(dropdown: ChoiceDropdown, found: FoundOptions, text: string): void {
    // Counts options without their groups. With a limit of 10, ten options aren't long but eleven
    // are. Without a limit, a single option is enough.
    const isLong = [...leavesOf(found.items)].length > (this.option('minimumResultsForSearch') ?? 0);
    const { filter } = this;
    if (filter) {
      // A user who has just deleted the search text may want to type another one.
      const isInUse = text !== '' || filter.element.contains(document.activeElement);
      // While options are visible, the field stays as it is. Otherwise they would move under the user's pointer.
      const areOptionsVisible = dropdown.results.text !== undefined;
      const isNeeded = areOptionsVisible ? !filter.element.hidden : this.isFullScreen || found.hasMore || isLong;
      filter.element.hidden = !(isInUse || isNeeded);
    }
    // Read before the super call, which shows the new results. If the same search is shown again,
    // the current row stays where the user has moved it.
    const isSameSearch = dropdown.results.text === text;
    super._ShowResults(dropdown, found, text);
    if (isSameSearch) return;
    const chosen = this.items[0];
    // A search starts at its first enabled match, and the full list at the chosen option.
    if (text) dropdown.results.moveTo(({ disabled }) => !disabled);
    else if (chosen && !this.isMultiple) dropdown.results.moveTo(({ value }) => compareValues(value, chosen.value));
  }

  protected override async _OnSelect(item: OptionItem, event: Event): Promise<boolean> {
    this.#laterChoice.cancel();
    const isDone = await (item.value === null
      ? this._Choose([], event, 'option_selected')
      : super._OnSelect(item, event));
    // A single choice closes the dropdown whatever `isDone` says, while a list for several values
    // stays open for the next one.
    if (!this.isMultiple) this._CloseDropdown();
    return isDone;
  }

  protected override _CloseDropdown(): void {
    super._CloseDropdown();
    this.#searchText = '';
    if (this.filter) this.filter.text = '';
  }

  /**
   * With a search text, Enter chooses the first enabled match from a lookup of its own, so it
   * needn't wait for the rows to be visible. Without one, it toggles the dropdown.
   */
  protected override _HandleEnter(event: KeyboardEvent): boolean {
    const text = this._searchedText;
    if (text) void this.#laterChoice.make(this.#findMatch(text), (match) => this._OnSelect(match, event));
    else if (this.isDropdownOpen) this._CloseDropdown();
    else void this._UpdateResults('');
    return true;
  }

  async #findMatch(text: string): Promise<OptionItem | undefined> {
    const { items } = await this._FindOptions(text);
    return [...leavesOf(items)].find(({ disabled }) => !disabled);
  }

  protected override _HandleLeaving(): void {}

  protected override _HandleKey(event: KeyboardEvent): void {
    // On phones, the open list has the focus, until the user moves on to its search field.
    const isInField = event.target === this.input || event.target === this.dropdown?.element;
    if (event.key === 'Escape') this.#laterChoice.cancel();
    // After the first letters, a space belongs to the search text.
    if (isInField && (isLetter(event) || (event.key === ' ' && this.#searchText))) {
      event.preventDefault();
      this.#search(this.#searchText + event.key);
    } else if (isInField && event.key === 'Backspace' && this.#searchText) {
      event.preventDefault();
      this.#search(this.#searchText.slice(0, -1));
    } else if (event.key === ' ' && isInField) {
      event.preventDefault();
      if (!this.dropdown?.results.chooseCurrent(event)) this._HandleEnter(event);
    } else {
      super._HandleKey(event);
    }
  }

  #handlePaste(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text/plain').trim();
    if (text && this._IsEditable()) this.#search(text);
  }

  #search(text: string): void {
    // A choice still waiting for the previous text must not be made once the text has changed. The
    // new text is stored before the update because `_GetSearchText` reads it.
    this.#laterChoice.cancel();
    this.#searchText = text;
    void this._UpdateResults(text);
    void this.#moveToSearchField();
  }

  /** Shows the text that was typed into the field in the search field of the list, where the user continues. */
  async #moveToSearchField(): Promise<void> {
    const { filter, dropdown } = this;
    if (!filter || !dropdown || filter.element.contains(document.activeElement)) return;
    filter.element.hidden = false;
    dropdown.open();
    await Context.getContext(filter.element).getBusyContext().whenReady();
    // During the wait, the dropdown may have closed, which empties the text, or the user may have
    // entered the search field. Reading the text only now also includes letters typed meanwhile.
    if (!this.#searchText || filter.element.contains(document.activeElement)) return;
    filter.text = this.#searchText;
    filter.element.focus();
  }

  async #fillNativeList(): Promise<void> {
    const nativeList = this.#nativeList;
    if (!nativeList) return;
    nativeList.element.ariaLabel = this._GetLabelText();
    const isLatest = this.#nativeListRequest.start();
    const release = this._AddBusyState('the options');
    try {
      const { items } = await this._FindOptions('');
      // Options may change while a lookup is running. Only the latest call fills the list, but
      // each one releases its busy state in `finally`, even if it is outdated or has failed.
      if (!isLatest()) return;
      nativeList.show(this._SelectVisible(items, ''));
      // The chosen items are marked again, because `_ShowItems` may have run before these options
      // were in the list.
      nativeList.select(this.items);
    } catch (reason) {
      Logger.warn('Select: Failed to fetch the options: %o', reason);
    } finally {
      release();
    }
  }
}
