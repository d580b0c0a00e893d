export const SVG_NS = 'http://www.w3.org/2000/svg';

export type AttributeValue = string | number | boolean | null | undefined;

export function createElement<Tag extends keyof SVGElementTagNameMap>(tag: Tag, id?: string): SVGElementTagNameMap[Tag];
export function createElement(tag: string, id?: string): SVGElement;
export function createElement(tag: string, id?: string): SVGElement {
  const element = document.createElementNS(SVG_NS, tag);
  if (id) element.id = id;
  return element;
}

/**
 * Writes an attribute, or removes it for no value. A value equal to `initial` is left out as well: give none for what children
 * take over from the elements around them, such as the width of a stroke.
 */
export function setAttribute(element: Element, name: string, value: AttributeValue, initial?: string | number): void {
  if (value === undefined || value === null || value === initial) element.removeAttribute(name);
  else element.setAttribute(name, String(value));
}

export function setAttributes(element: Element, values: Readonly<Record<string, AttributeValue>>): void {
  for (const [name, value] of Object.entries(values)) setAttribute(element, name, value);
}

/** An element with attributes. Those without a value are left out. */
export function createWith<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  values: Readonly<Record<string, AttributeValue>>,
): SVGElementTagNameMap[Tag] {
  const element = createElement(tag);
  for (const [name, value] of Object.entries(values)) {
    if (value !== undefined && value !== null) element.setAttribute(name, String(value));
  }
  return element;
}

/** Moves those that are set. */
export function transferAttributes(from: Element, to: Element, names: readonly string[]): void {
  for (const name of names) {
    const value = from.getAttribute(name);
    if (value === null) continue;
    from.removeAttribute(name);
    to.setAttribute(name, value);
  }
}

export const urlOf = (id: string) => `url(#${id})`;
