import { equals } from '../../kernel/keyUtils.ts';
import type { AdditionPart } from '../../providers/events.ts';
import { type KeySet, KeySetUtils } from '../../providers/keys/keySet.ts';

export function _indexOfKey(keys: readonly unknown[], key: unknown): number {
  return keys.findIndex((each) => equals(each, key));
}

export function containsKey(keys: readonly unknown[], key: unknown): boolean {
  return _indexOfKey(keys, key) >= 0;
}

/** Whether two sets list the same keys in the same order. */
export function areKeySetsEqual(first: KeySet, second: KeySet): boolean {
  if (first === second) return true;
  if (first.isAddAll() !== second.isAddAll()) return false;
  const [keys, others] = [KeySetUtils.toArray(first), KeySetUtils.toArray(second)];
  return keys.length === others.length && keys.every((key, index) => equals(key, others[index]));
}

/** Inserts the added keys at the places that the event gives. Appends keys at the end only with `mayAppend`. */
export function getAddEventKeysResult<Key>(keys: readonly Key[], detail: AdditionPart<Key>, mayAppend: boolean): Key[] {
  const added = [...detail.keys];
  const neighbours = detail.addBeforeKeys ?? detail.afterKeys;
  if (neighbours?.length === added.length) {
    return placeBesideKeys(keys, added, neighbours, { isAfter: !detail.addBeforeKeys, mayAppend });
  }
  if (detail.indexes?.length === added.length) return placeAtIndexes(keys, added, detail.indexes, mayAppend);
  return mayAppend ? [...keys, ...added] : [...keys];
}

/**
 * Inserts keys beside their neighbors. A neighbor can be another added key, so keys without a neighbor so far are tried
 * again after the others.
 */
function placeBesideKeys<Key>(
  keys: readonly Key[],
  added: readonly Key[],
  neighbours: readonly (Key | null)[],
  { isAfter, mayAppend }: { readonly isAfter: boolean; readonly mayAppend: boolean },
): Key[] {
  const result = [...keys];
  let pending = added.map((key, at) => ({ key, neighbour: neighbours[at] ?? null })).reverse();
  for (let previousCount = -1; previousCount !== pending.length; ) {
    previousCount = pending.length;
    pending = pending.filter(({ key, neighbour }) => {
      if (containsKey(result, key)) return true;
      const at = neighbour === null ? -1 : _indexOfKey(result, neighbour);
      if (at >= 0) result.splice(isAfter ? at + 1 : at, 0, key);
      else if (neighbour === null && mayAppend) result.push(key);
      else return true;
      return false;
    });
  }
  return result;
}

function placeAtIndexes<Key>(
  keys: readonly Key[],
  added: readonly Key[],
  indexes: readonly number[],
  mayAppend: boolean,
): Key[] {
  const result = [...keys];
  const insertions = added
    .map((key, at) => ({ key, index: indexes[at] ?? result.length }))
    .filter(({ key }) => !containsKey(keys, key))
    .sort((first, second) => first.index - second.index);
  for (const { key, index } of insertions) {
    if (index < result.length || (index === result.length && mayAppend)) result.splice(index, 0, key);
  }
  return result;
}
