import type { DataProvider, FetchByKeysResults, MutationDetail } from 'kxs/kxdataprovider';
import type { ItemContext } from 'vdom-components/selectMultiple';

export type Keys = ReadonlySet<unknown>;
export type Items = ReadonlyMap<unknown, ItemContext>;

/** Selected keys and selected rows. Null if nothing is selected, never an empty collection. */
export interface Selection {
  readonly value: Keys | null;
  readonly valueItems: Items | null;
}

/** Applications can set anything as a value. Anything but a set counts as empty. */
export const hasKeys = (value: unknown): value is Keys => value instanceof Set && value.size > 0;
export const hasItems = (items: Items | null | undefined): items is Items => !!items && items.size > 0;

export const findMissingKeys = (value: Keys, items: Items | null): Keys =>
  new Set([...value].filter((key) => !items?.has(key)));

/**
 * Returns the selected rows in the order of their keys. Throws if a row is neither in `knownItems` nor in
 * `fetchedRows`.
 */
export function collectItems(
  value: Keys,
  knownItems: Items | null,
  fetchedRows?: FetchByKeysResults['results'],
): Items {
  return new Map(Array.from(value, (key) => [key, knownItems?.get(key) ?? contextOf(key, fetchedRows)]));
}

function contextOf(key: unknown, fetchedRows: FetchByKeysResults['results'] | undefined): ItemContext {
  const item = fetchedRows?.get(key);
  if (!item) throw new Error(`kx-c-select-multiple: could not fetch data for key ${key}`);
  return { key, data: item.data, metadata: item.metadata ?? { key } };
}

/**
 * Returns the items that a field shows as selected. Rows that weren't or couldn't be fetched are included with only
 * their key, so that the user's next change doesn't deselect them.
 */
export function contextsOf(value: Keys | null, knownItems: Items | null): readonly ItemContext[] | undefined {
  if (!hasKeys(value)) return undefined;
  return Array.from(value, (key) => knownItems?.get(key) ?? { key, data: undefined, metadata: { key } });
}

/** Returns the keys of the items. If `value` contains the same keys in the same order, returns `value` itself. */
export function keysOf(items: Items, value: Keys | null): Keys {
  const keys = [...items.keys()];
  const before = hasKeys(value) ? [...value] : [];
  const isSame = keys.length === before.length && keys.every((key, index) => key === before[index]);
  return isSame && value ? value : new Set(keys);
}

interface Change {
  /** Selected keys that remain. */
  readonly value: Keys | null;
  /** Selected keys of removed rows. */
  readonly removed: readonly unknown[];
  /** Selected rows without the changed ones, which must be fetched again. Undefined if no selected row has changed. */
  readonly unchanged?: Items | null;
}

/** Returns the effect of a mutation event on a selection. Undefined if no selected row was removed or changed. */
export function applyMutation(
  { value, valueItems }: Selection,
  { remove, add, update }: MutationDetail,
): Change | undefined {
  if (!hasKeys(value)) return undefined;
  // A row that only moves is both removed and added.
  const removed = [...(remove?.keys ?? [])].filter((key) => value.has(key) && !add?.keys.has(key));
  const remaining = new Set(value);
  for (const key of removed) remaining.delete(key);
  const updated = [...(update?.keys ?? [])].filter((key) => remaining.has(key) && valueItems?.has(key));
  if (removed.length === 0 && updated.length === 0) return undefined;
  const change = { value: remaining.size > 0 ? remaining : null, removed };
  if (updated.length === 0) return change;
  const unchanged = new Map(valueItems);
  for (const key of updated) unchanged.delete(key);
  return { ...change, unchanged: unchanged.size > 0 ? unchanged : null };
}

export type RowSource = Pick<DataProvider, 'fetchByKeys'>;
