/**
 * Adds and removes single ids in attributes that hold a list separated by whitespace. Both
 * exported functions parse the current list and write only if it changes, so other ids keep their
 * order. Removing the last id removes the attribute, too.
 */
function setIds(element: Element, attribute: string, ids: readonly string[]): void {
  if (ids.length > 0) element.setAttribute(attribute, ids.join(' '));
  else element.removeAttribute(attribute);
}

const idsOf = (element: Element, attribute: string): readonly string[] =>
  element.getAttribute(attribute)?.match(/\S+/g) ?? [];

/** Adds an id to an attribute that refers to other elements, such as "aria-describedby". */
export function addIdReference(element: Element, attribute: string, id: string): void {
  const ids = idsOf(element, attribute);
  if (!ids.includes(id)) setIds(element, attribute, [...ids, id]);
}

export function removeIdReference(element: Element, attribute: string, id: string): void {
  const ids = idsOf(element, attribute);
  const others = ids.filter((other) => other !== id);
  if (others.length < ids.length) setIds(element, attribute, others);
}
