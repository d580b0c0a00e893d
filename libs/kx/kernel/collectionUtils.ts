import { isPlainRecord } from './plainRecord.ts';

type KeyMapper = (key: string) => string;

function copyOf(value: unknown, existing: unknown, keyMapper: KeyMapper | null | undefined, depth: number): unknown {
  if (depth <= 0) return value;
  if (Array.isArray(value)) return value.map((item) => copyOf(item, undefined, keyMapper, depth - 1));
  if (!isPlainRecord(value)) return value;
  return copyInto(isPlainRecord(existing) ? existing : {}, value, keyMapper, true, depth - 1);
}

/**
 * Copies the members of a record into the target, and returns the target. `keyMapper` can rename them. With `deep`,
 * merges nested records and copies arrays, down to the maximum depth, so that later changes to one record don't affect
 * the other.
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
    // Setting this key would replace the prototype of the target.
    if (name === '__proto__') continue;
    const existing = Object.hasOwn(target, name) ? Reflect.get(target, name) : undefined;
    Reflect.set(target, name, deep ? copyOf(value, existing, keyMapper, maximumDepth) : value);
  }
  return target;
}

/**
 * Returns a new record with the members of both. If both have the same member, nested records are merged, and for other
 * values the second one wins.
 */
export function mergeDeep(first: object, second: object): Record<string, unknown> {
  return copyInto(copyInto({}, first, null, true), second, null, true);
}
