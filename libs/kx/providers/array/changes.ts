import type { Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { longestIncreasingSubsequence } from './longestIncreasingSubsequence.ts';

export interface ChangedSpan {
  readonly start: number;
  readonly beforeEnd: number;
  readonly afterEnd: number;
}

/** Returns the part between the common start and the common end of two lists. */
export function changedSpan(before: readonly unknown[], after: readonly unknown[]): ChangedSpan {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let commonEndLength = 0;
  while (
    commonEndLength < shorter - start &&
    before[before.length - 1 - commonEndLength] === after[after.length - 1 - commonEndLength]
  )
    commonEndLength++;
  return { start, beforeEnd: before.length - commonEndLength, afterEnd: after.length - commonEndLength };
}

interface PlacedItem<Key, Row> {
  readonly item: Item<Key, Row>;
  readonly position: number;
  /** Key of the next row. Null at the end. */
  readonly nextKey: Key | null;
  /** Key of the parent row in a tree. Null at the top. */
  readonly parentKey?: Key | null;
}

/**
 * Changes that turn one list into another. Rows that have moved are both removed and added. As few rows as possible are
 * moved.
 */
export interface ListChanges<Key, Row> {
  /** Removed rows, with their positions in the old list. */
  readonly removed: readonly PlacedItem<Key, Row>[];
  readonly added: readonly PlacedItem<Key, Row>[];
  /** Rows that haven't moved, but were changed. */
  readonly updated: readonly PlacedItem<Key, Row>[];
  /** True if the lists have no row in common, unless both are empty. */
  readonly hasNoCommonRow: boolean;
}

function placedItems<Key, Row>(
  items: readonly Item<Key, Row>[],
  start: number,
  end: number,
): readonly PlacedItem<Key, Row>[] {
  return items.slice(start, end).map((item, index) => {
    const position = start + index;
    return { item, position, nextKey: items[position + 1]?.metadata.key ?? null };
  });
}

export function hasOtherData(before: Item, after: Item): boolean {
  return before.data !== after.data;
}

export function changesBetween<Key, Row>(
  before: readonly Item<Key, Row>[],
  after: readonly Item<Key, Row>[],
  isUpdated: (before: Item<Key, Row>, after: Item<Key, Row>) => boolean = hasOtherData,
): ListChanges<Key, Row> {
  const { start, beforeEnd, afterEnd } = changedSpan(before, after);
  const old = placedItems(before, start, beforeEnd);
  const current = placedItems(after, start, afterEnd);
  const oldByKey = mapOfKeys(old.map((entry) => [entry.item.metadata.key, entry]));
  const common = current.flatMap((entry) => {
    const match = oldByKey.get(entry.item.metadata.key);
    return match ? [{ old: match, current: entry }] : [];
  });
  const inOrder = longestIncreasingSubsequence(common.map((pair) => pair.old.position));
  const stayed = common.filter((_pair, index) => inOrder.has(index));
  const stayedOld = new Set(stayed.map((pair) => pair.old));
  const stayedCurrent = new Set(stayed.map((pair) => pair.current));
  return {
    removed: old.filter((entry) => !stayedOld.has(entry)),
    added: current.filter((entry) => !stayedCurrent.has(entry)),
    updated: stayed.filter((pair) => isUpdated(pair.old.item, pair.current.item)).map((pair) => pair.current),
    hasNoCommonRow:
      stayed.length === 0 &&
      old.length + current.length > 0 &&
      old.length === before.length &&
      current.length === after.length,
  };
}

function partOf<Key, Row>(entries: readonly PlacedItem<Key, Row>[]) {
  const parentKeys = entries.flatMap(({ parentKey }) => (parentKey === undefined ? [] : [parentKey]));
  return {
    keys: setOfKeys(entries.map(({ item }) => item.metadata.key)),
    data: entries.map(({ item }) => item.data),
    metadata: entries.map(({ item }) => item.metadata),
    indexes: entries.map(({ position }) => position),
    ...(parentKeys.length > 0 && { parentKeys }),
  };
}

/** Returns undefined if several rows share a key, since events can't describe this. */
export function mutationOf<Key, Row>({
  removed,
  added,
  updated,
}: Omit<ListChanges<Key, Row>, 'hasNoCommonRow'>): MutationDetail<Key, Row> | undefined {
  const [remove, add, update] = [partOf(removed), partOf(added), partOf(updated)];
  if ([remove, add, update].some(({ keys, data }) => keys.size !== data.length)) return undefined;
  return {
    ...(removed.length > 0 && { remove }),
    ...(added.length > 0 && { add: { ...add, addBeforeKeys: added.map(({ nextKey }) => nextKey) } }),
    ...(updated.length > 0 && { update }),
  };
}

/**
 * Like `mutationOf`. Marks the removal of rows that still exist, for example on another page, so that they stay selected.
 * If others were deleted by the same change, reports them separately.
 */
export function mutationsOf<Key, Row>(
  changes: ListChanges<Key, Row>,
  stillExists: (key: Key) => boolean,
): readonly MutationDetail<Key, Row>[] | undefined {
  const detail = mutationOf(changes);
  const { remove, add } = detail ?? {};
  const lost = changes.removed.filter(({ item }) => !add?.keys.has(item.metadata.key));
  const hidden = lost.filter(({ item }) => stillExists(item.metadata.key));
  if (!detail || !remove || hidden.length === 0) return detail && [detail];
  if (hidden.length === lost.length) return [{ ...detail, remove: { ...remove, transient: true } }];
  const others = changes.removed.flatMap((row) => {
    const hiddenBefore = hidden.filter(({ position }) => position < row.position).length;
    return hidden.includes(row) ? [] : [{ ...row, position: row.position - hiddenBefore }];
  });
  const first = mutationOf({ removed: hidden, added: [], updated: [] });
  const second = mutationOf({ ...changes, removed: others });
  return first?.remove && second ? [{ remove: { ...first.remove, transient: true } }, second] : [detail];
}

/** Returns the offset at which a consumer continues in the changed list without missing or repeating a row. */
export function offsetAfterChange<Key, Row>(
  offset: number,
  before: readonly Item<Key, Row>[],
  after: readonly Item<Key, Row>[],
): number {
  const { removed, added, hasNoCommonRow } = changesBetween(before, after);
  if (hasNoCommonRow) return 0;
  const offsetWithoutRemoved = offset - removed.filter(({ position }) => position < offset).length;
  return added.reduce((end, { position }) => (position < end ? end + 1 : end), offsetWithoutRemoved);
}
