/** Describes a button, to find it again after its page has been rebuilt. */
export interface FocusPlace {
  /** Tag name of the component or list item that contains the button, and its index among those in the page. */
  readonly element: string;
  readonly index: number;
  /** Label of the button. Still identifies the button if others have been added. */
  readonly name: string;
  /**
   * Description of the button, such as the section to which it adds a record. Identifies the button even if its section
   * has moved.
   */
  readonly description?: string | undefined;
  /**
   * Index of the button in the element. Used if the label has changed, for example because it contains the user's
   * choice.
   */
  readonly button: number;
}

const nameOf = (button: HTMLButtonElement) => button.ariaLabel || (button.textContent ?? '').trim();
const descriptionOf = (button: HTMLButtonElement) => button.getAttribute('aria-description') ?? undefined;

/** Maximum number of frames in which an existing button has to become visible. */
const maxFrames = 300;

/** Undefined for text fields, since focusing them would open a phone's keyboard. */
export function findFocusPlace(page: Element, { target }: Event): FocusPlace | undefined {
  const element = target instanceof HTMLButtonElement && target.closest('.kx-vkm-component, li');
  if (!element) return undefined;
  return {
    element: element.localName,
    index: [...page.querySelectorAll(element.localName)].indexOf(element),
    name: nameOf(target),
    description: descriptionOf(target),
    button: [...element.querySelectorAll('button')].indexOf(target),
  };
}

/** Focuses a button as soon as it's visible, unless the user does something else first. */
export function returnFocus(page: Element, place: FocusPlace, signal: AbortSignal): void {
  let frame = 0;
  let frames = 0;
  const find = () => {
    const described = place.description ? [...page.querySelectorAll('button')] : [];
    const buttons = [...(page.querySelectorAll(place.element)[place.index]?.querySelectorAll('button') ?? [])];
    return (
      described.find((button) => nameOf(button) === place.name && descriptionOf(button) === place.description) ??
      buttons.find((button) => nameOf(button) === place.name) ??
      buttons[place.button]
    );
  };
  const observer = new MutationObserver(() => check());
  const stop = () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
  const check = () => {
    cancelAnimationFrame(frame);
    const found = find();
    // Doesn't take the focus from a dialog or menu in front of the page.
    if (found && document.activeElement?.contains(page)) found.focus({ preventScroll: true });
    if (page.contains(document.activeElement)) stop();
    // The button can't be focused until it's visible.
    else if (found && ++frames < maxFrames) frame = requestAnimationFrame(check);
  };
  observer.observe(page, { subtree: true, childList: true });
  check();
  for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, stop, { once: true, signal });
  signal.addEventListener('abort', stop);
}

/**
 * Moves the focus to the next entry when the focused one is removed, for example because its record was deleted. If only
 * the focused button is removed, moves the focus to another one in the same entry, or to the end of the list before it.
 */
export function keepFocusInLists(page: HTMLElement, signal: AbortSignal): void {
  let last: { readonly button: Element; readonly entry: Element; readonly place: FocusPlace } | undefined;
  const remember = (event: Event) => {
    const { target: button } = event;
    const place = findFocusPlace(page, event);
    const entry = place && button instanceof Element && button.closest(place.element);
    last = entry ? { button, entry, place } : undefined;
  };
  const findEndOfListBefore = (entry: Element) =>
    [...page.querySelectorAll<HTMLElement>('li button')].findLast(
      (button) => (button.compareDocumentPosition(entry) & Node.DOCUMENT_POSITION_FOLLOWING) > 0,
    );
  const observer = new MutationObserver(() => {
    if (!last || last.button.isConnected) return;
    const { entry, place } = last;
    last = undefined;
    const remaining = [...page.querySelectorAll(place.element)];
    const index = entry.isConnected ? remaining.indexOf(entry) : Math.min(place.index, remaining.length - 1);
    // The entry may have fewer buttons.
    const button = Math.min(place.button, (remaining[index]?.querySelectorAll('button').length ?? 0) - 1);
    if (button >= 0) returnFocus(page, { ...place, index, button }, signal);
    else if (document.activeElement?.contains(page)) {
      const next = (entry.isConnected && findEndOfListBefore(entry)) || (page.querySelector('h1') ?? page);
      next.focus({ preventScroll: true });
    }
  });
  page.addEventListener('focusin', remember, { signal });
  observer.observe(page, { subtree: true, childList: true });
  signal.addEventListener('abort', () => observer.disconnect());
}
