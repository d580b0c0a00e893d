import type { Runtime } from 'vkcore';
import { DoubleTaps } from '../shell/doubleTaps.ts';
import { VkRouter } from '../shell/router.ts';

const pageModule = 'main > kx-module';

/**
 * Ignores taps that were meant for another screen: taps that began before the current screen appeared, and the second
 * tap of a double tap whose first one has opened another screen. They would hit the screen that is closing, or a button
 * of the next one. For example, a double tap on "Add" in a picker would also leave the form behind the picker, and
 * discard everything that the user has typed there.
 */
export function ignoreLateTaps(runtime: Runtime): void {
  const options = { signal: runtime.ended, capture: true };
  const router = runtime.get(VkRouter);
  // Created before the listener below, so that it has already counted each click.
  const taps = runtime.get(DoubleTaps);
  let shownViews = 0;
  /** Changes as soon as the user sees another screen, or the same screen for another record. */
  const getState = () => `${shownViews} ${router.isLoadingScreen ? '' : router.getCurrentStateId()}`;
  /** Result of `getState` when the user touched the page. */
  let touchedState: string | undefined;
  /** State that was shown at the first tap. */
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
      touchedState = getState();
    },
    options,
  );
  document.addEventListener(
    'click',
    (event) => {
      // Keyboards and screen readers press buttons without a pointer.
      const isTap = event.detail > 0;
      const isLate = isTap && touchedState !== undefined && touchedState !== getState();
      const current = router.getCurrentStateId();
      touchedState = undefined;
      if (!taps.isSecond) tappedState = current;
      if (!(event.target instanceof Element) || !event.target.closest(pageModule)) return;
      if (!router.isLeaving && !isLate && tappedState === current) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
}
