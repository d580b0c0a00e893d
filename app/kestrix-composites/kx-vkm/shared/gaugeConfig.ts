import { unwrap } from 'kxs/kxobservable';
import type { FilledField } from '../../../layout/layoutField.ts';

/** The whole number that a gauge from 0 to 100 shows for a field. */
export function gaugeValueOf({ value, rawValue }: FilledField): number {
  const wholeOf = (held: unknown) => Number.parseInt(String(unwrap(held)), 10);
  // Some languages write other digits, or the percent sign first.
  return wholeOf(value) || wholeOf(rawValue) || 0;
}
