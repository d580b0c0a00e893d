import type { ListItem } from './listItems.ts';

export const isInside = (item: ListItem, group: ListItem | undefined): boolean =>
  item.parent !== undefined && (item.parent === group || isInside(item.parent, group));

/**
 * Returns the next item, or the previous one if the next is outside this item's group. Ignores items that are also
 * being removed.
 */
export function findNeighbour(
  shown: readonly ListItem[],
  item: ListItem,
  isBeingRemoved: (item: ListItem) => boolean,
): ListItem | undefined {
  const { next, previous } = findNearest(shown, item, isBeingRemoved);
  const leavesGroup =
    item.parent && next && !isInside(next, item.parent) && previous && isInside(previous, item.parent);
  return leavesGroup ? previous : (next ?? previous);
}

/** Returns the nearest focusable items on both sides that aren't being removed. */
export function findNearest(
  shown: readonly ListItem[],
  item: ListItem,
  isBeingRemoved: (item: ListItem) => boolean = () => false,
): { readonly next: ListItem | undefined; readonly previous: ListItem | undefined } {
  const at = shown.indexOf(item);
  const isCandidate = (each: ListItem) => each.isFocusable && !isBeingRemoved(each);
  return {
    next: shown.slice(at + 1).find(isCandidate),
    previous: shown.slice(0, Math.max(at, 0)).findLast(isCandidate),
  };
}
