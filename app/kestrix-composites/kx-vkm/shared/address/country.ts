import { observableArray } from 'kxs/kxobservable';
import type { FormField, PlaceholderChoice } from '../../../../layout/layoutField.ts';
import { isEmpty } from '../../../../templates/record.ts';

/**
 * Returns the country of an address, or the default country if there's none. The default country is only stored in the
 * record when the user changes the address.
 */
export const countryOf = ({ value, defaultValue = 'US' }: FormField): string =>
  String(isEmpty(value.peek()) ? defaultValue : value.peek());

/**
 * Returns the field as an input that shows the country's flag. The copy shares the value and the state of the given
 * field.
 */
export const toCountryField = (field: FormField): FormField => ({
  ...field,
  componentStyle: 'country',
  // The input shows this default until the field has a value.
  changedValue: observableArray<PlaceholderChoice>(isEmpty(field.value.peek()) ? [{ value: countryOf(field) }] : []),
});
