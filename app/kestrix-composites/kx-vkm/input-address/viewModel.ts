import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { computed, observable, observableArray } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { say } from '../../../i18n/forms.ts';
import type { FormField } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';
import type { FormChild, FormItemValueChangeDetail } from '../input-form/formTypes.ts';
import {
  type AddressPart,
  CountryFormat,
  countryOf,
  findPlaceChanges,
  PlaceSearch,
  toCountryField,
} from '../shared/address/index.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { hideAll, isFixed, layOutByDefault, layOutByFormat } from './layOutAddress.ts';

export interface InputAddressProperties {
  /** Read once, when the element is created. */
  readonly items?: readonly FormField[];
  readonly child?: FormChild | undefined;
}

export interface AddressItemValueChangeDetail {
  readonly changedItem: { readonly name: string; readonly value: unknown; readonly child: FormChild | undefined };
  /** Names of the visible fields, in display order, except that the country comes last. */
  readonly addressFields: readonly string[];
}

/** Default address types for companies that haven't defined any. */
const defaultAddressTypes = () =>
  (['BILL_TO', 'SELL_TO', 'SHIP_TO'] as const).map((LookupCode) => ({
    LookupCode,
    Meaning: say(`labels.${LookupCode}`),
  }));

const withTypes = (field: FormField): FormField =>
  field.lookupAttribute
    ? field
    : {
        ...field,
        lookupAttribute: 'LookupCode',
        meaningAttribute: 'Meaning',
        lovData: observableArray<unknown>(defaultAddressTypes()),
      };

export class InputAddressViewModel implements ViewModel<InputAddressProperties> {
  readonly translate = say;
  /** Visible fields. The country and the address type are always the same objects, so that they keep the focus. */
  readonly fields = observable<readonly FormField[]>([]);
  readonly isLoading = computed(() => this.fields.value.length <= this.#fixedFields.length);
  readonly #country: FormField | undefined;
  readonly #fixedFields: readonly FormField[];
  /** The fields that depend on the country. */
  readonly #countryFields: readonly FormField[];
  /** Names of the fields that the user has filled in. */
  readonly #typedNames = new Set<string>();
  readonly #format = new CountryFormat((parts) => this.#layOut(parts));
  readonly #search = new PlaceSearch(
    () => this.#format.country,
    () => Object.fromEntries(this.fields.peek().map(({ name, value }) => [name, value.peek()])),
  );

  constructor(private readonly context: ViewModelContext<InputAddressProperties>) {
    context.element.classList.add('kx-vkm-component');
    const { items = [] } = context.properties;
    const [country, type] = ['Country', 'AddressType'].map((name) => items.find((field) => field.name === name));
    this.#country = country && toCountryField(country);
    this.#fixedFields = [this.#country, type && withTypes(type)].filter((field) => field !== undefined);
    this.#countryFields = items.filter((field) => !isFixed(field));
  }

  connected(): void {
    // The lists of places must fit above the keyboard.
    Runtime.current.platform.keyboard?.setResizeMode('native');
    if (this.#country) this.#useCountry(countryOf(this.#country));
    else this.#layOut([]);
  }

  disconnected(): void {
    Runtime.current.platform.keyboard?.setResizeMode('body');
    this.#format.end();
  }

  onValueChange({ detail }: CustomEvent<FormItemValueChangeDetail>): void {
    const { name, value, userActionUpdate } = detail;
    const isByUser = userActionUpdate !== false;
    if (name === 'Country') {
      if (isEmpty(value) || value === this.#format.country) {
        if (isByUser) this.#reportChange(name, value);
        return;
      }
      // Another country makes the old address invalid. Scripts and the server are exempt, since they set all fields
      // themselves.
      if (isByUser) for (const field of this.#countryFields) if (!isEmpty(field.value.peek())) this.#write(field, null);
      this.#useCountry(String(value));
      if (isByUser) this.#reportChange(name, value);
    } else if (isByUser) {
      this.#reportDefaultCountry();
      for (const change of findPlaceChanges(this.fields.peek(), detail, this.#typedNames))
        this.#write(change.field, change.value);
      this.#typedNames.add(name);
      this.#reportChange(name, value);
    }
  }

  /** Shows only the country and the address type until the country's format is known. */
  #useCountry(country: string): void {
    hideAll(this.#countryFields);
    this.fields.value = this.#fixedFields;
    this.#format.follow(country);
  }

  #layOut(parts: readonly AddressPart[]): void {
    const visibleFields =
      parts.length > 0
        ? layOutByFormat(this.#countryFields, parts, this.#search)
        : layOutByDefault(this.#countryFields);
    this.fields.value = [...this.#fixedFields, ...visibleFields];
  }

  #reportDefaultCountry(): void {
    const country = this.#country;
    if (country && isEmpty(country.value.peek())) this.#write(country, countryOf(country));
  }

  #write(field: FormField, value: unknown): void {
    field.value.value = value;
    this.#reportChange(field.name, value);
  }

  #reportChange(name: string, value: unknown): void {
    const others = this.fields
      .peek()
      .map((field) => field.name)
      .filter((each) => each !== 'Country');
    emitEvent<AddressItemValueChangeDetail>(this.context.element, 'addressItemValueChange', {
      changedItem: { name, value, child: this.context.properties.child },
      addressFields: [...others, 'Country'],
    });
  }
}
