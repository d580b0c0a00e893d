import { unwrap } from 'kxs/kxobservable';
import type { FilledField } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';

/** Returns the whole number that a gauge from 0 to 100 shows for a field. */
export function gaugeValueOf({ value, rawValue }: FilledField): number {
  const toWholeNumber = (content: unknown) => Number.parseInt(String(unwrap(content)), 10);
  // Falls back to the raw value, since some languages use other digits, or put the percent sign first.
  return toWholeNumber(value) || toWholeNumber(rawValue) || 0;
}

/** Returns the text in the gauge, which is empty if the record has no value. */
export const gaugeTextOf = (field: FilledField): string =>
  isEmpty(unwrap(field.value)) && isEmpty(unwrap(field.rawValue)) ? '' : String(gaugeValueOf(field));
