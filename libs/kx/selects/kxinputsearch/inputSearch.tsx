/*
 * Lets the user type a search text, completes it from matching rows, and submits either the text
 * or a row. Typing changes the state; componentDidUpdate then notices an opened dropdown or a new
 * filter text and starts a fetch, whose rows are kept in #suggestions instead of the state. A
 * portal renders them into #dropdown, which a popup shows. While the dropdown is open, changes of
 * the provider's rows cause another fetch, put off until a running one ends. Choosing a row and
 * pressing Enter both end in #submit, which closes the dropdown before it reports the value.
 */
import { Component, createPortal, createRef } from 'preact';
import { isForInputMethod } from 'vdom-components/utils';
import type { ElementOf } from '../../elements/element.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import type { DataProvider, Item } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { getItemText } from '../listbox/itemText.ts';
import { ListboxPopup } from '../listbox/listboxPopup.ts';
import { FullScreenFilter } from './fullScreenFilter.tsx';
import { type InputSearchProps, kxInputSearch } from './searchOptions.ts';
import { closedState, getShownText, moveFocus, receiveSuggestions, type SearchState, typeText } from './searchState.ts';
import { InputSearchSuggestionList } from './suggestionList.tsx';
import { Suggestions } from './suggestions.ts';
import { type FieldDescription, InputSearchTextInput } from './textInput.tsx';
import 'vdom-components/fieldFrame';
import '../../controls/highlight/highlight.css';
import './inputSearch.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-search': ElementOf<typeof kxInputSearch, InputSearch>;
  }
}

interface State extends SearchState {
  /** The `value` that the state was last derived from. */
  readonly oldPropsValue: string;
  /** The value when the user began to type, if the application has set another one since. */
  readonly replacedValue?: string | undefined;
}

/** Typed text of fields that were removed from the page, with the value at that time. */
const removedTexts = new WeakMap<HTMLElement, { readonly text: string; readonly value: string }>();

const translate = (key: string) => Translations.getTranslatedString(`kx-kxInputSearch2.${key}`);

/** A search field that suggests matching rows. On phones, the suggestions fill the screen. */
export class InputSearch extends Component<InputSearchProps, State> {
  override state: State = { ...closedState(''), oldPropsValue: '' };
  /**
   * Part of the ids of the dropdown, the list and its labels, so that the ARIA references of two
   * fields on a page don't get mixed up.
   */
  readonly #id = getUniqueId();
  readonly #listId = `kx-inputsearch-results-${this.#id}`;
  readonly #root = createRef<HTMLElement>();
  readonly #field = createRef<HTMLDivElement>();
  readonly #input = createRef<HTMLInputElement>();
  readonly #filter = createRef<HTMLInputElement>();
  /** Contains the suggestions. It is moved to a popup layer while they are open. */
  readonly #dropdown = document.createElement('div');
  /**
   * The rows aren't part of the state, so an empty setState is what renders the field again when
   * they change.
   */
  readonly #suggestions = new Suggestions(this.#dropdown, () => this.setState({}));
  #popup: ListboxPopup | undefined;
  /** Provider whose changes the open suggestions follow. */
  #followedProvider: DataProvider | undefined;
  /** Whether the rows have changed since the fetch in progress began. */
  #areRowsOutdated = false;
  /** The last completion that was selected for the user to type over. */
  #selectedCompletion: string | undefined;

  /**
   * Takes over a new `value` of the application, but not into a running edit. If the value is "a",
   * the user types "ab" and the application sets "x", the text stays "ab", replacedValue becomes
   * "a" and oldPropsValue "x". A further value changes oldPropsValue alone, because replacedValue
   * is already set.
   */
  static override getDerivedStateFromProps(
    { value }: InputSearchProps,
    { oldPropsValue, isTyping, replacedValue = oldPropsValue }: State,
  ): Partial<State> | null {
    const text = value ?? '';
    // This also runs before renders that setState causes. Without the comparison, each keystroke
    // would be overwritten by the unchanged value.
    if (text === oldPropsValue) return null;
    // If the text changed while the user is typing, the next keys would be added to the new text.
    return { ...(isTyping ? { replacedValue } : closedState(text)), oldPropsValue: text };
  }

  /** A field that was removed and is added again has a new component. */
  override componentDidMount(): void {
    const removed = this.#root.current && removedTexts.get(this.#root.current);
    // The text is restored just if the value is still the one from the removal, so a value set in
    // the meantime isn't hidden by old text.
    if (removed?.value === this.state.oldPropsValue) this.setState(closedState(removed.text));
  }

  override componentDidUpdate({ suggestions }: InputSearchProps, { dropdownOpen, filterText }: State): void {
    // Comes before the fetch, so that changes of the rows during the fetch are noticed.
    this.#follow(this.state.dropdownOpen ? this.#provider : undefined);
    // Updates caused by a fetch arrive here too. The branches below therefore fetch only after a
    // change of the open state, the filter text or the provider; otherwise each answer would start
    // the next request.
    if (!this.state.dropdownOpen || !this.#provider) this.#close();
    else if (!dropdownOpen || filterText !== this.state.filterText) void this.#fetch(this.#provider);
    else if (suggestions !== this.props.suggestions) void this.#fetchAgain(this.#provider);
    // Has to wait until the input contains the completed text, because the selection refers to
    // positions in it.
    this.#markCompletion();
    // The rendered rows may have changed the size of the dropdown.
    if (this.#popup?.isOpen) this.#popup.updatePlace();
  }

  override componentWillUnmount(): void {
    const { filterText: text, oldPropsValue: value } = this.state;
    if (this.#root.current) removedTexts.set(this.#root.current, { text, value });
    // Otherwise the provider would keep calling a component that is gone, and keep it in memory.
    this.#follow(undefined);
    this.#close();
    this.#dropdown.remove();
    this.#popup = undefined;
  }

  focus(): void {
    this.#input.current?.focus();
  }

  blur(): void {
    this.#input.current?.blur();
  }

  /** For tests: does the same as choosing a suggestion. */
  async _testChangeValueByKey(key: unknown): Promise<void> {
    // A failed request counts as a missing row and ends in the error below.
    const found = await this.#provider?.fetchByKeys({ keys: setOfKeys([key]) }).catch(() => undefined);
    const item = found?.results.get(key);
    if (!item) throw new Error(`kx-input-search: No row found in DataProvider for key: ${key}`);
    this.#submit(this.#textOf(item), item);
  }

  override render() {
    const { id, suggestions } = this.props;
    // The state can be open without a provider, and then there is nothing to show.
    const isOpen = this.state.dropdownOpen && this.#provider !== undefined;
    const { isFetched, isFetching, items } = this.#suggestions;
    // Requires a finished fetch, so the message doesn't appear before the first answer.
    const hasNone = isFetched && !isFetching && items.length === 0;
    return (
      <Root
        ref={this.#root}
        id={id}
        class={`kx-inputsearch kx-form-control kx-text-field kx-component${isOpen ? ' kx-listbox-dropdown-open' : ''}`}
      >
        <div ref={this.#field} class="kx-text-field-container kx-text-field-has-start-slot">
          <span class="vkm-icon" aria-hidden="true">
            search
          </span>
          <div class="kx-text-field-middle">{this.#isFullScreen ? this.#renderOpener() : this.#renderInput()}</div>
        </div>
        {suggestions && (
          <div class="kx-helper-hidden-accessible kx-listbox-liveregion" aria-live="polite">
            {isOpen && hasNone ? translate('noSuggestionsFound') : '\u00a0'}
          </div>
        )}
        {suggestions && createPortal(this.#renderDropdown(hasNone), this.#dropdown)}
      </Root>
    );
  }

  get #provider(): DataProvider | undefined {
    const { suggestions } = this.props;
    return DataProviderFeatureChecker.isDataProvider(suggestions) ? suggestions : undefined;
  }

  get #isFullScreen(): boolean {
    return this.#provider !== undefined && Config.getDeviceRenderMode() === 'phone';
  }

  get #texts(): readonly string[] {
    return this.#suggestions.items.map((item) => this.#textOf(item));
  }

  readonly #getLabelId = (index: number): string => `kx-inputsearch-result-label-${this.#id}-${index}`;

  #textOf({ data, metadata }: Item): string {
    return getItemText({ key: metadata.key, data, metadata }, this.props.suggestionItemText ?? 'label');
  }

  /** Returns the ARIA attributes of the field. */
  #describe(): FieldDescription {
    const { focusedSuggestionIndex: index, dropdownOpen } = this.state;
    const name = { 'aria-label': this.props['aria-label'] };
    // Without a provider this is an ordinary text field, so it mustn't be announced as a combobox.
    if (!this.#provider) return name;
    const { items, isLoading } = this.#suggestions;
    // An index of -1 means that no row has the focus; it finds no item, just like an index past
    // the end.
    const hasRow = dropdownOpen && items[index] !== undefined;
    // The list isn't rendered while skeletons or the message are shown. The field then refers to
    // the dropdown, which exists in both cases.
    const isListMissing = dropdownOpen && (isLoading || items.length === 0);
    return {
      ...name,
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': dropdownOpen,
      'aria-controls': isListMissing ? this.#dropdown.id : this.#listId,
      'aria-activedescendant': hasRow ? this.#getLabelId(index) : undefined,
    };
  }

  #renderInput() {
    const { text, floating } = getShownText(this.state, this.#texts);
    return (
      <>
        <InputSearchTextInput
          description={this.#describe()}
          inputRef={this.#input}
          value={text}
          placeholder={this.props.placeholder ?? ''}
          onInputChanged={this.#handleInputChanged}
          onKeyDown={this.#handleKey}
          onBlur={() => this.#leave()}
        />
        {floating !== undefined && (
          <div class="kx-inputsearch-autocomplete-floating-container" aria-hidden="true">
            <span class="kx-inputsearch-autocomplete-written">{text}</span>
            <span class="kx-inputsearch-autocomplete-floating-text">{`\u00a0\u2014\u00a0${floating}`}</span>
          </div>
        )}
      </>
    );
  }

  /** On phones, the user types into another field above the suggestions. */
  #renderOpener() {
    // Shows the submitted `value`, not the text being typed, which appears in the other field.
    // Being read-only, this input can't be edited itself.
    return (
      <input
        {...this.#describe()}
        ref={this.#input}
        class="kx-inputsearch-input kx-text-field-input"
        readOnly
        value={this.props.value ?? ''}
        placeholder={this.props.placeholder ?? ''}
        onClick={this.#openFullScreen}
        onKeyDown={({ key }) => key === 'Enter' && this.#openFullScreen()}
      />
    );
  }

  #renderDropdown(hasNone: boolean) {
    const { filterText, focusedSuggestionIndex } = this.state;
    // While loading, the rows give way to skeletons: one for each item still held, and at least
    // one.
    const { items, isLoading } = this.#suggestions;
    return (
      <>
        {this.#isFullScreen && (
          <FullScreenFilter
            inputRef={this.#filter}
            value={filterText}
            placeholder={this.props.placeholder ?? ''}
            description={this.#describe()}
            cancelLabel={translate('cancel')}
            clearLabel={translate('clear')}
            onCancel={() => this.#cancel()}
            onInputChanged={this.#handleInputChanged}
            onKeyDown={this.#handleKey}
          />
        )}
        {isLoading &&
          Array.from({ length: items.length || 1 }, (_each, index) => (
            <div key={index} class="kx-inputsearch-skeleton" role="presentation" />
          ))}
        {!isLoading && items.length > 0 && (
          <InputSearchSuggestionList
            id={this.#listId}
            data={items}
            texts={this.#texts}
            focusIndex={focusedSuggestionIndex}
            searchText={filterText}
            getLabelId={this.#getLabelId}
            suggestionItemTemplate={this.props.suggestionItemTemplate}
            onKxSuggestionAction={this.#handleSuggestionAction}
          />
        )}
        {hasNone && <p class="kx-inputsearch-none">{translate('noSuggestionsFound')}</p>}
      </>
    );
  }

  /**
   * Within one edit replacedValue is kept, since it is the value from the beginning of the edit.
   * The first keystroke of a new edit discards what an earlier one left behind.
   */
  readonly #handleInputChanged = (text: string): void =>
    this.setState((state) => ({
      ...typeText(state, text),
      replacedValue: state.isTyping ? state.replacedValue : undefined,
    }));

  readonly #handleSuggestionAction = (index: number): void => {
    const item = this.#suggestions.items[index];
    if (item) this.#submit(this.#textOf(item), item);
  };

  readonly #handleKey = (event: KeyboardEvent): void => {
    const { dropdownOpen, focusedSuggestionIndex: index } = this.state;
    const { items, isFetching } = this.#suggestions;
    const { text, completedFrom } = getShownText(this.state, this.#texts);
    // Such keys belong to the composition of characters. An Enter that confirms one must not
    // submit the search.
    if (isForInputMethod(event)) return;
    switch (event.key) {
      case 'Enter':
        event.preventDefault();
        // During a fetch the rows may still belong to an earlier text, so Enter then submits what
        // the user has typed.
        if (dropdownOpen && !isFetching && items[index]) this.#handleSuggestionAction(index);
        else this.#submit(this.state.filterText, null);
        break;
      case 'ArrowDown':
      case 'ArrowUp':
        if (!this.#provider) break;
        // Otherwise the browser would also move the caret within the text.
        event.preventDefault();
        // With a closed dropdown there may be no rows yet, and the key is handled all the same. In
        // an open one, it has no effect until rows have arrived.
        if (!dropdownOpen || (!isFetching && items.length > 0)) {
          this.setState((state) => moveFocus(state, event.key === 'ArrowDown' ? 1 : -1, items.length));
        }
        break;
      case 'ArrowLeft':
      case 'ArrowRight':
        // Accepts the completion as typed text: "ma" shown as "mallow" becomes "mallow". The
        // default isn't prevented, so the caret moves as usual.
        if (completedFrom !== undefined) this.setState({ ...closedState(text), isTyping: true, dropdownOpen });
        break;
      case 'Escape':
        // With a closed dropdown, Escape is left to whatever surrounds the field, such as a
        // dialog.
        if (!dropdownOpen) break;
        event.preventDefault();
        if (this.#isFullScreen) this.#cancel();
        else this.#leave();
    }
  };

  readonly #openFullScreen = (): void => {
    if (this.state.dropdownOpen) return;
    this.setState({ ...closedState(this.props.value ?? ''), dropdownOpen: true });
    // Opens the popup here instead of waiting for componentDidUpdate, so that the focus can move
    // during the tap. The filter field already exists, as it is rendered into the dropdown even
    // while that is closed.
    this.#open();
    // Phones only open the keyboard while they are handling the tap.
    this.#filter.current?.focus();
  };

  #cancel(): void {
    // Unlike #leave, this gives up the typed text and goes back to the submitted value.
    this.setState(closedState(this.props.value ?? ''));
    this.#close();
    this.#input.current?.focus({ preventScroll: true });
  }

  /**
   * Closes the suggestions, and keeps the typed text. If the user has restored the text before the edit, a new value of
   * the application is shown when the focus leaves the field.
   */
  #leave(): void {
    const { dropdownOpen, isTyping, filterText, replacedValue, oldPropsValue } = this.state;
    // The field also loses the focus when nothing is open and nothing has been typed. There is
    // nothing to reset then.
    if (!dropdownOpen && !isTyping) return;
    const isFocused = document.activeElement === this.#input.current;
    // If the value was "a", the application has set "x" during the edit, and the user has returned
    // to "a", then "x" is shown once the focus is gone. Any other typed text is kept.
    const text = isTyping && !isFocused && filterText === replacedValue ? oldPropsValue : filterText;
    // After Escape the focus is still in the field and the edit goes on, so a new value of the
    // application still must not replace the text.
    this.setState({ ...closedState(text), isTyping: isTyping && isFocused });
  }

  #submit(value: string, itemContext: Item | null): void {
    // Read first, because the callbacks below may lead to a new `value`.
    const previousValue = this.props.value ?? '';
    const isFullScreen = this.#isFullScreen;
    this.setState(closedState(value));
    this.#close();
    // The filter field had the focus and disappears with the popup, so the focus returns to the
    // field in the page.
    if (isFullScreen) this.#input.current?.focus({ preventScroll: true });
    // Comes before the action is reported, so that its listeners can already find the new value.
    this.props.onValueChanged?.(value);
    // Reported even if the value hasn't changed, because the user may want to repeat a search.
    this.props.onKxValueAction?.({ value, itemContext, previousValue });
  }

  async #fetch(provider: DataProvider): Promise<void> {
    const root = this.#root.current;
    if (!root) return;
    // The popup opens before the rows arrive, so the user sees the skeletons in the meantime.
    this.#open();
    this.#areRowsOutdated = false;
    if (!(await this.#suggestions.fetch(root, provider, this.state.filterText))) return;
    // On phones no texts are passed, so there is nothing from which the typed text could be
    // completed.
    this.setState((state) => receiveSuggestions(state, this.#isFullScreen ? [] : this.#texts));
    // A change of the rows during the fetch was merely noted, and is dealt with now.
    if (this.#areRowsOutdated) this.#handleRowsChange();
  }

  #follow(provider: DataProvider | undefined): void {
    if (provider === this.#followedProvider) return;
    for (const type of ['mutate', 'refresh'] as const) {
      this.#followedProvider?.removeEventListener(type, this.#handleRowsChange);
      provider?.addEventListener(type, this.#handleRowsChange);
    }
    // Assigned last, because the loop above still needs the former provider to remove its
    // listeners.
    this.#followedProvider = provider;
  }

  readonly #handleRowsChange = (): void => {
    const { isBusy } = this.#suggestions;
    // Rows that change faster than they arrive would never appear, so a fetch ends before the next one begins.
    this.#areRowsOutdated = isBusy;
    // No provider is followed once the dropdown has closed, so a late change causes no request.
    if (!isBusy && this.#followedProvider) void this.#fetchAgain(this.#followedProvider);
  };

  /** Updates the suggestions. The focus stays on the row that the user has chosen with the arrow keys. */
  async #fetchAgain(provider: DataProvider): Promise<void> {
    const root = this.#root.current;
    // Remembered before the fetch, because the focused index refers to these rows and not to the
    // ones that replace them.
    const { items } = this.#suggestions;
    if (!root) return;
    this.#areRowsOutdated = false;
    if (!(await this.#suggestions.fetch(root, provider, this.state.filterText, true))) return;
    this.setState(({ focusedSuggestionIndex }) => {
      const focused = items[focusedSuggestionIndex];
      const isFocused = ({ metadata }: Item) => equals(metadata.key, focused?.metadata.key);
      // The focused row is found again by its key: if a row was inserted before it, index 1
      // becomes 2. If it has gone, or none was focused, the result is -1.
      return { focusedSuggestionIndex: focused ? this.#suggestions.items.findIndex(isFocused) : -1 };
    });
    if (this.#areRowsOutdated) this.#handleRowsChange();
  }

  #open(): void {
    const [component, field] = [this.#root.current, this.#field.current];
    // May be called repeatedly: an open popup is left as it is. #openFullScreen relies on this,
    // since the fetch that follows it calls #open again.
    if (!component || !field || this.#popup?.isOpen) return;
    this.#popup ??= this.#makePopup(component, field);
    this.#popup.open();
  }

  #makePopup(component: HTMLElement, field: HTMLElement): ListboxPopup {
    const element = this.#dropdown;
    const isFullScreen = this.#isFullScreen;
    element.id = `kx-inputsearch-dropdown-${this.#id}`;
    element.classList.add('kx-listbox-inputsearch');
    element.dataset.kxBindingProvider = 'none';
    element.role = isFullScreen ? 'dialog' : 'presentation';
    // A dialog needs a name of its own, so it takes the field's label or, failing that, the
    // placeholder.
    if (isFullScreen) element.ariaLabel = this.props['aria-label'] ?? this.props.placeholder ?? '';
    // Keeps the focus in the field when the user presses a suggestion.
    else element.addEventListener('mousedown', (event) => event.preventDefault());
    const dismiss = () => (this.#isFullScreen ? this.#cancel() : this.#leave());
    return new ListboxPopup(element, { component, field, isFullScreen, dismiss });
  }

  /**
   * Runs after each update while the dropdown is closed. Clearing suggestions that are already
   * empty must therefore not cause another render, or the updates would never end.
   */
  #close(): void {
    this.#suggestions.clear();
    if (this.#popup?.isOpen) this.#popup.close();
  }

  /** Selects the completed part of the text, so that the next keystroke replaces it. */
  #markCompletion(): void {
    const { text, completedFrom } = getShownText(this.state, this.#texts);
    const input = this.#input.current;
    // Each completion is selected once. Otherwise any later update would select it again, even
    // after the user has moved the caret.
    const isNew = completedFrom !== undefined && this.#selectedCompletion !== `${completedFrom} ${text}`;
    // Forgotten when there is no completion, so that the same one is selected again if it comes
    // back.
    this.#selectedCompletion = completedFrom === undefined ? undefined : `${completedFrom} ${text}`;
    // The selection begins where the typed text ends: for "ma" completed to "mallow" it runs from
    // 2 to 6.
    if (isNew && input === document.activeElement) input?.setSelectionRange(completedFrom, text.length);
  }
}

defineComponent(kxInputSearch, InputSearch);
