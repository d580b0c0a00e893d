import { Hook } from '../kernel/hooks.ts';

/**
 * Returns the element for the popups of a component. The code that opens popups chooses it by the position of the
 * component.
 */
export const layerHost = new Hook<(element: Element) => Element>((element) => element.ownerDocument.body);

/** Lets an open layer of a component respond to a phone's back button. Returns a function that ends this. */
export const backButton = new Hook<(leave: () => void) => () => void>(() => () => {});

/**
 * Called when a component shows or hides a part of the page, so that the elements inside can measure themselves again.
 */
export const subtrees = new Hook({
  subtreeShown(_node: Node): void {},
  subtreeHidden(_node: Node): void {},
});
