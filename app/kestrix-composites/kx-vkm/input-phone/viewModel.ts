import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed, observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import type { FormField } from '../../../layout/layoutField.ts';
import { phoneConverter } from '../input-number/typedNumbers.ts';
import { allowOnlyNumbers, type FormFieldGroup, FormInput, type InputState } from '../shared/field/index.ts';
import {
  type Country,
  countriesOf,
  findDiallingCode,
  findParts,
  type PhoneParts,
  withoutDiallingCode,
  writeDiallingCode,
} from './phoneParts.ts';

/** Milliseconds after which the next letter begins another search for a country. */
const searchPause = 1000;

export interface InputPhoneProperties {
  readonly item: FormFieldGroup;
}

/** Edits the parts of a phone number side by side. The area code is shown at the beginning of the number. */
export class InputPhoneViewModel extends FormInput<InputPhoneProperties> {
  readonly writeDiallingCode = writeDiallingCode;
  readonly parts: PhoneParts;
  readonly areCountriesOpen = observable(false);
  /**
   * Text that an input had before the user began to type in it. It stays bound until the user leaves the input, since a
   * late update would undo newer keystrokes.
   */
  readonly #boundText = observable<{ readonly part: 'number' | 'extension'; readonly text: string } | undefined>(
    undefined,
  );
  readonly #state: InputState;
  /** Text that the user has typed to find a country. */
  #search = { text: '', typedAt: Number.NEGATIVE_INFINITY };

  constructor(context: ViewModelContext<InputPhoneProperties>) {
    super(context);
    const { items, valid, touched } = context.properties.item;
    this.parts = findParts(items);
    context.element.addEventListener('focusout', () => {
      this.#boundText.value = undefined;
    });
    this.#state = {
      valid: computed(() => valid.value && items.every(({ props }) => props.valid.value)),
      touched,
      invalidMessage: computed(() => items.map(({ props }) => props.invalidMessage.value).find(Boolean) ?? ''),
    };
  }

  override get state(): InputState {
    return this.#state;
  }

  override get isMandatory(): boolean {
    return this.item.items.some(({ mandatory }) => mandatory.value);
  }

  get countries(): readonly Country[] {
    return countriesOf(this.parts.countryCode?.lovData?.value ?? []);
  }

  /** Users may have typed the code of the country with the number. */
  get diallingCode(): string {
    const { countryCode, number } = this.parts;
    const typed = findDiallingCode(String(number?.value.value ?? ''), this.countries);
    return writeDiallingCode(countryCode?.value.value || typed);
  }

  get number(): string {
    const { areaCode, number } = this.parts;
    const parts = [areaCode, number].map((part) => String(part?.value.value ?? ''));
    return this.#keepWhileTyping('number', parts.filter(Boolean).join(' '));
  }

  get extension(): string {
    return this.#keepWhileTyping('extension', String(this.parts.extension?.value.value ?? ''));
  }

  toggleCountries(): void {
    this.areCountriesOpen.value = !this.areCountriesOpen.peek();
  }

  /** Arrow keys move from the button into the open list. Escape closes the list and returns to the button. */
  onCountryKeyDown(event: KeyboardEvent): void {
    if (!this.areCountriesOpen.peek()) return;
    const choices = [...this.context.element.querySelectorAll<HTMLElement>('.kx-vkm-phone-countries button')];
    if (event.key === 'Escape') this.#closeCountries();
    else if (/^[\p{L}\d]$/u.test(event.key) && !event.ctrlKey && !event.metaKey) this.#findCountry(event, choices);
    else followArrowKeys(event, choices);
  }

  /** Moves the focus to the country whose name or dialling code begins with the typed text. */
  #findCountry({ key, timeStamp }: KeyboardEvent, choices: readonly HTMLElement[]): void {
    const isContinued = timeStamp - this.#search.typedAt < searchPause;
    const text = util.foldText((isContinued ? this.#search.text : '') + key);
    this.#search = { text, typedAt: timeStamp };
    const index = this.countries.findIndex(
      ({ name, diallingCode }) =>
        util.foldText(name).startsWith(text) || writeDiallingCode(diallingCode).startsWith(`+${text}`),
    );
    choices[index]?.focus();
  }

  handleCountrySelect(_event: Event, { data }: { readonly data: Country }): void {
    this.#closeCountries();
    const { countryCode, number } = this.parts;
    this.#write(countryCode, data.diallingCode);
    const oldNumber = String(number?.value.peek() ?? '');
    const newNumber = withoutDiallingCode(oldNumber, this.countries);
    if (newNumber !== oldNumber) this.#write(number, newNumber);
  }

  onPhoneNumberChange({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    const { areaCode, countryCode, number } = this.parts;
    this.#boundText.value = { part: 'number', text: this.number };
    const text = phoneConverter.parse(target.value);
    // The number begins with the code of its country.
    if (/^\s*(\+|00)/.test(text) && countryCode?.value.peek()) this.#write(countryCode, null);
    this.#write(number, text);
    if (!areaCode) return;
    this.#write(areaCode, null);
    // Reported again, since listeners that combine both parts have just seen the area code twice.
    this.#write(number, text);
  }

  onPhoneExtensionChange({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    this.#boundText.value = { part: 'extension', text: this.extension };
    this.#write(this.parts.extension, phoneConverter.parse(target.value));
  }

  onKeyDown(event: KeyboardEvent): void {
    allowOnlyNumbers(event);
  }

  #keepWhileTyping(part: 'number' | 'extension', text: string): string {
    const bound = this.#boundText.value;
    return bound?.part === part ? bound.text : text;
  }

  #closeCountries(): void {
    // Closing the list removes its rows, so the focus has to leave them first.
    this.context.element.querySelector<HTMLElement>('.kx-vkm-phone-country')?.focus({ preventScroll: true });
    this.areCountriesOpen.value = false;
  }

  #write(field: FormField | undefined, value: unknown): void {
    if (!field) return;
    field.props.touched.value = true;
    field.value.value = value;
    this.raiseValueChange({ name: field.name, value, userActionUpdate: true });
  }
}
