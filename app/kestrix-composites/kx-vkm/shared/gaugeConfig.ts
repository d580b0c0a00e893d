import { unwrap } from 'kxs/kxobservable';
import type { FilledField } from '../../../layout/layoutField.ts';

/** Returns the whole number that a gauge from 0 to 100 shows for a field. */
export function gaugeValueOf({ value, rawValue }: FilledField): number {
  const toWholeNumber = (content: unknown) => Number.parseInt(String(unwrap(content)), 10);
  // Falls back to the raw value, since some languages use other digits, or put the percent sign first.
  return toWholeNumber(value) || toWholeNumber(rawValue) || 0;
}
