/** A button in a page that is drawn again when the user comes back to it. It may have another name by then. */
export interface FocusPlace {
  /** The pack element around it, and which of its kind that is. */
  readonly element: string;
  readonly index: number;
  /** Which button of that element. */
  readonly button: number;
}

/** Undefined for a text field: to give it the focus would bring up a phone's keyboard. */
export function findFocusPlace(page: Element, { target }: Event): FocusPlace | undefined {
  const element = target instanceof HTMLButtonElement && target.closest('.kx-vkm-component');
  if (!element) return undefined;
  return {
    element: element.localName,
    index: [...page.querySelectorAll(element.localName)].indexOf(element),
    button: [...element.querySelectorAll('button')].indexOf(target),
  };
}

/** Gives the focus back to a button once it is there, unless the user has begun something else by then. */
export function returnFocus(page: Element, { element, index, button }: FocusPlace, signal: AbortSignal): void {
  const observer = new MutationObserver(() => {
    const { activeElement } = document;
    if (page.contains(activeElement)) observer.disconnect();
    // Something in front of the page may have it.
    if (!activeElement?.contains(page)) return;
    page.querySelectorAll(element)[index]?.querySelectorAll('button')[button]?.focus({ preventScroll: true });
  });
  observer.observe(page, { subtree: true, childList: true, attributeFilter: ['class', 'inert'] });
  const stop = () => observer.disconnect();
  for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, stop, { once: true, signal });
  signal.addEventListener('abort', stop);
}
