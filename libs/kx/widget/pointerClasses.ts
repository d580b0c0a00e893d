import { recentTouchEnd } from '../kernel/dom/recentInput.ts';

export interface PointerClassOptions {
  readonly element: HTMLElement;
  /** Called after each change of the class, with the type of the event that caused it. */
  readonly afterToggle?: (eventType: string) => void;
}

/** Element on which the mouse button was pressed, until it is released. */
let pressedElement: Element | null = null;

function press(element: Element): void {
  pressedElement = element;
  const forget = () => {
    pressedElement = null;
  };
  document.addEventListener('mouseup', forget, { capture: true, once: true });
}

/** Whether an event comes directly from the user. After a touch, browsers also send mouse events. */
const comesFromUser = ({ type }: Event) => type === 'touchstart' || !recentTouchEnd();

type Changes = Readonly<Record<string, (event: Event) => boolean | undefined>>;

/** Adds a class to an element or removes it, depending on the event. */
function toggleByEvents(name: string, { element, afterToggle }: PointerClassOptions, changes: Changes): () => void {
  const ended = new AbortController();
  const listener = (event: Event) => {
    const isOn = changes[event.type]?.(event);
    if (isOn === undefined || (isOn && (element.classList.contains('kx-disabled') || !comesFromUser(event)))) return;
    element.classList.toggle(name, isOn);
    afterToggle?.(event.type);
  };
  for (const type of Object.keys(changes)) {
    element.addEventListener(type, listener, { passive: true, signal: ended.signal });
  }
  return () => {
    ended.abort();
    element.classList.remove(name);
  };
}

/** Adds the class "kx-hover" while the mouse is over an element. Returns a function that ends this. */
export function makeHoverable(options: PointerClassOptions): () => void {
  return toggleByEvents('kx-hover', options, { mouseenter: () => true, mouseleave: () => false });
}

/** Adds the class "kx-active" while an element is pressed. Returns a function that ends this. */
export function makeActiveable(options: PointerClassOptions): () => void {
  const { element } = options;
  // While the button is down, only the element on which it was pressed reacts when the mouse enters or leaves.
  const ifPressed = (isOn: boolean) => () => (pressedElement?.contains(element) ? isOn : undefined);
  return toggleByEvents('kx-active', options, {
    touchstart: () => true,
    touchend: () => false,
    touchcancel: () => false,
    mousedown: () => {
      press(element);
      return true;
    },
    mouseenter: ifPressed(true),
    mouseup: () => false,
    mouseleave: ifPressed(false),
  });
}
