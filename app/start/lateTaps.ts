import type { Runtime } from 'vkcore';
import { VkRouter } from '../shell/router.ts';

const pageModule = 'main > kx-module';

/** Milliseconds and pixels between two taps of a finger that belong together. Mice count their clicks themselves. */
const doubleTap = { time: 400, distance: 40 };

/** Where and when a finger left the page. */
type Place = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;

const belongTogether = (one: Place, other: Place) =>
  other.timeStamp - one.timeStamp < doubleTap.time &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) < doubleTap.distance;

/**
 * Keeps taps from the screens that were meant for another one: those that began before the screen was there, and the second
 * of a double tap when the first has led the user away. They would meet the screen that is just going, or a button of the
 * next one: two taps on "Add" in a picker would also leave the form that the picker belongs to, with all that the user has
 * typed there.
 */
export function ignoreLateTaps(runtime: Runtime): void {
  const options = { signal: runtime.ended, capture: true };
  const router = runtime.get(VkRouter);
  let shownViews = 0;
  /** Another one as soon as the user sees another screen, or the same for another record. */
  const look = () => `${shownViews} ${router.isOnTheWay ? '' : router.getCurrentStateId()}`;
  /** What the user saw when they touched the page. */
  let touchedLook: string | undefined;
  let isFinger = false;
  let lastTap: Place | undefined;
  /** Where the first tap found the user. */
  let tappedState = '';

  document.addEventListener(
    'kxViewConnected',
    ({ target }) => {
      if (target instanceof Element && target.matches(pageModule)) shownViews++;
    },
    options,
  );
  document.addEventListener(
    'pointerdown',
    ({ pointerType }) => {
      touchedLook = look();
      isFinger = pointerType === 'touch';
    },
    options,
  );
  document.addEventListener(
    'click',
    (event) => {
      // Keys and readers press buttons without a pointer.
      const isTap = event.detail > 0;
      const isLate = isTap && touchedLook !== undefined && touchedLook !== look();
      const isSecond =
        event.detail > 1 || (isTap && isFinger && lastTap !== undefined && belongTogether(lastTap, event));
      const current = router.getCurrentStateId();
      touchedLook = undefined;
      lastTap = event;
      if (!isSecond) tappedState = current;
      if (!(event.target instanceof Element) || !event.target.closest(pageModule)) return;
      if (!router.isLeaving && !isLate && tappedState === current) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
}
