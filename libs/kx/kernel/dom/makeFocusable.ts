import { recentPointer } from './recentInput.ts';

type FocusHandler = (element: Element) => void;

export interface FocusableOptions {
  readonly element?: Element;
  /** Whether to highlight a focus that comes from the keyboard. */
  readonly applyHighlight?: boolean;
  /**
   * Replaces the built-in listeners. The caller must call the two handlers when the element that shows the focus gains
   * or loses it.
   */
  readonly setupHandlers?: (focusIn: FocusHandler, focusOut: FocusHandler) => void;
  /** Called after each change of the classes, with the type of the event that caused it. */
  readonly afterToggle?: (eventType: string) => void;
}

/** Adds classes to an element while the focus is on it or inside it. Returns a function that ends this. */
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
