import type { Runtime } from 'vkcore';

/** Milliseconds and pixels between two taps of a finger that belong together. Mice count their clicks themselves. */
const doubleTap = { time: 400, distance: 40 };

/** Where and when a finger left the page. */
type Place = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;

const belongTogether = (one: Place, other: Place) =>
  other.timeStamp - one.timeStamp < doubleTap.time &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) < doubleTap.distance;

/** Tells the second tap of two, which must not meet what the first one has brought. */
export class DoubleTaps {
  /** The taps so far, of which a second one does not count. */
  count = 0;
  /** Of the click that is under way. Keys and readers press buttons without a pointer, and never twice. */
  isSecond = false;

  #isFinger = false;
  #last: Place | undefined;

  constructor({ ended }: Runtime) {
    const options = { signal: ended, capture: true };
    document.addEventListener(
      'pointerdown',
      ({ pointerType }) => {
        this.#isFinger = pointerType === 'touch';
      },
      options,
    );
    document.addEventListener('click', (event) => this.#take(event), options);
  }

  #take(event: MouseEvent): void {
    const isNear = event.detail > 0 && this.#isFinger && this.#last !== undefined && belongTogether(this.#last, event);
    this.isSecond = event.detail > 1 || isNear;
    this.#last = event;
    if (!this.isSecond) this.count++;
  }
}
