/** On each layer, with the id of what keeps the place of its popup. */
export const surrogateMark = 'data-kx-surrogate-id';
export const layerSelector = `[${surrogateMark}]`;

export const containerId = '__kx_zorder_container';

/** The element that holds all layers, as long as there are any. */
export function findDefaultLayer(): HTMLElement | null {
  return document.getElementById(containerId);
}

export function isLayer(node: Node | null | undefined): node is HTMLElement {
  return node instanceof HTMLElement && node.hasAttribute(surrogateMark);
}
