import type { AdditionPart } from './events.ts';
import { setOfKeys } from './keys/collections.ts';

/** Returns the part with only the wanted rows. Undefined if there are none. */
export function filterPart<Part extends AdditionPart>(
  part: Part | null | undefined,
  isWanted: (key: unknown, index: number) => boolean,
): Part | undefined {
  if (!part) return undefined;
  const keys = [...part.keys];
  const wanted = keys.map(isWanted);
  if (!wanted.includes(false)) return keys.length > 0 ? part : undefined;
  if (!wanted.includes(true)) return undefined;
  const lists = Object.entries(part).map(([name, list]) => [
    name,
    Array.isArray(list) ? list.filter((_entry, index) => wanted[index]) : list,
  ]);
  return { ...part, ...Object.fromEntries(lists), keys: setOfKeys(keys.filter((_key, index) => wanted[index])) };
}
