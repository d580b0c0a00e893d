import { KestrixElementError } from './elementError.ts';
import { getElementState } from './registry.ts';
import { isSlotRelocationAllowed } from './slots.ts';

/**
 * Whether a node may be put into this element. What renders an element placed its slot nodes where they belong, and
 * code of the page that inserts them again would tear them out.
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
 * What a node can be put in front of in this element. Renderers go by the slot nodes as they put them there, and the
 * element may have taken these elsewhere.
 */
export function findPlace(parent: Element, before: Node | null): Node | null {
  if (!before || before.parentNode === parent) return before;
  const state = getElementState(parent);
  return state?.getSlotMap() && state.getSlotSet().has(before) ? null : before;
}
