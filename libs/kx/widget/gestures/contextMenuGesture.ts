import { PRESS_HOLD_THRESHOLD, recentPointer, recentTouchStart } from '../../kernel/dom/recentInput.ts';
import { GestureRecognizer } from './gestureRecognizer.ts';

/** What the user asked for a context menu with. */
export type MenuGesture = 'mouse' | 'touch' | 'keyboard';

/** Events for which somebody has opened a menu. */
const answered = new WeakSet<Event>();

function gestureBehind(event: MouseEvent): MenuGesture {
  // Not every browser says which pointer it was.
  const isTouch = event instanceof PointerEvent ? event.pointerType === 'touch' : recentTouchStart();
  if (isTouch) return 'touch';
  // Keys that ask for the menu come as a mouse event, too.
  return recentPointer() ? 'mouse' : 'keyboard';
}

/**
 * Tells when the user asks for a context menu on an element: by the other mouse button, by holding a finger on it, or by
 * a key. A callback that opens one prevents the event's default, and elements around this one are not told. Returns a
 * function that ends it.
 */
export function startDetectContextMenuGesture(
  element: HTMLElement,
  callback: (event: MouseEvent, gesture: MenuGesture) => void,
): () => void {
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  /** Some systems tell of a held finger themselves, sooner or later than it is noticed here. */
  let isTouchTold = false;
  let isClickSpent = false;
  const tell = (event: MouseEvent, gesture: MenuGesture) => {
    if (answered.has(event)) return;
    callback(event, gesture);
    if (event.defaultPrevented) answered.add(event);
  };
  const recognizer = new GestureRecognizer(
    element,
    { press: PRESS_HOLD_THRESHOLD },
    ({ pointerType, originalEvent }) => {
      if (pointerType !== 'touch' || isTouchTold) return;
      isTouchTold = true;
      tell(originalEvent, 'touch');
      isClickSpent = originalEvent.defaultPrevented;
    },
  );
  element.addEventListener(
    'pointerdown',
    () => {
      isTouchTold = false;
      isClickSpent = false;
    },
    options,
  );
  element.addEventListener(
    'touchend',
    (event) => {
      // Otherwise the browser would press what now lies below the finger, and so close the menu.
      if (isClickSpent) event.preventDefault();
    },
    options,
  );
  element.addEventListener(
    'click',
    (event) => {
      // The finger that opened the menu goes up, and presses nothing. Keys click without a pointer.
      if (!isClickSpent || event.detail === 0) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
  element.addEventListener(
    'contextmenu',
    (event) => {
      const gesture = gestureBehind(event);
      if (gesture === 'touch' && isTouchTold) {
        if (isClickSpent) event.preventDefault();
        return;
      }
      isTouchTold = gesture === 'touch';
      tell(event, gesture);
    },
    { signal: ended.signal },
  );
  return () => {
    recognizer.destroy();
    ended.abort();
  };
}
