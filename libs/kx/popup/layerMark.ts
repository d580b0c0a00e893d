/** On each layer, with the id of what keeps the place of its popup. */
export const surrogateMark = 'data-kx-surrogate-id';
export const layerSelector = `[${surrogateMark}]`;

export function isLayer(node: Node | null | undefined): node is HTMLElement {
  return node instanceof HTMLElement && node.hasAttribute(surrogateMark);
}
