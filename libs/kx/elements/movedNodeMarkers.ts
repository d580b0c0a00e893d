const markers = new WeakMap<Node, ChildNode>();

/**
 * Leaves a comment node in place of a node that a component moves elsewhere within its element. Lists in the page's
 * view insert new rows before the comment node.
 */
export function leaveMarker(node: ChildNode): Comment {
  const marker = document.createComment('moved');
  node.before(marker);
  markers.set(node, marker);
  return marker;
}

/**
 * Returns the child of `parent` that represents the node: the node itself, the comment left in its place, or the child
 * that contains it. Undefined if the node is somewhere else, such as in an open popup.
 */
export function findRepresentative(node: ChildNode, parent: Node | null): ChildNode | undefined {
  if (node.parentNode === parent) return node;
  const marker = markers.get(node);
  if (marker?.parentNode === parent) return marker;
  let ancestor = node.parentElement;
  while (ancestor && ancestor.parentNode !== parent) ancestor = ancestor.parentElement;
  return ancestor ?? undefined;
}
