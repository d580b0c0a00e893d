import { recentPointer } from './recentInput.ts';

type FocusHandler = (element: Element) => void;

export interface FocusableOptions {
  readonly element?: Element;
  /** Whether a focus that comes from the keyboard is highlighted. */
  readonly applyHighlight?: boolean;
  /** Takes over: the caller runs the two for the element that shows the focus, as it gains and loses it. */
  readonly setupHandlers?: (focusIn: FocusHandler, focusOut: FocusHandler) => void;
  /** Called on each change of the classes, with the type of the event behind it. */
  readonly afterToggle?: (eventType: string) => void;
}

/** Shows by classes that an element, or something inside it, has the focus. Returns a function that ends it. */
export function makeFocusable(options: FocusableOptions): () => void {
  const { element, applyHighlight = false, setupHandlers, afterToggle } = options;
  const focusIn: FocusHandler = ({ classList }) => {
    classList.add('kx-focus');
    if (applyHighlight && !recentPointer()) classList.add('kx-focus-highlight');
  };
  const focusOut: FocusHandler = ({ classList }) => classList.remove('kx-focus', 'kx-focus-highlight');
  if (setupHandlers) {
    setupHandlers(focusIn, focusOut);
    return () => {};
  }
  if (!element) return () => {};
  const toggle = ({ type }: Event) => {
    (type === 'focusin' ? focusIn : focusOut)(element);
    afterToggle?.(type);
  };
  element.addEventListener('focusin', toggle);
  element.addEventListener('focusout', toggle);
  return () => {
    element.removeEventListener('focusin', toggle);
    element.removeEventListener('focusout', toggle);
    focusOut(element);
  };
}
