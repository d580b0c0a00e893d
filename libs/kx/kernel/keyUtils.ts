import { compareValues } from './equality.ts';

/** Whether two keys of rows are the same: keys may also be lists or records, which are compared by what they hold. */
export function equals(first: unknown, second: unknown): boolean {
  // Lists look for keys all the time, and hardly any are objects.
  return first === second || (typeof first === 'object' && compareValues(first, second));
}
