import { observableArray } from 'kxs/kxobservable';
import type { FormField, ShownChoice } from '../../../../layout/layoutField.ts';
import { isEmpty } from '../../../../templates/record.ts';

const usualCountry = 'US';

/** An address without a country is taken for one of the usual country. The record gets that with the user's first change. */
export const countryOf = ({ value }: FormField): string =>
  isEmpty(value.peek()) ? usualCountry : String(value.peek());

/** The field as a box that shows the flag, which shares all that can change with the given one. */
export const offerCountries = (field: FormField): FormField => ({
  ...field,
  componentStyle: 'country',
  changedValue: observableArray<ShownChoice>(isEmpty(field.value.peek()) ? [{ value: usualCountry }] : []),
});
