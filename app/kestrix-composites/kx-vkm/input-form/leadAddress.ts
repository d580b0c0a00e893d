import { observable } from 'kxs/kxobservable';
import type { FormField } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';
import {
  type AddressPart,
  CountryFormat,
  countryOf,
  findPlaceChanges,
  PlaceSearch,
  toCountryField,
} from '../shared/address/index.ts';
import type { ValueChangeDetail } from '../shared/field/index.ts';

const prefix = 'PrimaryContact';

/** Returns the field's name without the prefix, as in the address formats of countries. */
const partOf = ({ name }: FormField) => name.slice(prefix.length);

export const countryFieldName = `${prefix}Country`;
const lineNames: readonly string[] = [`${prefix}Address1`, `${prefix}Address2`];
const acceptedGeographyTypes: readonly string[] = ['CITY', 'STATE', 'POSTAL_CODE'];

const partNames: readonly string[] = ['Country', 'Address1', 'Address2', 'City', 'State', 'PostalCode'];

/** Whether a field is part of the address of a lead's contact. */
export const isLeadAddressName = (name: string): boolean =>
  name.startsWith(prefix) && partNames.includes(name.slice(prefix.length));

export const isLeadAddress = (fields: readonly FormField[]): boolean =>
  fields.some(({ name }) => name === countryFieldName);

/**
 * Address of a lead's contact, whose fields are part of the lead itself. The form always shows all of them. Which of
 * them look up places depends on the country.
 */
export class LeadAddress {
  readonly fields;
  readonly #country: FormField | undefined;
  /** Names of the fields that the user has filled in. */
  readonly #typedNames = new Set<string>();
  readonly #format = new CountryFormat((parts) => this.#layOut(parts));
  readonly #search = new PlaceSearch(
    () => this.#format.country,
    () => Object.fromEntries(this.fields.peek().map((field) => [partOf(field), field.value.peek()])),
  );

  constructor(
    items: readonly FormField[],
    private readonly onChange: (name: string, value: unknown) => void,
  ) {
    this.fields = observable(items.map((field) => (field.name === countryFieldName ? toCountrySelect(field) : field)));
    this.#country = this.fields.peek().find(({ name }) => name === countryFieldName);
    if (this.#country) this.#format.follow(countryOf(this.#country));
  }

  get country(): string | undefined {
    return this.#format.country;
  }

  end(): void {
    this.#format.end();
  }

  change(detail: ValueChangeDetail): void {
    const { name, value, userActionUpdate } = detail;
    const isByUser = userActionUpdate !== false;
    if (name === countryFieldName) {
      const isNewCountry = !isEmpty(value) && value !== this.#format.country;
      if (isNewCountry && isByUser) this.#clear();
      if (isNewCountry) this.#format.follow(String(value));
    } else if (isByUser) {
      this.#reportDefaultCountry();
      for (const { field, value: next } of findPlaceChanges(this.fields.peek(), detail, this.#typedNames))
        this.#write(field, next);
      this.#typedNames.add(name);
    }
    if (isByUser) this.onChange(name, value);
  }

  #layOut(parts: readonly AddressPart[]): void {
    if (parts.length === 0) return;
    this.fields.value = this.fields.peek().map((field) => {
      if (field === this.#country || lineNames.includes(field.name)) return field;
      const part = parts.find(({ AttributeName }) => AttributeName === partOf(field));
      const isPlace = part?.GeographyType && acceptedGeographyTypes.includes(part.GeographyType);
      if (isPlace) return isSamePlace(field, part) ? field : this.#search.toPlaceField(field, part);
      return field.onSearch ? toTextField(field) : field;
    });
  }

  #clear(): void {
    for (const field of this.fields.peek()) {
      if (field === this.#country) continue;
      if (!isEmpty(field.value.peek())) this.#write(field, null);
      // The options are places in the previous country.
      if (field.options) field.options.value = [];
    }
  }

  #reportDefaultCountry(): void {
    const country = this.#country;
    if (country && isEmpty(country.value.peek())) this.#write(country, countryOf(country));
  }

  #write(field: FormField, value: unknown): void {
    field.value.value = value;
    this.onChange(field.name, value);
  }
}

/**
 * Whether the field already looks up places of this type. Such a field isn't replaced, since the user may be typing in
 * it.
 */
const isSamePlace = (field: FormField, { GeographyType, GeographyLevel }: AddressPart) =>
  field.onSearch !== undefined && field.GeographyType === GeographyType && field.GeographyLevel === GeographyLevel;

const toCountrySelect = (field: FormField): FormField => ({
  ...toCountryField(field),
  displayType: observable('textSelect'),
});

const toTextField = (field: FormField): FormField => ({
  ...field,
  displayType: observable('text'),
  componentStyle: undefined,
  GeographyLevel: undefined,
  onSearch: undefined,
});
