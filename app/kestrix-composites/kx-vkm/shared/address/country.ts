import { observableArray } from 'kxs/kxobservable';
import type { FormField, PlaceholderChoice } from '../../../../layout/layoutField.ts';
import { isEmpty } from '../../../../templates/record.ts';

const defaultCountry = 'US';

/**
 * Returns the country of an address, or the default country if there's none. The record gets the default country with
 * the user's first change.
 */
export const countryOf = ({ value }: FormField): string =>
  isEmpty(value.peek()) ? defaultCountry : String(value.peek());

/** Returns the field as an input with a flag. The copy shares the value and the state of the given field. */
export const toCountryField = (field: FormField): FormField => ({
  ...field,
  componentStyle: 'country',
  changedValue: observableArray<PlaceholderChoice>(isEmpty(field.value.peek()) ? [{ value: defaultCountry }] : []),
});
