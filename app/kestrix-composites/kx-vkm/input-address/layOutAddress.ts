import { batch } from 'kxs/kxobservable';
import type { FormField } from '../../../layout/layoutField.ts';
import type { AddressPart, PlaceSearch } from '../shared/address/index.ts';

/** Names of the fields, in display order, if the country's address format is unknown. */
export const defaultFields: readonly string[] = [
  'Country',
  'AddressType',
  'Address1',
  'Address2',
  'State',
  'City',
  'PostalCode',
];

/** Whether the form always begins with this field, whatever the country. */
export const isFixed = ({ name }: FormField): boolean => name === 'Country' || name === 'AddressType';

/** Hidden fields must not be mandatory. */
export function hideAll(fields: readonly FormField[]): void {
  batch(() => {
    for (const { hidden, mandatory } of fields) {
      hidden.value = true;
      mandatory.value = false;
    }
  });
}

/**
 * Returns the fields with the country's labels, in its order. The copies share the value and the state of the given
 * fields.
 */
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
    const labelledField = { ...field, label: part.AttributeLabel || field.label };
    return [part.GeographyType ? search.toPlaceField(labelledField, part) : labelledField];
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
