/*
 * Chooses the element that edits a field, and the kind of number for the elements that edit
 * numbers. Both choices depend only on the field's display type, and the form's view model offers
 * both functions to its view. A display type without a usable element gives "none" instead of an
 * error.
 */
import type { FormField } from '../../../layout/layoutField.ts';

// Elements that edit fields, by display type. Their names omit the prefix "kx-vkm-".
const inputs = {
  text: 'input-text',
  url: 'input-text',
  email: 'input-text',
  location: 'input-text',
  textScan: 'input-text-scan',
  textSelect: 'input-text-select',
  attachment: 'input-text-area',
  multiLineText: 'input-text-area',
  currency: 'input-number',
  number: 'input-number',
  integer: 'input-number',
  phone: 'input-number',
  mobile: 'input-number',
  selectOne: 'input-select-one',
  selectMany: 'input-select-many',
  multiSelectTag: 'input-select-many',
  multiEmail: 'input-email-combobox-many',
  selectTag: 'input-card-button-strip',
  selectOrdered: 'input-select-ordered',
  percent: 'input-percent',
  percentInt: 'input-percent',
  date: 'input-date',
  dateRelative: 'input-date',
  datetime: 'input-date-time',
  selector: 'input-selector',
  boolean: 'input-boolean',
  primary: 'input-boolean',
  owner: 'input-boolean',
  critical: 'input-boolean',
  avatar: 'input-avatar',
} as const;

/**
 * Derived from the table, so a new element name there extends this type as well.
 */
export type InputName = (typeof inputs)[keyof typeof inputs];

/**
 * `Object.hasOwn` keeps inherited names such as "constructor" from passing as display types.
 */
const isKnown = (displayType: string): displayType is keyof typeof inputs => Object.hasOwn(inputs, displayType);

/** Returns "none" if no input can edit the field. The form then only shows its value. */
export function inputOf({ displayType }: FormField): InputName | 'none' {
  // "email" gives "input-text", which counts only if "kx-vkm-input-text" is registered. An entry
  // in the table is therefore not enough: the element's module must have been imported as well.
  const input = isKnown(displayType.value) ? inputs[displayType.value] : undefined;
  return input && customElements.get(`kx-vkm-${input}`) ? input : 'none';
}

/**
 * "mobile" counts as "phone". Whatever is neither a currency nor a phone, such as "integer", is a
 * plain number.
 */
export function numberTypeOf({ displayType }: FormField): 'currency' | 'phone' | 'number' {
  if (displayType.value === 'currency') return 'currency';
  return displayType.value === 'phone' || displayType.value === 'mobile' ? 'phone' : 'number';
}
