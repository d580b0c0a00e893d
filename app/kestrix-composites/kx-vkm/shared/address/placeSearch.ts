import { observable, observableArray } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import type { FormField } from '../../../../layout/layoutField.ts';
import { isValues, type Values } from '../../../../templates/record.ts';
import type { SearchDetail } from '../../input-text-select/index.ts';
import { getListOfOptions } from './addressUtils.ts';
import type { AddressPart } from './countryFormat.ts';

/** Looks up places for the fields of one address. */
export class PlaceSearch {
  /** The latest search in each field. Answers to earlier ones are ignored. */
  readonly #latestSearches = new WeakMap<FormField, object>();

  /**
   * `readAddress` returns the values of the address. Its keys are the names that the countries' formats use for the
   * parts of an address.
   */
  constructor(
    private readonly getCountry: () => string | undefined,
    private readonly readAddress: () => Values,
  ) {}

  readonly find = ({ detail }: CustomEvent<SearchDetail>): void => void this.#find(detail);

  /**
   * Returns the field as an input that looks up places of the part's type. The copy shares the value and the state of
   * the given field.
   */
  toPlaceField(field: FormField, { GeographyType, GeographyLevel }: AddressPart): FormField {
    return {
      ...field,
      rawDisplayType: 'textSelect',
      displayType: observable('textSelect'),
      componentStyle: 'other',
      GeographyType,
      GeographyLevel,
      lookupAttribute: 'MappedLookupCode',
      meaningAttribute: 'Meaning',
      rowAttribute: 'addressGeoRow',
      options: observableArray<unknown>([]),
      isDataLoading: observable(false),
      onSearch: this.find,
    };
  }

  async #find({ item, searchText }: SearchDetail): Promise<void> {
    const { GeographyType: geographyType, isDataLoading, options } = item;
    const countryCode = this.getCountry();
    if (!countryCode || !geographyType || !isDataLoading || !options) return;
    const search = {};
    this.#latestSearches.set(item, search);
    isDataLoading.value = true;
    const addressQuery = { countryCode, geographyType, searchText, fieldValues: this.readAddress() };
    const response = await state.store.dispatch(actions.fetchAddressGeographies({ addressQuery }));
    // The user has typed more in the meantime.
    if (this.#latestSearches.get(item) !== search) return;
    isDataLoading.value = false;
    if (this.getCountry() !== countryCode) return;
    const places = (response?.items ?? []).filter(isValues);
    if (places.length > 0) options.value = [...getListOfOptions(places, item)];
  }
}
