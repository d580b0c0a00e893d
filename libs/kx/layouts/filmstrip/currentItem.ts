import { isValidIdentifier } from '../../kernel/dom/domUtils.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';

/** The item that a film strip keeps in view. */
export interface CurrentItem {
  readonly id?: string | undefined;
  readonly index?: number | undefined;
}

type Items = readonly Element[];

/** Accepts an item, or only its id or index. Null for other values. */
export function toCurrentItem(value: unknown): CurrentItem | null {
  if (typeof value === 'string') return { id: value };
  if (typeof value === 'number') return { index: value };
  if (!isPlainRecord(value)) return null;
  const { id, index } = value;
  return {
    ...(typeof id === 'string' && { id }),
    ...(typeof index === 'number' && { index }),
  };
}

/** Returns the index of the item that has this id or contains the element with it, or -1. */
function indexOfId(items: Items, id: string | undefined): number {
  if (!id) return -1;
  const selector = `#${CSS.escape(id)}`;
  return items.findIndex((item) => item.id === id || item.querySelector(selector) !== null);
}

/** Returns the index of an item: by its id, or the stored index if no item has this id. -1 if there is no item. */
export function indexOfItem(items: Items, item: CurrentItem | null): number {
  const indexWithId = indexOfId(items, item?.id);
  return indexWithId >= 0 ? indexWithId : Math.min(item?.index ?? -1, items.length - 1);
}

/** Throws if the item doesn't exist. Accepts any item while there are none yet. */
export function checkCurrentItem(items: Items, item: CurrentItem | null): void {
  if (!item || items.length === 0) return;
  const { id = '', index = 0 } = item;
  const idExists = !isValidIdentifier(id) || indexOfId(items, id) >= 0;
  if (idExists && index >= 0 && index < items.length) return;
  const text = JSON.stringify(item);
  throw new Error(`Kestrix FilmStrip: Value of 'currentItem' property is invalid. No such item exists: ${text}`);
}
