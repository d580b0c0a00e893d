import { PRESS_HOLD_THRESHOLD, recentPointer, recentTouchStart } from '../../kernel/dom/recentInput.ts';
import { GestureRecognizer } from './gestureRecognizer.ts';

/** Input device that requested a context menu. */
export type MenuGesture = 'mouse' | 'touch' | 'keyboard';

/** Events for which a menu was already opened. */
const handledEvents = new WeakSet<Event>();

function gestureBehind(event: MouseEvent): MenuGesture {
  // Some browsers don't report the type of pointer.
  const isTouch = event instanceof PointerEvent ? event.pointerType === 'touch' : recentTouchStart();
  if (isTouch) return 'touch';
  // Keys that request the menu also cause a mouse event.
  return recentPointer() ? 'mouse' : 'keyboard';
}

/**
 * Calls back when the user requests a context menu on an element with the right mouse button, a long press or a key. If
 * the callback opens a menu, it must prevent the event's default, so that enclosing elements aren't notified. Returns a
 * function that stops the detection.
 */
export function startDetectContextMenuGesture(
  element: HTMLElement,
  callback: (event: MouseEvent, gesture: MenuGesture) => void,
): () => void {
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  /**
   * Whether the callback was called for this long press. Some systems also send an event for it, before or after it's
   * recognized here.
   */
  let isTouchReported = false;
  let shouldIgnoreClick = false;
  const notify = (event: MouseEvent, gesture: MenuGesture) => {
    if (handledEvents.has(event)) return;
    callback(event, gesture);
    if (event.defaultPrevented) handledEvents.add(event);
  };
  const recognizer = new GestureRecognizer(
    element,
    { press: PRESS_HOLD_THRESHOLD },
    ({ pointerType, originalEvent }) => {
      if (pointerType !== 'touch' || isTouchReported) return;
      isTouchReported = true;
      notify(originalEvent, 'touch');
      shouldIgnoreClick = originalEvent.defaultPrevented;
    },
  );
  const handleTouchEnd = (event: Event) => {
    // Otherwise the browser would click the element that is now below the finger, and close the menu.
    if (shouldIgnoreClick) event.preventDefault();
  };
  element.addEventListener(
    'pointerdown',
    ({ target, pointerType }) => {
      isTouchReported = false;
      shouldIgnoreClick = false;
      // If the target is redrawn during the touch, the events of the touch still go to the old element.
      if (pointerType === 'touch') target?.addEventListener('touchend', handleTouchEnd, { once: true });
    },
    options,
  );
  element.addEventListener('touchend', handleTouchEnd, options);
  element.addEventListener(
    'click',
    (event) => {
      // Ignores the click that follows when the finger that opened the menu is lifted. Clicks from the keyboard have a
      // `detail` of 0.
      if (!shouldIgnoreClick || event.detail === 0) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
  element.addEventListener(
    'contextmenu',
    (event) => {
      const gesture = gestureBehind(event);
      if (gesture === 'touch' && isTouchReported) {
        if (shouldIgnoreClick) event.preventDefault();
        return;
      }
      isTouchReported = gesture === 'touch';
      notify(event, gesture);
    },
    { signal: ended.signal },
  );
  return () => {
    recognizer.destroy();
    ended.abort();
  };
}
