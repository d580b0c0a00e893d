/** Focuses an element that usually can't have the focus. The Tab key and screen readers then continue from there. */
export function focusRegion(region: HTMLElement): void {
  if (!region.hasAttribute('tabindex')) {
    region.tabIndex = -1;
    region.addEventListener('blur', () => region.removeAttribute('tabindex'), { once: true });
  }
  // Bypasses the `focus` method of framework elements, which would focus a control inside.
  HTMLElement.prototype.focus.call(region, { preventScroll: true });
}
