import { eventListenerPropertyToEventType } from '../elements/attributeNames.ts';

type Listener = (this: Element, event: Event) => unknown;

/** Browser events for which elements have no listener property. */
const furtherEvents: ReadonlySet<string> = new Set([
  'compositionend',
  'compositionstart',
  'compositionupdate',
  'focusin',
  'focusout',
  'touchcancel',
  'touchend',
  'touchmove',
  'touchstart',
]);

function eventTypeOf(element: Element, property: string): string {
  const lowerCase = property.slice(2).toLowerCase();
  const isBrowserEvent = `on${lowerCase}` in element || furtherEvents.has(lowerCase);
  return isBrowserEvent ? lowerCase : eventListenerPropertyToEventType(property);
}

/**
 * Listeners that a component has on its element. For each event type and phase, the element has a single event
 * listener, which calls the component's current one.
 */
export class RootListeners {
  readonly #bubbling: PhaseListeners;
  readonly #capturing: PhaseListeners;

  constructor(private readonly element: Element) {
    this.#bubbling = new PhaseListeners(element, false);
    this.#capturing = new PhaseListeners(element, true);
  }

  /** `property` is the name of the listener's property, such as "onClick" or "onClickCapture". */
  set(property: string, listener: unknown): void {
    const isCapturing = /(?<!Pointer)Capture$/.test(property);
    const phase = isCapturing ? this.#capturing : this.#bubbling;
    phase.set(eventTypeOf(this.element, isCapturing ? property.slice(0, -'Capture'.length) : property), listener);
  }
}

const isListener = (value: unknown): value is Listener => typeof value === 'function';

class PhaseListeners implements EventListenerObject {
  readonly #listeners = new Map<string, Listener>();

  constructor(
    private readonly element: Element,
    private readonly isCapturing: boolean,
  ) {}

  set(type: string, listener: unknown): void {
    if (isListener(listener)) {
      this.#listeners.set(type, listener);
      // Adding the same listener again has no effect.
      this.element.addEventListener(type, this, this.isCapturing);
    } else {
      this.#listeners.delete(type);
      this.element.removeEventListener(type, this, this.isCapturing);
    }
  }

  handleEvent(event: Event): void {
    this.#listeners.get(event.type)?.call(this.element, event);
  }
}
