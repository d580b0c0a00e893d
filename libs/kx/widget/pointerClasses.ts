import { recentTouchEnd } from '../kernel/dom/recentInput.ts';

export interface PointerClassOptions {
  readonly element: HTMLElement;
  /** Called on each change of the class, with the type of the event behind it. */
  readonly afterToggle?: (eventType: string) => void;
}

/** The element on which the mouse button went down, until it goes up again. */
let pressed: Element | null = null;

function press(element: Element): void {
  pressed = element;
  const forget = () => {
    pressed = null;
  };
  document.addEventListener('mouseup', forget, { capture: true, once: true });
}

/** Touches are followed by mouse events that no mouse sent. */
const comesFromUser = ({ type }: Event) => type === 'touchstart' || !recentTouchEnd();

type Changes = Readonly<Record<string, (event: Event) => boolean | undefined>>;

/** Gives an element the class or takes it away, as the event says. */
function followEvents(name: string, { element, afterToggle }: PointerClassOptions, changes: Changes): () => void {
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

/** Shows by the class "kx-hover" that the mouse is over an element. Returns a function that ends it. */
export function makeHoverable(options: PointerClassOptions): () => void {
  return followEvents('kx-hover', options, { mouseenter: () => true, mouseleave: () => false });
}

/** Shows by the class "kx-active" that an element is pressed. Returns a function that ends it. */
export function makeActiveable(options: PointerClassOptions): () => void {
  const { element } = options;
  // While the button is down, only the element on which it went down comes and goes with the mouse.
  const ifPressed = (isOn: boolean) => () => (pressed?.contains(element) ? isOn : undefined);
  return followEvents('kx-active', options, {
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
