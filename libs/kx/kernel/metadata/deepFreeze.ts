import { isPlainRecord } from '../plainRecord.ts';

/**
 * Freezes a value and everything in it. Records are frozen in place, arrays are copied. Class instances and virtual-DOM
 * nodes aren't frozen.
 */
export function deepFreeze(value: unknown): unknown {
  if (Object.isFrozen(value)) return value;
  if (Array.isArray(value)) return Object.freeze(value.map(deepFreeze));
  if (!isPlainRecord(value)) return value;
  for (const [name, member] of Object.entries(value)) {
    const frozen = deepFreeze(member);
    if (frozen !== member) value[name] = frozen;
  }
  return Object.freeze(value);
}
