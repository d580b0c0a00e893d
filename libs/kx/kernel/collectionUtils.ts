import { isPlainRecord } from './plainRecord.ts';

type KeyMapper = (key: string) => string;

function copyOf(value: unknown, before: unknown, keyMapper: KeyMapper | null | undefined, depth: number): unknown {
  if (depth <= 0) return value;
  if (Array.isArray(value)) return value.map((item) => copyOf(item, undefined, keyMapper, depth - 1));
  if (!isPlainRecord(value)) return value;
  return copyInto(isPlainRecord(before) ? before : {}, value, keyMapper, true, depth - 1);
}

/**
 * Writes the members of a record into another one, under the names that the mapper gives them, and returns that. With
 * `deep`, records inside are merged and lists copied, down to that depth, so that the two share none of them.
 */
export function copyInto<Target extends object>(
  target: Target,
  source: object | null | undefined,
  keyMapper?: KeyMapper | null,
  deep = false,
  maximumDepth = Number.POSITIVE_INFINITY,
): Target {
  for (const [key, value] of Object.entries(source ?? {})) {
    const name = keyMapper ? keyMapper(key) : key;
    // Set like a member, this would exchange all that the target inherits.
    if (name === '__proto__') continue;
    const before = Object.hasOwn(target, name) ? Reflect.get(target, name) : undefined;
    Reflect.set(target, name, deep ? copyOf(value, before, keyMapper, maximumDepth) : value);
  }
  return target;
}

/** A new record with the members of both; where both have a plain value, the second one's. */
export function mergeDeep(first: object, second: object): Record<string, unknown> {
  return copyInto(copyInto({}, first, null, true), second, null, true);
}
