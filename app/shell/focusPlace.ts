/** A button in a page that is drawn again when the user comes back to it. */
export interface FocusPlace {
  /** The pack element or the row around it, and which of its kind that is. */
  readonly element: string;
  readonly index: number;
  /** Other buttons may have joined it by then. */
  readonly name: string;
  /** Which button of that element it is, as what the user has chosen can be part of its name. */
  readonly button: number;
}

const nameOf = (button: HTMLButtonElement) => button.ariaLabel || (button.textContent ?? '').trim();

/** Frames in which a button that is there has to come into sight. */
const patience = 300;

/** Undefined for a text field: to give it the focus would bring up a phone's keyboard. */
export function findFocusPlace(page: Element, { target }: Event): FocusPlace | undefined {
  const element = target instanceof HTMLButtonElement && target.closest('.kx-vkm-component, li');
  if (!element) return undefined;
  return {
    element: element.localName,
    index: [...page.querySelectorAll(element.localName)].indexOf(element),
    name: nameOf(target),
    button: [...element.querySelectorAll('button')].indexOf(target),
  };
}

/** Gives the focus back to a button once it can be seen, unless the user has begun something else by then. */
export function returnFocus(page: Element, place: FocusPlace, signal: AbortSignal): void {
  let frame = 0;
  let frames = 0;
  const find = () => {
    const buttons = [...(page.querySelectorAll(place.element)[place.index]?.querySelectorAll('button') ?? [])];
    return buttons.find((button) => nameOf(button) === place.name) ?? buttons[place.button];
  };
  const observer = new MutationObserver(() => look());
  const stop = () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
  const look = () => {
    cancelAnimationFrame(frame);
    const found = find();
    // Something in front of the page may have it.
    if (found && document.activeElement?.contains(page)) found.focus({ preventScroll: true });
    if (page.contains(document.activeElement)) stop();
    // It may still be on its way in.
    else if (found && ++frames < patience) frame = requestAnimationFrame(look);
  };
  observer.observe(page, { subtree: true, childList: true });
  for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, stop, { once: true, signal });
  signal.addEventListener('abort', stop);
}
