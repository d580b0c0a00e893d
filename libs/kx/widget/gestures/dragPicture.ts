/** What is seen under the finger, and how far the finger is from its corner. */
export interface DragPicture {
  readonly element: HTMLElement;
  readonly corner: { readonly x: number; readonly y: number };
}

const leftOut = ['id', 'name', 'slot', 'draggable', 'tabindex', 'autofocus'];

/**
 * Copies what an element looks like, wherever the copy stands. Custom elements become plain ones, since their copies would begin to
 * work, without the data that theirs have.
 */
export function copyLooks(element: Element): HTMLElement {
  const isPlain = !element.localName.includes('-');
  const shallow = isPlain ? element.cloneNode(false) : document.createElement('span');
  const copy = shallow instanceof HTMLElement ? shallow : document.createElement('span');
  copy.className = element.className;
  for (const name of leftOut) copy.removeAttribute(name);
  const style = getComputedStyle(element);
  for (const name of style) copy.style.setProperty(name, style.getPropertyValue(name));
  // What lies below the picture has to hear of the pointer.
  Object.assign(copy.style, { animation: 'none', transition: 'none', pointerEvents: '' });
  for (const node of element.childNodes) {
    const isDrawing = node instanceof SVGElement;
    copy.append(node instanceof Element && !isDrawing ? copyLooks(node) : node.cloneNode(true));
  }
  return copy;
}
