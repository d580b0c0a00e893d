const places = new WeakMap<Node, ChildNode>();

/**
 * Leaves a comment where the page had put a node that a component takes elsewhere in its element. A list in the page's
 * view puts new rows in front of it.
 */
export function leavePlace(node: ChildNode): Comment {
  const place = document.createComment('moved');
  node.before(place);
  places.set(node, place);
  return place;
}

/** The node itself or the place that it left, whichever stands right in this parent. */
export function standInOf(node: ChildNode, parent: Node | null): ChildNode | undefined {
  if (node.parentNode === parent) return node;
  const place = places.get(node);
  return place?.parentNode === parent ? place : undefined;
}
