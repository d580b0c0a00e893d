import { useMemo, useRef, useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import { type ItemContext, isKnown } from './itemContext.ts';

type Items = readonly ItemContext[];

const none: Items = [];

/**
 * The selected items, in their order. What the user chooses counts at once, until the owner says what came of it with other
 * `valueItems`.
 */
export function useChosenItems(
  valueItems: Items | null | undefined,
  data: ListData | null | undefined,
  onCommit: ((change: { readonly value: ReadonlySet<unknown> }) => void) | undefined,
) {
  const [choice, setChoice] = useState<{ readonly from: Items | null | undefined; readonly items: Items }>();
  /** The rows that the user chose. The owner may have to read them again. */
  const seen = useRef<ReadonlyMap<unknown, ItemContext>>(new Map());
  const given = useMemo(
    () => (valueItems ?? none).map((item) => (isKnown(item) ? item : (seen.current.get(item.key) ?? item))),
    [valueItems],
  );
  const items = choice && choice.from === valueItems ? choice.items : given;
  const keys = useMemo<ReadonlySet<unknown>>(() => new Set(items.map(({ key }) => key)), [items]);
  const choose = (value: ReadonlySet<unknown>) => {
    const rows = (data?.data ?? []).map(({ data, metadata }) => ({ key: metadata.key, data, metadata }));
    const known = new Map([...rows, ...items].map((item) => [item.key, item]));
    const chosen = [...value].map((key) => known.get(key) ?? { key, data: undefined, metadata: { key } });
    seen.current = new Map(chosen.map((item) => [item.key, item]));
    setChoice({ from: valueItems, items: chosen });
    onCommit?.({ value });
  };
  return { items, keys, choose };
}
