import { isPlainRecord } from '../plainRecord.ts';

/**
 * The value with everything in it made unchangeable: records in place, lists as a copy. Instances of classes and nodes
 * of the virtual DOM stay as they are.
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
