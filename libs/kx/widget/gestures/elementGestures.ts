import { GestureRecognizer } from './gestureRecognizer.ts';
import type { Gesture, GestureOptions } from './pointerTrack.ts';
import { touchActionBeside } from './stroke.ts';

/** Tells of a gesture on an element by its name: "tap", "press", "swipe", "panstart", "panmove" or "panend". */
export class RecognizedGestureEvent extends Event {
  constructor(readonly gesture: Gesture) {
    super(gesture.type, { bubbles: true, cancelable: true });
  }
}

export interface ElementGestureOptions extends GestureOptions {
  /** What fingers do beside the gestures, as the style "touch-action" has it. It follows from them when it is not given. */
  readonly touchAction?: string;
}

const attached = new WeakMap<Element, () => void>();

/** Has an element raise events for gestures, unless it does so already. */
export function attachGestures(element: HTMLElement, options: ElementGestureOptions): void {
  if (attached.has(element)) return;
  const { style } = element;
  const { touchAction: before } = style;
  const ways = [options.swipe, options.pan].filter((way) => way !== undefined);
  style.touchAction = options.touchAction ?? touchActionBeside(ways);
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
