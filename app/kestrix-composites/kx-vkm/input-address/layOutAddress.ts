import { batch } from 'kxs/kxobservable';
import type { FormField } from '../../../layout/layoutField.ts';
import type { AddressPart, PlaceSearch } from '../shared/address/index.ts';

/** In the order in which they are shown where nobody knows how the country writes its addresses. */
export const defaultFields: readonly string[] = [
  'Country',
  'AddressType',
  'Address1',
  'Address2',
  'State',
  'City',
  'PostalCode',
];

/** What every address begins with, and what stays when the country changes. */
export const isFixed = ({ name }: FormField): boolean => name === 'Country' || name === 'AddressType';

/** Nobody has to fill in what they cannot see. */
export function hideAll(fields: readonly FormField[]): void {
  batch(() => {
    for (const { hidden, mandatory } of fields) {
      hidden.value = true;
      mandatory.value = false;
    }
  });
}

/** The fields as a country names and orders them. They share all that can change with the given ones. */
export function layOutByFormat(
  fields: readonly FormField[],
  parts: readonly AddressPart[],
  search: PlaceSearch,
): readonly FormField[] {
  hideAll(fields);
  return parts.flatMap((part) => {
    const field = fields.find(({ name }) => name === part.AttributeName);
    if (!field) return [];
    field.hidden.value = false;
    field.mandatory.value = part.MandatoryFlag;
    const named = { ...field, label: part.AttributeLabel || field.label };
    return [part.GeographyType ? search.offerPlaces(named, part) : named];
  });
}

export function layOutByDefault(fields: readonly FormField[]): readonly FormField[] {
  hideAll(fields);
  return defaultFields.flatMap((name) => {
    const field = fields.find((each) => each.name === name);
    if (field) field.hidden.value = false;
    return field ?? [];
  });
}
