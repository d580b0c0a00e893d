import { eventListenerPropertyToEventType } from '../elements/attributeNames.ts';

type Listener = (this: Element, event: Event) => unknown;

/** Events of browsers for which elements have no property of their own. */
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

function typeOf(element: Element, property: string): string {
  const lowerCase = property.slice(2).toLowerCase();
  const isOfBrowser = `on${lowerCase}` in element || furtherEvents.has(lowerCase);
  return isOfBrowser ? lowerCase : eventListenerPropertyToEventType(property);
}

/** The listeners that a component has on its element. One object stands for all of a phase, whatever they change to. */
export class RootListeners {
  readonly #bubbling: PhaseListeners;
  readonly #capturing: PhaseListeners;

  constructor(private readonly element: Element) {
    this.#bubbling = new PhaseListeners(element, false);
    this.#capturing = new PhaseListeners(element, true);
  }

  /** `property` is the name that a listener has among the properties, such as "onClick" or "onClickCapture". */
  set(property: string, listener: unknown): void {
    const isCapturing = /(?<!Pointer)Capture$/.test(property);
    const phase = isCapturing ? this.#capturing : this.#bubbling;
    phase.set(typeOf(this.element, isCapturing ? property.slice(0, -'Capture'.length) : property), listener);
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
      // A second time it changes nothing.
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
