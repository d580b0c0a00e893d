import type { Runtime } from 'vkcore';
import { DoubleTaps } from '../shell/doubleTaps.ts';
import { VkRouter } from '../shell/router.ts';

const pageModule = 'main > kx-module';

/**
 * Keeps taps from the screens that were meant for another one: those that began before the screen was there, and the second
 * of a double tap when the first has led the user away. They would meet the screen that is just going, or a button of the
 * next one: two taps on "Add" in a picker would also leave the form that the picker belongs to, with all that the user has
 * typed there.
 */
export function ignoreLateTaps(runtime: Runtime): void {
  const options = { signal: runtime.ended, capture: true };
  const router = runtime.get(VkRouter);
  // Listens first, and so knows each click before it comes here.
  const taps = runtime.get(DoubleTaps);
  let shownViews = 0;
  /** Another one as soon as the user sees another screen, or the same for another record. */
  const look = () => `${shownViews} ${router.isOnTheWay ? '' : router.getCurrentStateId()}`;
  /** What the user saw when they touched the page. */
  let touchedLook: string | undefined;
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
    () => {
      touchedLook = look();
    },
    options,
  );
  document.addEventListener(
    'click',
    (event) => {
      // Keys and readers press buttons without a pointer.
      const isTap = event.detail > 0;
      const isLate = isTap && touchedLook !== undefined && touchedLook !== look();
      const current = router.getCurrentStateId();
      touchedLook = undefined;
      if (!taps.isSecond) tappedState = current;
      if (!(event.target instanceof Element) || !event.target.closest(pageModule)) return;
      if (!router.isLeaving && !isLate && tappedState === current) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
}
