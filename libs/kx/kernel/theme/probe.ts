/** Marker classes apply to elements in the head too, which are never drawn. */
export function appendProbe(marker: string): HTMLElement {
  const probe = document.createElement('meta');
  probe.className = marker;
  document.head.append(probe);
  return probe;
}

export function fontFamilyOf(element: Element): string {
  return getComputedStyle(element).fontFamily;
}
