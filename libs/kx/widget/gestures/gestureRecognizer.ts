import { type Gesture, type GestureOptions, PointerTrack } from './pointerTrack.ts';

/** Recognizes gestures that start on an element. */
export class GestureRecognizer {
  readonly #ended = new AbortController();
  #track: PointerTrack | undefined;

  constructor(element: HTMLElement, options: GestureOptions, callback: (gesture: Gesture) => void) {
    const listener = (event: PointerEvent) => {
      // A second finger cancels the gesture, because all gestures use only one.
      this.#track?.cancel();
      if (event.isPrimary && event.button === 0) this.#track = new PointerTrack(event, options, callback);
    };
    element.addEventListener('pointerdown', listener, { signal: this.#ended.signal });
  }

  destroy(): void {
    this.#track?.cancel();
    this.#ended.abort();
  }
}
