import { KestrixElementError } from './elementError.ts';
import { getElementState } from './registry.ts';
import { isSlotRelocationAllowed } from './slots.ts';

/**
 * Whether a node may be inserted into this element. The element's component has already placed the slot nodes where
 * they belong, and renderers that insert them again would move them away.
 */
export function canRelocateNode(parent: Element, node: Node): boolean {
  const state = getElementState(parent);
  if (!state?.getSlotMap() || isSlotRelocationAllowed()) return true;
  if (!state.isPostCreateCallbackOrComplete() || !state.getSlotSet().has(node)) return true;
  if (parent.hasAttribute('data-kx-vdom')) {
    const name = node instanceof Element ? node.localName : node.nodeName;
    throw new KestrixElementError(parent, `${name} cannot be relocated as a child of this element.`);
  }
  return state.getBindingProviderType() !== 'vdom';
}

/**
 * Returns the child to insert a node before. Null if `before` is a slot node that the element has moved elsewhere,
 * although renderers still expect it here.
 */
export function findNextSibling(parent: Element, before: Node | null): Node | null {
  if (!before || before.parentNode === parent) return before;
  const state = getElementState(parent);
  return state?.getSlotMap() && state.getSlotSet().has(before) ? null : before;
}
