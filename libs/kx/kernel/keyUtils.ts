import { compareValues } from './equality.ts';

/** Whether two row keys are equal. Keys can also be arrays or records, which are compared by content. */
export function equals(first: unknown, second: unknown): boolean {
  // Checks the cheap cases first, because lists compare keys all the time, and few keys are objects.
  return first === second || (typeof first === 'object' && compareValues(first, second));
}
