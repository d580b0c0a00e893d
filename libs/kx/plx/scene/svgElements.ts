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
 * Writes an attribute, or removes it if there is no value. Also removes it if the value equals `initial`. Don't pass
 * `initial` for attributes that elements inherit from their parents, such as the stroke width.
 */
export function setAttribute(element: Element, name: string, value: AttributeValue, initial?: string | number): void {
  if (value === undefined || value === null || value === initial) element.removeAttribute(name);
  else element.setAttribute(name, String(value));
}

export function setAttributes(element: Element, values: Readonly<Record<string, AttributeValue>>): void {
  for (const [name, value] of Object.entries(values)) setAttribute(element, name, value);
}

/** Creates an element with attributes. Attributes without a value are omitted. */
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

/** Moves attributes to another element. Missing ones are skipped. */
export function transferAttributes(from: Element, to: Element, names: readonly string[]): void {
  for (const name of names) {
    const value = from.getAttribute(name);
    if (value === null) continue;
    from.removeAttribute(name);
    to.setAttribute(name, value);
  }
}

export const urlOf = (id: string) => `url(#${id})`;
