import type { DataProvider, FetchByKeysResults, MutationDetail } from 'kxs/kxdataprovider';
import type { ItemContext } from 'vdom-components/selectMultiple';

export type Keys = ReadonlySet<unknown>;
export type Items = ReadonlyMap<unknown, ItemContext>;

/** What is selected, by key and as rows. Null for nothing, never an empty collection. */
export interface Selection {
  readonly value: Keys | null;
  readonly valueItems: Items | null;
}

/** Pages may set anything as a value. What is no set holds no keys. */
export const holdsKeys = (value: unknown): value is Keys => value instanceof Set && value.size > 0;
export const holdsItems = (items: Items | null | undefined): items is Items => !!items && items.size > 0;

export const findUnknown = (value: Keys, items: Items | null): Keys =>
  new Set([...value].filter((key) => !items?.has(key)));

/** The selected rows in the order of their keys. Fails when one of them is neither known nor among those found. */
export function collectItems(value: Keys, known: Items | null, found?: FetchByKeysResults['results']): Items {
  return new Map(Array.from(value, (key) => [key, known?.get(key) ?? contextOf(key, found)]));
}

function contextOf(key: unknown, found: FetchByKeysResults['results'] | undefined): ItemContext {
  const item = found?.get(key);
  if (!item) throw new Error(`kx-c-select-multiple: could not fetch data for key ${key}`);
  return { key, data: item.data, metadata: item.metadata ?? { key } };
}

/**
 * What a field shows as selected. A row that nobody has read, or could read, stands there by its key alone: if it were
 * missing, the next choice of the user would drop it.
 */
export function contextsOf(value: Keys | null, known: Items | null): readonly ItemContext[] | undefined {
  if (!holdsKeys(value)) return undefined;
  return Array.from(value, (key) => known?.get(key) ?? { key, data: undefined, metadata: { key } });
}

/** The keys of some rows, or the value itself where it has the same ones in the same order. */
export function keysOf(items: Items, value: Keys | null): Keys {
  const keys = [...items.keys()];
  const before = holdsKeys(value) ? [...value] : [];
  const isSame = keys.length === before.length && keys.every((key, index) => key === before[index]);
  return isSame && value ? value : new Set(keys);
}

interface Change {
  /** The selected keys that are left. */
  readonly value: Keys | null;
  /** The selected keys of rows that are gone. */
  readonly removed: readonly unknown[];
  /** Selected rows that have changed have to be fetched again. These are the others. */
  readonly unchanged?: Items | null;
}

/** What becomes of a selection when rows of the provider go or change. Undefined when none of them is selected. */
export function applyMutation(
  { value, valueItems }: Selection,
  { remove, add, update }: MutationDetail,
): Change | undefined {
  if (!holdsKeys(value)) return undefined;
  // A row that only moves goes and comes.
  const removed = [...(remove?.keys ?? [])].filter((key) => value.has(key) && !add?.keys.has(key));
  const left = new Set(value);
  for (const key of removed) left.delete(key);
  const updated = [...(update?.keys ?? [])].filter((key) => left.has(key) && valueItems?.has(key));
  if (removed.length === 0 && updated.length === 0) return undefined;
  const change = { value: left.size > 0 ? left : null, removed };
  if (updated.length === 0) return change;
  const unchanged = new Map(valueItems);
  for (const key of updated) unchanged.delete(key);
  return { ...change, unchanged: unchanged.size > 0 ? unchanged : null };
}

export type RowSource = Pick<DataProvider, 'fetchByKeys'>;
