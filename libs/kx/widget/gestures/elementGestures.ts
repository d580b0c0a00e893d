import { GestureRecognizer } from './gestureRecognizer.ts';
import type { Gesture, GestureOptions } from './pointerTrack.ts';
import { getTouchAction } from './stroke.ts';

/** Reports a gesture on an element. Its type is "tap", "press", "swipe", "panstart", "panmove" or "panend". */
export class RecognizedGestureEvent extends Event {
  constructor(readonly gesture: Gesture) {
    super(gesture.type, { bubbles: true, cancelable: true });
  }
}

export interface ElementGestureOptions extends GestureOptions {
  /**
   * Value for the style "touch-action", which defines the gestures that the browser still handles. By default, it is
   * derived from the options.
   */
  readonly touchAction?: string;
}

const attached = new WeakMap<Element, () => void>();

/** Makes an element fire events for gestures. Does nothing if it already does. */
export function attachGestures(element: HTMLElement, options: ElementGestureOptions): void {
  if (attached.has(element)) return;
  const { style } = element;
  const { touchAction: before } = style;
  const directions = [options.swipe, options.pan].filter((direction) => direction !== undefined);
  style.touchAction = options.touchAction ?? getTouchAction(directions);
  const recognizer = new GestureRecognizer(element, options, (gesture) =>
    element.dispatchEvent(new RecognizedGestureEvent(gesture)),
  );
  attached.set(element, () => {
    recognizer.destroy();
    style.touchAction = before;
  });
}

export function detachGestures(element: Element): void {
  attached.get(element)?.();
  attached.delete(element);
}
