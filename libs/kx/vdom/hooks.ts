import { Hook } from '../kernel/hooks.ts';

/** The element for the popups of a component, which the code that opens popups chooses by where the component stands. */
export const layerHost = new Hook<(element: Element) => Element>((element) => element.ownerDocument.body);

/** Lets an open layer of a component hear the back button of a phone, and returns a function that ends it. */
export const backButton = new Hook<(leave: () => void) => () => void>(() => () => {});

/** Called for parts of the page that a component shows and hides, so that what is in there can measure itself again. */
export const subtrees = new Hook({
  subtreeShown(_node: Node): void {},
  subtreeHidden(_node: Node): void {},
});
