/*
 * Remembers the latest touchstart and hands it to the callback if the touchend follows within the
 * threshold. Moving or cancelling the touch forgets it, so that touchend reports nothing.
 */
import { PRESS_HOLD_THRESHOLD } from '../kernel/dom/recentInput.ts';

/** Detects short touches without movement, and reports the event that started them. */
export class TouchTapDetector {
  readonly #ended = new AbortController();
  #start: TouchEvent | undefined;

  constructor(onTap: (start: TouchEvent) => void) {
    // Capturing on the document sees touches even if an element stops their propagation. Passive
    // listeners don't hold up scrolling.
    const options = { capture: true, passive: true, signal: this.#ended.signal };
    const reset = () => {
      this.#start = undefined;
    };
    document.addEventListener(
      'touchstart',
      (event) => {
        this.#start = event;
      },
      options,
    );
    document.addEventListener('touchmove', reset, options);
    document.addEventListener('touchcancel', reset, options);
    document.addEventListener(
      'touchend',
      (event) => {
        const start = this.#start;
        reset();
        if (start && event.timeStamp - start.timeStamp < PRESS_HOLD_THRESHOLD) onTap(start);
      },
      options,
    );
  }

  destroy(): void {
    this.#ended.abort();
  }
}
