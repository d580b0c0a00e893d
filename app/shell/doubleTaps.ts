import { Runtime } from 'vkcore';

/**
 * Maximum time in milliseconds and distance in pixels between the taps of a double tap. Only for touch: browsers
 * themselves detect the double clicks of a mouse.
 */
const doubleTap = { time: 500, distance: 40 };

/** Position and time of a tap. */
type Tap = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;

const belongTogether = (one: Tap, other: Tap) =>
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
  #lastTap: Tap | undefined;

  constructor({ ended }: Runtime) {
    const options = { signal: ended, capture: true };
    document.addEventListener(
      'pointerdown',
      ({ pointerType }) => {
        this.#isTouch = pointerType === 'touch';
      },
      options,
    );
    document.addEventListener('click', (event) => this.#handleClick(event), options);
  }

  #handleClick(event: MouseEvent): void {
    const isNear =
      event.detail > 0 && this.#isTouch && this.#lastTap !== undefined && belongTogether(this.#lastTap, event);
    this.isSecond = event.detail > 1 || isNear;
    this.#lastTap = event;
    if (!this.isSecond) this.count++;
  }
}

/** Whether the current click is the second of a double tap. On a switch, it would take back the first one. */
export const isSecondTap = (): boolean => Runtime.current.get(DoubleTaps).isSecond;
