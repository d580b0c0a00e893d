import { getSlotAssignment } from '../../elements/slots.ts';

/** The element of this tag inside a custom element. A new one takes in all that the page put there for no slot. */
export function getInnerElement(element: HTMLElement, tag: string): HTMLElement {
  const first = [...element.children].find((child) => !getSlotAssignment(child));
  const inner = first instanceof HTMLElement && first.localName === tag ? first : makeInnerElement(element, tag);
  inner.setAttribute('data-kx-internal', '');
  return inner;
}

function makeInnerElement(element: HTMLElement, tag: string): HTMLElement {
  const inner = element.ownerDocument.createElement(tag);
  inner.append(...[...element.childNodes].filter((node) => !getSlotAssignment(node)));
  element.append(inner);
  return inner;
}
