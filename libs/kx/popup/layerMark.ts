/** Attribute of each layer. It contains the ID of the surrogate that keeps the popup's place in the page. */
export const surrogateMark = 'data-kx-surrogate-id';
export const layerSelector = `[${surrogateMark}]`;

export const containerId = '__kx_zorder_container';

/** Returns the element that contains all layers. Null if there are no layers. */
export function findDefaultLayer(): HTMLElement | null {
  return document.getElementById(containerId);
}

export function isLayer(node: Node | null | undefined): node is HTMLElement {
  return node instanceof HTMLElement && node.hasAttribute(surrogateMark);
}
