import type { ComponentChildren } from 'preact';

/** An item of a collection, as the function gets it that draws it. */
export interface ItemContext<Item> {
  readonly index: number;
  readonly data: Item;
}

interface Props<Item> {
  readonly items: readonly Item[];
  readonly children: (context: ItemContext<Item>) => ComponentChildren;
}

/** Draws each item, with nothing around them. */
export function Collection<Item>({ items, children }: Props<Item>) {
  return <>{items.map((data, index) => children({ index, data }))}</>;
}
