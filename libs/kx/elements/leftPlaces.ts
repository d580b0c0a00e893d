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

/**
 * What shows in this parent where a node of the page belongs: the node itself, the place that it left, or the cell that a
 * component gave it there. Undefined for a node that is elsewhere altogether, such as an open popup.
 */
export function standInOf(node: ChildNode, parent: Node | null): ChildNode | undefined {
  if (node.parentNode === parent) return node;
  const place = places.get(node);
  if (place?.parentNode === parent) return place;
  let cell = node.parentElement;
  while (cell && cell.parentNode !== parent) cell = cell.parentElement;
  return cell ?? undefined;
}
