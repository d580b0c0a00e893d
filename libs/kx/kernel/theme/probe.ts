/**
 * Adds an element with a marker class, to read its styles. It can be in the head, where elements have styles but are
 * never rendered.
 */
export function appendProbe(marker: string): HTMLElement {
  const probe = document.createElement('meta');
  probe.className = marker;
  document.head.append(probe);
  return probe;
}

export function fontFamilyOf(element: Element): string {
  return getComputedStyle(element).fontFamily;
}
