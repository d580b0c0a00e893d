/** Moves the focus from a part of the window that closes to the element that had it before. */
export function returnFocus(closing: Element, previous: Element | null | undefined): void {
  if (closing.contains(document.activeElement) && previous instanceof HTMLElement)
    previous.focus({ preventScroll: true });
}
