/** Returns the position of an element in an item, as the index of each child on the way there. */
export function pathTo(item: Element, target: Element): readonly number[] {
  const { parentElement } = target;
  if (target === item || !parentElement) return [];
  return [...pathTo(item, parentElement), [...parentElement.children].indexOf(target)];
}

/** Returns the element in a position of an item. Undefined if there is none. */
export function findAt(item: Element, path: readonly number[]): Element | undefined {
  return path.reduce<Element | undefined>((element, index) => element?.children[index], item);
}

/**
 * Returns an element of an item or, if the item was drawn again, the element in the same position. Undefined if there is
 * none.
 */
export function findRedrawn(item: Element, target: Element, path: readonly number[]): Element | undefined {
  if (item.contains(target)) return target;
  const found = findAt(item, path);
  return found?.localName === target.localName ? found : undefined;
}
