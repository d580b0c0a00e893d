import { isValidIdentifier } from '../../kernel/dom/domUtils.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';

/** The item that a film strip keeps in view. */
export interface CurrentItem {
  readonly id?: string | undefined;
  readonly index?: number | undefined;
}

type Items = readonly Element[];

/** An id or an index alone will do. */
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

/** The index of the item that has this id, or has something with it inside. */
function indexOfId(items: Items, id: string | undefined): number {
  if (!id) return -1;
  const selector = `#${CSS.escape(id)}`;
  return items.findIndex((item) => item.id === id || item.querySelector(selector) !== null);
}

/** An item that is gone leaves its place to the one that has it now. -1 when there is none. */
export function indexOfItem(items: Items, item: CurrentItem | null): number {
  const known = indexOfId(items, item?.id);
  return known >= 0 ? known : Math.min(item?.index ?? -1, items.length - 1);
}

/** Fails for an item that does not exist, as far as there are any yet. */
export function checkCurrentItem(items: Items, item: CurrentItem | null): void {
  if (!item || items.length === 0) return;
  const { id = '', index = 0 } = item;
  const isKnown = !isValidIdentifier(id) || indexOfId(items, id) >= 0;
  if (isKnown && index >= 0 && index < items.length) return;
  const text = JSON.stringify(item);
  throw new Error(`Kestrix FilmStrip: Value of 'currentItem' property is invalid. No such item exists: ${text}`);
}
