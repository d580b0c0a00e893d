import { KeyAwareSet } from './keyAwareSet.ts';
import { KeyMap } from './keyMap.ts';

function isSimple(key: unknown): boolean {
  return typeof key !== 'object' || key === null;
}

/** For keys that stay as they are: a native set where that serves, being faster. */
export function setOfKeys<Key>(keys: readonly Key[]): Set<Key> {
  return keys.every(isSimple) ? new Set(keys) : new KeyAwareSet(keys);
}

/** For keys that stay as they are: a native map where that serves, being faster. Of equal keys the first one counts. */
export function mapOfKeys<Key, Value>(entries: readonly (readonly [Key, Value])[]): Map<Key, Value> {
  const map: Map<Key, Value> = entries.every(([key]) => isSimple(key)) ? new Map() : new KeyMap();
  for (const [key, value] of entries) if (!map.has(key)) map.set(key, value);
  return map;
}
