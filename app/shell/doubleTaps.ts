import type { Runtime } from 'vkcore';

/**
 * Maximum time in milliseconds and distance in pixels between the taps of a double tap. Browsers detect double clicks
 * of mice.
 */
const doubleTap = { time: 400, distance: 40 };

/** Position and time of a tap. */
type Place = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;

const belongTogether = (one: Place, other: Place) =>
  other.timeStamp - one.timeStamp < doubleTap.time &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) < doubleTap.distance;

/** Detects the second tap of a double tap, which must not hit an element that the first one has opened. */
export class DoubleTaps {
  /** Number of taps so far. A double tap counts as one. */
  count = 0;
  /**
   * Whether the current click is the second of a double tap. Never true for keyboards and screen readers, which have no
   * pointer.
   */
  isSecond = false;

  #isTouch = false;
  #last: Place | undefined;

  constructor({ ended }: Runtime) {
    const options = { signal: ended, capture: true };
    document.addEventListener(
      'pointerdown',
      ({ pointerType }) => {
        this.#isTouch = pointerType === 'touch';
      },
      options,
    );
    document.addEventListener('click', (event) => this.#take(event), options);
  }

  #take(event: MouseEvent): void {
    const isNear = event.detail > 0 && this.#isTouch && this.#last !== undefined && belongTogether(this.#last, event);
    this.isSecond = event.detail > 1 || isNear;
    this.#last = event;
    if (!this.isSecond) this.count++;
  }
}
