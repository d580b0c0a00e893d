import type { ComponentChildren } from 'preact';

/** Argument of the function that renders an item. */
export interface ItemContext<Item> {
  readonly index: number;
  readonly data: Item;
}

interface Props<Item> {
  readonly items: readonly Item[];
  readonly children: (context: ItemContext<Item>) => ComponentChildren;
}

/** Renders each item, without an element around them. */
export function Collection<Item>({ items, children }: Props<Item>) {
  return <>{items.map((data, index) => children({ index, data }))}</>;
}
