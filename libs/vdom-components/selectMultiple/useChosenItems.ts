import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import { type ItemContext, isFetched } from './itemContext.ts';

type Items = readonly ItemContext[];

const none: Items = [];

/**
 * Returns the selected items in their order. The user's choice applies immediately, until the owner passes other
 * `valueItems`.
 */
export function useChosenItems(
  valueItems: Items | null | undefined,
  data: ListData | null | undefined,
  onCommit: ((change: { readonly value: ReadonlySet<unknown> }) => void) | undefined,
) {
  const [choice, setChoice] = useState<{ readonly from: Items | null | undefined; readonly items: Items }>();
  /**
   * Rows that the user has chosen, with their contents. The owner may know only their keys until it has fetched them
   * again.
   */
  const chosenRows = useRef<ReadonlyMap<unknown, ItemContext>>(new Map());
  const itemsOfOwner = useMemo(
    () => (valueItems ?? none).map((item) => (isFetched(item) ? item : (chosenRows.current.get(item.key) ?? item))),
    [valueItems],
  );
  // Otherwise, the choice would be shown again when the owner passes the earlier `valueItems` again, such as null.
  useLayoutEffect(() => setChoice(undefined), [valueItems]);
  const items = choice && choice.from === valueItems ? choice.items : itemsOfOwner;
  const keys = useMemo<ReadonlySet<unknown>>(() => new Set(items.map(({ key }) => key)), [items]);
  const choose = (value: ReadonlySet<unknown>) => {
    const rows = (data?.data ?? []).map(({ data, metadata }) => ({ key: metadata.key, data, metadata }));
    const knownItems = new Map([...rows, ...items].map((item) => [item.key, item]));
    const chosen = [...value].map((key) => knownItems.get(key) ?? { key, data: undefined, metadata: { key } });
    chosenRows.current = new Map(chosen.map((item) => [item.key, item]));
    setChoice({ from: valueItems, items: chosen });
    onCommit?.({ value });
  };
  return { items, keys, choose };
}
