import type { ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { computed, observable, watch } from 'kxs/kxobservable';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import type { FormField, PlaceholderChoice } from '../../../layout/layoutField.ts';
import { debounce } from '../../../shell/debounce.ts';
import { isValues, type Values } from '../../../templates/record.ts';
import { USER_INPUT_TIMEOUT_INTERVAL } from '../../../vocabulary/limits.ts';
import { OTHER_VALUE_NO_RESULT } from '../../../vocabulary/serverNames.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { type FieldProperties, FormInput, type InputState } from '../shared/field/index.ts';
import {
  type ChoiceOption,
  countriesOf,
  filterOptions,
  findCountry,
  findPlace,
  otherOption,
  placesOf,
} from './offeredTexts.ts';

export interface TextSelectProperties extends FieldProperties {
  /** Results of a search. */
  readonly options?: readonly Values[];
  /** The first choice is shown, but doesn't become the field's value. */
  readonly changedValue?: readonly PlaceholderChoice[];
}

export interface SearchDetail {
  readonly item: FormField;
  readonly searchText: string;
}

/**
 * The typed text becomes the value when the user leaves the field, except that countries must be in the list.
 * The field keeps the focus when the user taps an option.
 */
export class InputTextSelectViewModel extends FormInput<TextSelectProperties> {
  readonly isCountry: boolean;
  readonly isOpen = observable(false);
  /** Text in the field. */
  readonly text = observable('');
  readonly #searchText = observable('');
  readonly #foundPlaces = observable<readonly Values[]>([]);
  readonly #chosenOption = observable<PlaceholderChoice>({ value: null });
  readonly #allOptions = computed(() => {
    const { lovData, rowAttribute } = this.item;
    return this.isCountry
      ? countriesOf((lovData?.value ?? []).filter(isValues))
      : this.#reusePlaces(placesOf(this.#foundPlaces.value, rowAttribute));
  });
  #placeOptions: ReadonlyMap<string, ChoiceOption> = new Map();
  readonly #otherOption = otherOption();
  readonly options = computed((): readonly ChoiceOption[] => {
    if (!this.isOpen.value) return [];
    const options = filterOptions(this.#allOptions.value, this.#searchText.value);
    return this.isCountry || options.length === 0 ? options : [...options, this.#otherOption];
  });
  readonly #hasList = computed(() => this.options.value.length > 0);
  readonly #searchLater = debounce(() => this.#search(), USER_INPUT_TIMEOUT_INTERVAL);
  readonly #chosenText = computed(() => {
    const { value, label } = this.#chosenOption.value;
    return this.country?.label ?? label ?? String(value ?? '');
  });
  /** Name of a place that the user has typed, and that the search hasn't found yet. */
  #unknownPlace: string | undefined;
  /** The last value of the field that this input has set or seen. */
  #currentValue: unknown;
  readonly #unsubscribers: (() => void)[] = [];
  readonly #state = {
    ...this.item.props,
    invalidMessage: computed(() => {
      const { unreadable, invalidMessage } = this.item.props;
      if (!unreadable.value) return invalidMessage.value;
      return this.translate(
        this.#allOptions.value.length > 0 ? 'errorMessages.COUNTRY_UNKNOWN' : 'form.CHOICES_OFFLINE',
      );
    }),
  };

  constructor(context: ViewModelContext<TextSelectProperties>) {
    super(context);
    this.isCountry = this.item.componentStyle === 'country';
  }

  override get state(): InputState {
    return this.#state;
  }

  get isSearching(): boolean {
    return this.item.isDataLoading?.value ?? false;
  }

  get country(): ChoiceOption | undefined {
    const { value } = this.#chosenOption.value;
    return this.isCountry ? this.#allOptions.value.find((country) => country.value === value) : undefined;
  }

  connected(): void {
    this.#currentValue = this.item.value.peek();
    this.#chosenOption.value = { value: this.#currentValue };
    this.#foundPlaces.value = this.context.properties.options ?? [];
    this.#unsubscribers.push(
      this.item.value.subscribe((value) => this.#acceptRecordValue(value)),
      this.#hasList.subscribe((hasList) => hasList && requestAnimationFrame(() => this.#scrollToList())),
      // The names of the countries may arrive later.
      watch(() => this.#showText(this.#chosenText.value)),
    );
    this.#showChangedValue();
    // Shows a text from the input's previous appearance again.
    const unknownCountry = this.item.props.unreadable.peek();
    if (unknownCountry) this.#showText(unknownCountry);
  }

  disconnected(): void {
    this.#finish();
    for (const unsubscribe of this.#unsubscribers.splice(0)) unsubscribe();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'options') {
      this.#returnFocusToField();
      this.#foundPlaces.value = this.context.properties.options ?? [];
      this.#findUnknownPlace();
    }
    if (property === 'changedValue') this.#showChangedValue();
  }

  /** Also called for a click, since the field keeps the focus after a choice. */
  openList({ target }: Event): void {
    if (!(target instanceof HTMLInputElement) || this.item.readonly.peek() || this.isOpen.peek()) return;
    // Selects the name, since users replace the country instead of editing its name.
    if (this.isCountry) target.select();
    this.#search();
  }

  onInput({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    this.text.value = target.value;
    this.#searchLater();
  }

  onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape') {
      this.#returnFocusToField();
      this.isOpen.value = false;
    }
    if (!this.isOpen.peek()) return;
    // Updates the list first, so that the keys don't reach options that are about to disappear.
    if (event.key.startsWith('Arrow')) this.#searchLater.flush();
    if (this.isCountry && (event.key === 'Enter' || event.key === 'Tab')) this.#chooseByKey(event);
    followArrowKeys(event, [...this.context.element.querySelectorAll('button')]);
  }

  keepFocus(event: Event): void {
    event.preventDefault();
  }

  leave({ relatedTarget }: FocusEvent): void {
    const isInside = relatedTarget instanceof Node && this.context.element.contains(relatedTarget);
    if (!isInside) this.#finish();
  }

  handleOptionSelect(_event: Event, { data }: { readonly data: ChoiceOption }): void {
    this.#choose(data);
  }

  #choose({ value, rowValue }: ChoiceOption): void {
    this.#returnFocusToField();
    this.#close();
    if (value === OTHER_VALUE_NO_RESULT) this.#showText('');
    else this.#setValue(value, rowValue);
  }

  /**
   * Returns the previous objects for places that were found again. Their buttons then stay on the page, so that search
   * results that arrive during a tap don't cancel the tap.
   */
  #reusePlaces(places: readonly ChoiceOption[]): readonly ChoiceOption[] {
    this.#placeOptions = new Map(
      places.map((place) => {
        const key = JSON.stringify(place);
        return [key, this.#placeOptions.get(key) ?? place];
      }),
    );
    return [...this.#placeOptions.values()];
  }

  /** Chooses the country to which the user has moved, or the first match for the typed text. */
  #chooseByKey(event: KeyboardEvent): void {
    this.#searchLater.flush();
    const options = this.options.peek();
    const buttons = [...this.context.element.querySelectorAll('button')];
    const focused = options[buttons.findIndex((button) => button === document.activeElement)];
    const hasTyped = this.text.peek().trim() !== this.#chosenText.peek();
    const option = focused ?? (hasTyped && this.text.peek().trim() ? options[0] : undefined);
    // Enter would also submit the form, while Tab continues from the field.
    if (event.key === 'Enter') event.preventDefault();
    if (option) this.#choose(option);
  }

  /** Only when the list opens, since a tap on an option would otherwise miss it. */
  #scrollToList(): void {
    this.context.element.querySelector('ul')?.scrollIntoView({ block: 'nearest' });
  }

  /** Moves the focus from the options to the field, since the options are about to be removed. */
  #returnFocusToField(): void {
    const { element } = this.context;
    if (element.querySelector('ul')?.contains(document.activeElement)) element.querySelector('input')?.focus();
  }

  /** Called when the record's value changes. Ignores changes made by this input. */
  #acceptRecordValue(value: unknown): void {
    if (value === this.#currentValue) return;
    this.#currentValue = value;
    this.item.props.unreadable.value = '';
    this.#chosenOption.value = { value };
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate: false });
  }

  #showChangedValue(): void {
    const [choice] = this.context.properties.changedValue ?? [];
    if (choice) this.#chosenOption.value = choice;
  }

  #showText(text: string): void {
    this.text.value = text;
    const input = this.context.element.querySelector('input');
    if (input && input.value !== text) input.value = text;
  }

  /** Replaces the text in the field, even if it isn't a country. */
  #showCurrentValue(): void {
    this.item.props.unreadable.value = '';
    this.#showText(this.#chosenText.peek());
  }

  #search(): void {
    const { item } = this;
    const searchText = this.text.peek().trim();
    this.#searchText.value = searchText;
    this.isOpen.value = true;
    if (item.onSearch) emitEvent<SearchDetail>(this.context.element, 'search', { item, searchText });
  }

  #close(): void {
    this.#searchLater.cancel();
    this.isOpen.value = false;
  }

  /** Call this when the user leaves the field, or when the field is removed. */
  #finish(): void {
    this.#close();
    const { isDataLoading } = this.item;
    if (isDataLoading) isDataLoading.value = false;
    const text = this.text.peek().trim();
    const isUnchanged = text === this.#chosenText.peek().trim();
    if (isUnchanged || (this.isCountry && !text)) this.#showCurrentValue();
    else if (this.isCountry) this.#acceptCountry(text);
    else this.#acceptPlace(text);
  }

  /** A typed name counts as chosen if there's one such place, even if the search only finds it later. */
  #acceptPlace(name: string): void {
    const { item } = this;
    const place = findPlace(this.#allOptions.peek(), name);
    const canSearch = item.onSearch !== undefined && !place && name !== '';
    if (canSearch && this.#searchText.peek() !== name)
      emitEvent<SearchDetail>(this.context.element, 'search', { item, searchText: name });
    this.#setValue(place?.value ?? name, place?.rowValue, true);
    if (canSearch) this.#unknownPlace = name;
  }

  #findUnknownPlace(): void {
    const name = this.#unknownPlace;
    if (!name || name !== this.#currentValue || this.isOpen.peek()) return;
    const place = findPlace(this.#allOptions.peek(), name);
    if (place) this.#setValue(place.value, place.rowValue, true);
  }

  #acceptCountry(name: string): void {
    const country = findCountry(this.#allOptions.peek(), name);
    if (country) this.#setValue(country.value);
    else {
      this.item.props.unreadable.value = name;
      this.state.touched.value = true;
    }
  }

  /** `isTyped` is true if the user hasn't chosen the value from the list. */
  #setValue(value: unknown, rowValue?: unknown, isTyped = false): void {
    const { name, value: currentValue } = this.item;
    if (this.isCountry && value === this.#currentValue) {
      this.#showCurrentValue();
      return;
    }
    this.item.props.unreadable.value = '';
    this.#unknownPlace = undefined;
    const previousValue = this.#currentValue;
    this.#currentValue = value;
    this.#chosenOption.value = { value };
    // The user may have typed a part of the value that the field already had.
    this.#showText(this.#chosenText.peek());
    currentValue.value = value;
    const place = rowValue ? { rowValue, ...(isTyped && { isTyped }) } : {};
    this.raiseValueChange({ name, value, previousValue, userActionUpdate: true, ...place });
  }
}
