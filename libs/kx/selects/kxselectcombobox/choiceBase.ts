import { VALIDATION_MODE, type ValidationRequest } from '../../inputs/editableValue/validationRequest.ts';
import { InputBase } from '../../inputs/text/inputBase.ts';
import { keyboards, setKeyboard } from '../../inputs/text/inputType.ts';
import { isPromise } from '../../inputs/value/isPromise.ts';
import { Context } from '../../kernel/busy/context.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { FilterField } from '../kxselectbase/filterField.ts';
import { LatestAnswer } from '../listbox/latestAnswer.ts';
import { ChoiceDropdown } from './choiceDropdown.ts';
import { ChosenEntries } from './chosenEntries.ts';
import { readDomOptions } from './domOptions.ts';
import { findOption, type OptionItem, toOptionItem } from './optionItem.ts';
import { type Found, LocalOptions, type OptionSource } from './optionSource.ts';
import type { ChoiceOptions } from './options.ts';
import { ProvidedOptions } from './providedOptions.ts';

/** What led to a new value. */
export type ValueChangeTrigger = 'option_selected' | 'enter_pressed' | 'blur' | 'search_icon_clicked';

/** Users who type fast ask a server once, in milliseconds. */
const DEFAULT_QUERY_DELAY = 250;

const optionTags = 'kx-option, kx-optgroup';
const byItself = { _context: { internalSet: true, writeback: true } };
const isMissing = (value: unknown) => value === null || value === undefined;

interface ShownItem extends OptionItem {
  /** No option has the value, at least so far. */
  readonly isUnknown?: true;
}

/**
 * A field in which the user chooses one value or several from a list. It keeps the texts of the values beside them, in
 * `valueOption` or `valueOptions`, so that it can show them before there are any options.
 */
export abstract class ChoiceBase<Options extends ChoiceOptions = ChoiceOptions> extends InputBase<Options> {
  static override readonly widgetName: string = 'kxChoiceBase';
  static override readonly defaults: object = {};

  protected abstract readonly isMultiple: boolean;
  #items: readonly ShownItem[] = [];
  /** What the user chose last, until it is the value. One that was refused stays here, to be checked once more. */
  #candidate: { readonly value: unknown; readonly items: readonly OptionItem[] } | undefined;
  #source: OptionSource = new LocalOptions(() => []);
  #found: readonly OptionItem[] = [];
  #entries: ChosenEntries | undefined;
  #dropdown: ChoiceDropdown | undefined;
  #filter: FilterField | undefined;
  readonly #lookup = new LatestAnswer();
  readonly #query = new LatestAnswer();
  #endFollowing: (() => void) | undefined;

  /** Which of the options that were found the user can choose. */
  protected abstract _Offer(items: readonly OptionItem[], text: string): readonly OptionItem[];

  /** What stands for a value that no option has; undefined where each value has to have one. */
  protected abstract _GetItemForCustomInput(value: unknown): OptionItem | undefined;

  /** What the user looks for at the moment. */
  protected abstract _GetSearchText(): string;

  /** The user pressed the Enter key while no option was the current one. */
  protected abstract _HandleEnter(event: KeyboardEvent): void;

  /** The user turned to something else in the page. */
  protected abstract _HandleLeaving(event: FocusEvent): void;

  /** Whether the list fills the screen, with a field of its own. */
  protected readonly isFullScreen: boolean = false;

  /** The chosen options, in order. */
  protected get items(): readonly OptionItem[] {
    return this.#items;
  }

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
    const root = this._getRootElement();
    const dropdown = this.#dropdown?.element;
    switch (locator?.subId) {
      case `${styleClass}-drop`:
      case 'kx-listbox-drop':
        return dropdown ?? null;
      case `${styleClass}-results`:
      case 'kx-listbox-results':
        return this.#dropdown?.results.element ?? null;
      case 'kx-listitem':
        return this.#dropdown?.results.findElement(locator.value) ?? null;
      case `${styleClass}-remove`:
        return this.#entries?.findRemoval(locator.value) ?? null;
      case `${styleClass}-input`:
      case `${styleClass}-arrow`:
        return root.querySelector(`.${locator.subId}`);
      default:
        return super.getNodeBySubId(locator);
    }
  }

  protected override _InitOptions(given: Partial<Options>): void {
    super._InitOptions(given);
    this.store.write('value', this.#normalise(this.readOption('value')));
  }

  protected override _ComponentCreate(): void {
    this.#followSource();
    const given = this.#givenItems;
    if (given.length > 0 && this.#toValues(this.readOption('value')).length === 0) {
      this.store.write('value', this.#toValue(given));
    }
    this.#items = given;
    super._ComponentCreate();
    const { element, input, ended: signal } = this;
    const styleClass = this._GetDefaultStyleClass();
    for (const name of ['autocomplete', 'autocorrect', 'autocapitalize']) input.setAttribute(name, 'off');
    input.spellcheck = false;
    input.ariaAutoComplete = 'list';
    input.ariaExpanded = 'false';
    if (input instanceof HTMLInputElement) setKeyboard(input, keyboards, [this.option('virtualKeyboard')]);
    if (this.isMultiple) this.#entries = this.#makeEntries(styleClass);
    if (this._HasArrow()) this._AppendToField(makeArrow(styleClass));
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    element.addEventListener('blur', (event) => this.#handleBlur(event), { signal });
    this._GetFormControlContainer()?.addEventListener('click', (event) => this.#handleClick(event), { signal });
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#followProvider();
    const observer = new MutationObserver((records) => {
      const nodes = records.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
      if (nodes.some((node) => node instanceof Element && node.matches(optionTags))) this._FollowOptions();
    });
    observer.observe(this._getRootElement(), { childList: true, subtree: true });
    this.resources.addEventListener('abort', () => observer.disconnect());
  }

  protected override _ReleaseResources(): void {
    this.#endFollowing?.();
    this._CloseDropdown();
    super._ReleaseResources();
  }

  /** What is typed here is no value yet, so the text field's own handlers stay away. */
  protected override _attachDetachEventHandlers(): void {
    const isReadOnly = this.readOption('readOnly') === true;
    this.input.readOnly = isReadOnly;
    this.input.role = isReadOnly ? null : 'combobox';
    this.widget().classList.toggle('kx-read-only', isReadOnly);
    this.widget().classList.toggle('kx-enabled', this._IsEditable());
    if (!this._IsEditable()) this._CloseDropdown();
    this.#showEntries();
  }

  /** What is checked is the value; the texts only stand for it. */
  protected override _GetDisplayValue(): unknown {
    return this.#candidate ? this.#candidate.value : this.readOption('value');
  }

  protected override _SetDisplayValue(value: unknown): void {
    const candidate = this.#candidate;
    this.#candidate = undefined;
    this.#lookup.forget();
    const known = [...(candidate?.items ?? []), ...this.#items];
    const values = this.#toValues(value);
    const items = this.#toItems(values, known);
    this._ShowItems(items, candidate !== undefined);
    if (values.every((each) => findOption(known, each))) this.#writeValueOptions(items);
    else void this.#lookUp(values);
  }

  protected override _SetRawValue(): void {}

  /** The user's text, which is no value yet. */
  protected _TellText(text: string, event: Event): void {
    super._SetRawValue(text, event);
  }

  protected override _FollowText(): void {
    const separator = Translations.getTranslatedString('kx-converter.plural-separator');
    super._FollowText(this.#items.map(({ label }) => label).join(separator));
  }

  protected _ShowItems(items: readonly ShownItem[], _isByUser: boolean): void {
    this.#items = items;
    this.#showEntries();
    this._FollowText();
    this._FollowEmptiness();
  }

  /** Lets the label stand in the field only while nothing else does. */
  protected _FollowEmptiness(): void {
    const isEmpty = this.#items.every(({ label }) => label === '') && this.input.value === '';
    this.widget().classList.toggle('kx-has-no-value', isEmpty);
  }

  /** Pages that hear of a new value find its texts beside it. */
  protected override _internalSetOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    const candidate = this.#candidate;
    if (candidate && values.some(([name]) => name === 'value')) this.#writeValueOptions(candidate.items, flags);
    super._internalSetOptions(values, flags);
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, name === 'value' ? this.#normalise(value) : value, flags);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'options' || name === 'optionsKeys' || name === 'list') {
      this.#followSource();
      this.#followProvider();
      this._FollowOptions();
    } else if (name === this.#optionsName) {
      this.#followValueOptions();
    }
  }

  /** Makes these options the value, unless something speaks against it. */
  protected async _Choose(
    items: readonly OptionItem[],
    event: Event | null,
    trigger: ValueChangeTrigger,
    request: ValidationRequest = {},
  ): Promise<boolean> {
    const value = this.#toValue(items);
    this.#candidate = { value, items };
    const done = this._SetValue(value, event, {
      validationMode: VALIDATION_MODE.VALIDATORS_ONLY,
      doValueChangeCheck: false,
      ...request,
      _context: { ...request._context, optionMetadata: { trigger } },
    });
    return isPromise(done) ? await done : done;
  }

  /** Takes an option from the list. */
  protected _OnSelect(item: OptionItem, event: Event): Promise<boolean> {
    const others = this.#items.filter(({ value }) => !compareValues(value, item.value));
    const isChosen = others.length < this.#items.length;
    const items = !this.isMultiple ? [item] : isChosen ? others : [...others, item];
    return this._Choose(items, event, 'option_selected');
  }

  /** Shows what matches. An empty text shows all options. */
  protected async _UpdateResults(text: string): Promise<void> {
    if (!this._IsEditable()) return;
    const isLatest = this.#query.ask();
    const source = this.#source;
    const root = this._getRootElement();
    const release = Context.getContext(root).getBusyContext().addBusyState({ description: 'fetching data' });
    const dropdown = this.#getDropdown();
    let endLoading = () => {};
    try {
      if (text && !source.isImmediate) await new Promise((resolve) => setTimeout(resolve, DEFAULT_QUERY_DELAY));
      if (!isLatest()) return;
      endLoading = dropdown.showLoading();
      const { items, hasMore } = await this._FindOptions(text);
      endLoading();
      if (!isLatest()) return;
      this.#found = items;
      this._ShowResults(dropdown, this._Offer(items, text), hasMore, text);
    } catch (reason) {
      Logger.warn('Select: the options could not be fetched: %o', reason);
      endLoading();
      if (isLatest()) this._ShowResults(dropdown, [], false, text);
    } finally {
      endLoading();
      release();
    }
  }

  protected async _FindOptions(text: string): Promise<Found> {
    return this.#source.find(text, this.option('maximumResultCount') ?? 0);
  }

  protected _ShowResults(dropdown: ChoiceDropdown, items: readonly OptionItem[], hasMore: boolean, text: string): void {
    const isChosen = ({ value }: OptionItem) => findOption(this.#items, value) !== undefined;
    dropdown.show({ items, hasMore }, { text, isChosen });
  }

  /** An option whose text the user wrote, in whatever letters. */
  protected _FindByText(text: string): OptionItem | undefined {
    const wanted = text.toLocaleLowerCase();
    const known = [...this.#items, ...this.#found];
    return known.find(({ label, children }) => !children && label.toLocaleLowerCase() === wanted);
  }

  protected _CloseDropdown(): void {
    this.#query.forget();
    const dropdown = this.#dropdown;
    if (!dropdown) return;
    const hadFocus = dropdown.element.contains(document.activeElement);
    dropdown.close();
    if (hadFocus) this.GetFocusElement().focus({ preventScroll: true });
  }

  /** Whether a press beside the text opens the list. */
  protected _HasArrow(): boolean {
    return true;
  }

  /** Made with the list, for choices that are searched in the list. */
  protected _MakeFilter(): FilterField | undefined {
    return undefined;
  }

  protected _HandleKey(event: KeyboardEvent): void {
    const dropdown = this.#dropdown;
    const isOpen = this.isDropdownOpen;
    switch (event.key) {
      case 'ArrowDown':
      case 'ArrowUp':
        if (isOpen) dropdown?.results.move(event.key === 'ArrowDown' ? 1 : -1);
        else void this._UpdateResults(this._GetSearchText());
        break;
      case 'Enter': {
        const item = isOpen ? dropdown?.results.current : undefined;
        if (isOpen) event.stopPropagation();
        if (item) void this._OnSelect(item, event);
        else this._HandleEnter(event);
        break;
      }
      case 'Escape':
        if (!isOpen) return;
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

  get #optionsName(): 'valueOption' | 'valueOptions' {
    return this.isMultiple ? 'valueOptions' : 'valueOption';
  }

  /** The texts that the page has at hand. */
  get #givenItems(): readonly OptionItem[] {
    const given = this.readOption(this.#optionsName);
    const options: readonly unknown[] = Array.isArray(given) ? given : [given];
    return options.map((option) => toOptionItem(option)).filter(({ value }) => !isMissing(value));
  }

  #getDropdown(): ChoiceDropdown {
    if (this.#dropdown) return this.#dropdown;
    this.#filter = this._MakeFilter();
    this.#dropdown = new ChoiceDropdown({
      component: this._getRootElement(),
      field: this._GetMessagingPositionElement(),
      idSuffix: this.uuid,
      isFullScreen: this.isFullScreen,
      isMultiple: this.isMultiple,
      input: this.input,
      filter: this.#filter,
      getLabel: () => this.input.getAttribute('aria-label') ?? this._GetLabelText(),
      translate: (key, parameters) => this.getTranslatedString(key, parameters),
      choose: (item, event) => void this._OnSelect(item, event),
      leave: () => this._CloseDropdown(),
    });
    this.#dropdown.element.addEventListener('keydown', (event) => this._HandleKey(event));
    return this.#dropdown;
  }

  #makeEntries(styleClass: string): ChosenEntries {
    const { input } = this;
    const line = document.createElement('div');
    const description = document.createElement('div');
    const entries = new ChosenEntries({
      styleClass,
      nameRemoval: (label) => this.getTranslatedString('removeEntry', { label }),
      remove: (item, event) => {
        const others = this.#items.filter(({ value }) => !compareValues(value, item.value));
        void this._Choose(others, event, 'option_selected');
      },
      followFocus: (item) => {
        if (item) this._CloseDropdown();
        description.textContent = item ? this.getTranslatedString('removeByKey', { label: item.label }) : '';
      },
    });
    line.className = 'kx-choice-line';
    description.className = `${styleClass}-description kx-helper-hidden-accessible`;
    description.ariaLive = 'assertive';
    input.before(line);
    line.append(entries.element, input, description);
    return entries;
  }

  /** A read-only field shows its texts as one. */
  #showEntries(): void {
    this.#entries?.show(this.readOption('readOnly') === true ? [] : this.#items, this._IsEditable());
  }

  #handleClick(event: MouseEvent): void {
    const { target } = event;
    if (!this._IsEditable()) return;
    this.#entries?.leave();
    this.GetFocusElement().focus({ preventScroll: true });
    const isInText = target === this.input && !this.input.readOnly;
    if (!this.isDropdownOpen) void this._UpdateResults(this._GetSearchText());
    else if (!isInText) this._CloseDropdown();
  }

  #handleBlur(event: FocusEvent): void {
    const { relatedTarget } = event;
    if (relatedTarget instanceof Node && this.#dropdown?.element.contains(relatedTarget)) return;
    this.#entries?.leave();
    this._HandleLeaving(event);
    this._CloseDropdown();
  }

  #handleKey(event: KeyboardEvent): void {
    const { input } = this;
    if (!this._IsEditable() || event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
    const isAtStart = input.selectionStart === 0 && input.selectionEnd === 0;
    if (this.#entries?.handleKey(event, isAtStart)) {
      event.preventDefault();
      if (!this.#entries.hasFocus) void this._UpdateResults(this._GetSearchText());
      return;
    }
    this._HandleKey(event);
  }

  /** A text stands for several values that commas divide. */
  #normalise(value: unknown): unknown {
    return this.isMultiple && typeof value === 'string' ? value.split(',') : value;
  }

  #toValues(value: unknown): readonly unknown[] {
    if (this.isMultiple) return Array.isArray(value) ? value : [];
    return isMissing(value) || value === '' ? [] : [value];
  }

  #toItems(values: readonly unknown[], known: readonly OptionItem[]): readonly ShownItem[] {
    return values.map((value) => {
      const item = findOption(known, value) ?? this._GetItemForCustomInput(value);
      // A code means nothing to the user, but of several values each can be taken away only where it is seen.
      return item ?? { value, label: this.isMultiple ? String(value) : '', isUnknown: true };
    });
  }

  #toValue(items: readonly OptionItem[]): unknown {
    return this.isMultiple ? items.map(({ value }) => value) : (items[0]?.value ?? null);
  }

  #writeValueOptions(items: readonly OptionItem[], flags: OptionFlags = byItself): void {
    const options = items.map(({ value, label }) => ({ value, label }));
    const { _context } = flags;
    this.writeOption(this.#optionsName, this.isMultiple ? options : (options[0] ?? null), {
      _context: { ..._context, internalSet: true, writeback: true },
    });
  }

  #followValueOptions(): void {
    const items = this.#givenItems;
    const value = this.#toValue(items);
    if (compareValues(value, this.readOption('value'))) {
      this.#lookup.forget();
      this._ShowItems(items, false);
      return;
    }
    this.#items = items;
    this.writeOption('value', value, byItself);
    this._AfterSetOptionValue('value', byItself);
  }

  #followSource(): void {
    const options = this.readOption('options');
    const keys = this.option('optionsKeys');
    this.#found = [];
    if (DataProviderFeatureChecker.isDataProvider(options)) this.#source = new ProvidedOptions(options, keys);
    else if (Array.isArray(options)) {
      const items = options.map((option: unknown) => toOptionItem(option, keys));
      this.#source = new LocalOptions(() => items);
    } else {
      this.#source = new LocalOptions(() => {
        const list = this.readText('list');
        return readDomOptions((list && document.getElementById(list)) || this._getRootElement());
      });
    }
  }

  #followProvider(): void {
    this.#endFollowing?.();
    const provider = this.readOption('options');
    if (!DataProviderFeatureChecker.isDataProvider(provider)) return;
    const follow = () => this._FollowOptions();
    provider.addEventListener('mutate', follow);
    provider.addEventListener('refresh', follow);
    this.#endFollowing = () => {
      this.#endFollowing = undefined;
      provider.removeEventListener('mutate', follow);
      provider.removeEventListener('refresh', follow);
    };
  }

  /** The options are other ones, and so may be the texts of the values. */
  protected _FollowOptions(): void {
    const values = this.#toValues(this.readOption('value'));
    if (values.length > 0) void this.#lookUp(values);
    if (this.isDropdownOpen) void this._UpdateResults(this._GetSearchText());
  }

  /** Finds the texts of the values. Those that no option has stay: they may have come before their options. */
  async #lookUp(values: readonly unknown[]): Promise<void> {
    const isLatest = this.#lookup.ask();
    const answer = this.#source.findByValues(values);
    const release = this._AddBusyState('the texts of the value');
    try {
      const found = isPromise(answer) ? await answer : answer;
      if (!isLatest()) return;
      const items = this.#toItems(values, [...found, ...this.#items]);
      this._ShowItems(items, false);
      if (items.every(({ isUnknown }) => !isUnknown)) this.#writeValueOptions(items);
    } catch (reason) {
      Logger.warn('Select: the texts of the value could not be fetched: %o', reason);
    } finally {
      release();
    }
  }
}

function makeArrow(styleClass: string): HTMLElement {
  const arrow = document.createElement('span');
  arrow.className = `vkm-icon kx-choice-arrow ${styleClass}-arrow`;
  arrow.ariaHidden = 'true';
  arrow.textContent = 'caret_down';
  // A field that lost the focus would close the list, and the click would open it again.
  arrow.addEventListener('mousedown', (event) => event.preventDefault());
  return arrow;
}
