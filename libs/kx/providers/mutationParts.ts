import type { AdditionPart, MutationDetail } from './events.ts';
import { setOfKeys } from './keys/collections.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';

/** Returns the part with only the wanted rows. Undefined if there are none. */
export function filterPart<Part extends AdditionPart>(
  part: Part | null | undefined,
  accepts: (key: unknown, index: number) => boolean,
): Part | undefined {
  if (!part) return undefined;
  const keys = [...part.keys];
  const accepted = keys.map(accepts);
  if (!accepted.includes(false)) return keys.length > 0 ? part : undefined;
  if (!accepted.includes(true)) return undefined;
  const lists = Object.entries(part).map(([name, list]) => [
    name,
    Array.isArray(list) ? list.filter((_entry, index) => accepted[index]) : list,
  ]);
  return { ...part, ...Object.fromEntries(lists), keys: setOfKeys(keys.filter((_key, index) => accepted[index])) };
}

/** Returns the keys of the rows that a change has removed, without those that have only moved. */
export function findRemovedKeys({ remove, add }: MutationDetail): readonly unknown[] {
  const added = new KeyAwareSet(add?.keys);
  return [...(remove?.keys ?? [])].filter((key) => !added.has(key));
}
