/** Image shown under the finger during a drag, and the position of the finger in it. */
export interface DragImage {
  readonly element: HTMLElement;
  readonly pointerOffset: { readonly x: number; readonly y: number };
}

const omittedAttributes = ['id', 'name', 'slot', 'draggable', 'tabindex', 'autofocus'];

/**
 * Copies an element with its current appearance, so that the copy looks the same anywhere in the page. Custom elements
 * are replaced by plain ones, because their copies would start to work, but without their data.
 */
export function copyAppearance(element: Element): HTMLElement {
  const isPlain = !element.localName.includes('-');
  const shallow = isPlain ? element.cloneNode(false) : document.createElement('span');
  const copy = shallow instanceof HTMLElement ? shallow : document.createElement('span');
  copy.className = element.className;
  for (const name of omittedAttributes) copy.removeAttribute(name);
  const style = getComputedStyle(element);
  for (const name of style) copy.style.setProperty(name, style.getPropertyValue(name));
  // Clears `pointerEvents`, so that it is inherited from the dragged image. Elements below the image can then receive
  // pointer events.
  Object.assign(copy.style, { animation: 'none', transition: 'none', pointerEvents: '' });
  for (const node of element.childNodes) {
    const isDrawing = node instanceof SVGElement;
    copy.append(node instanceof Element && !isDrawing ? copyAppearance(node) : node.cloneNode(true));
  }
  return copy;
}
