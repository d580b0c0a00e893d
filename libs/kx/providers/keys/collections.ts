import { KeyAwareSet } from './keyAwareSet.ts';
import { KeyMap } from './keyMap.ts';

function isSimple(key: unknown): boolean {
  return typeof key !== 'object' || key === null;
}

/** Returns a set for keys that don't change. This is a native set if possible, which is faster. */
export function setOfKeys<Key>(keys: readonly Key[]): Set<Key> {
  return keys.every(isSimple) ? new Set(keys) : new KeyAwareSet(keys);
}

/**
 * Returns a map for keys that don't change. This is a native map if possible, which is faster. If keys are equal, the
 * first entry is used.
 */
export function mapOfKeys<Key, Value>(entries: readonly (readonly [Key, Value])[]): Map<Key, Value> {
  const map: Map<Key, Value> = entries.every(([key]) => isSimple(key)) ? new Map() : new KeyMap();
  for (const [key, value] of entries) if (!map.has(key)) map.set(key, value);
  return map;
}
