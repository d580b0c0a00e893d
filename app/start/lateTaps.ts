import type { Runtime } from 'vkcore';
import { VkRouter } from '../shell/router.ts';

const pageModule = 'main > kx-module';

/**
 * Keeps the second tap of a double tap from the screens when the first has led the user away. It would meet the screen that
 * is just going, or a button of the next one: two taps on "Add" in a picker would also leave the form that the picker
 * belongs to, with all that the user has typed there.
 */
export function ignoreLateTaps(runtime: Runtime): void {
  const options = { signal: runtime.ended, capture: true };
  const router = runtime.get(VkRouter);
  /** Where the first tap found the user. */
  let tappedState = '';

  document.addEventListener(
    'click',
    (event) => {
      const isFirst = event.detail < 2;
      const current = router.getCurrentStateId();
      if (isFirst) tappedState = current;
      if (!(event.target instanceof Element) || !event.target.closest(pageModule)) return;
      if (!router.isLeaving && (isFirst || tappedState === current)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    options,
  );
}
