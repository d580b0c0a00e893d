/** Where something lands: beside an item, at the end of those below it, or before the first of them. */
export type DropPosition = 'before' | 'after' | 'inside' | 'first';

/**
 * The place that is meant by a pointer on a node of a tree: its upper quarter is before the node, its lower one behind it, or, where
 * the nodes below are seen, before the first of these. `offset` is measured from the upper edge.
 */
export function findPlaceInNode(offset: number, height: number, isExpanded: boolean): DropPosition {
  if (offset < height * 0.25) return 'before';
  if (offset <= height * 0.75) return 'inside';
  return isExpanded ? 'first' : 'after';
}

/** The nearer side of an item. Cards stand side by side, and rows one below the other. */
export function findNearerSide(
  { left, top, width, height }: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
  { clientX, clientY }: { readonly clientX: number; readonly clientY: number },
  flow: 'down' | 'ltr' | 'rtl',
): 'before' | 'after' {
  if (flow === 'down') return clientY < top + height / 2 ? 'before' : 'after';
  return clientX < left + width / 2 === (flow === 'ltr') ? 'before' : 'after';
}
