import { Hook } from '../kernel/hooks.ts';

/** Returns the element for the popups of a component, which depends on the component's position in the page. */
export const layerHost = new Hook<(element: Element) => Element>((element) => element.ownerDocument.body);

/** Lets an open layer of a component respond to a phone's back button, until the returned function is called. */
export const backButton = new Hook<(leave: () => void) => () => void>(() => () => {});

/**
 * Called when a component shows or hides a part of the page, so that the elements inside can measure themselves again.
 */
export const subtrees = new Hook({
  subtreeShown(_node: Node): void {},
  subtreeHidden(_node: Node): void {},
});
