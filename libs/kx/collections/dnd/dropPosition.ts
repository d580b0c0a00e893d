/** Place of a drop relative to an item: next to it, after its last child, or before its first child. */
export type DropPosition = 'before' | 'after' | 'inside' | 'first';

/**
 * Returns the drop position for a pointer on a tree node. The upper quarter means before the node. The lower quarter
 * means after it or, if its children are visible, before the first child. `offset` is the distance from the upper edge.
 */
export function findPlaceInNode(offset: number, height: number, isExpanded: boolean): DropPosition {
  if (offset < height * 0.25) return 'before';
  if (offset <= height * 0.75) return 'inside';
  return isExpanded ? 'first' : 'after';
}

/** Returns the nearer side of an item. Cards are next to each other, and rows below each other. */
export function findNearerSide(
  { left, top, width, height }: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
  { clientX, clientY }: { readonly clientX: number; readonly clientY: number },
  flow: 'down' | 'ltr' | 'rtl',
): 'before' | 'after' {
  if (flow === 'down') return clientY < top + height / 2 ? 'before' : 'after';
  return clientX < left + width / 2 === (flow === 'ltr') ? 'before' : 'after';
}
