import type { Runtime } from 'vkcore';
import { readZoneOffsets, toLocalIso } from '../shell/formatting/moments.ts';
import { FrontLayer } from '../shell/frontLayer.ts';
import { VkRouter } from '../shell/router.ts';
import type { RouterState } from '../vocabulary/index.ts';

/** Milliseconds between checks while the app is visible. */
const checkInterval = 60_000;

/** Screens without unsaved input that show names of days, times or overdue tasks. The home screen refreshes itself. */
const datedScreens: readonly (RouterState | undefined)[] = [
  'list',
  'calendar',
  'summary',
  'childList',
  'childDetail',
  'activityStreamList',
  'pendingSync',
];

const readDay = () => `${toLocalIso(new Date()).slice(0, 10)} ${readZoneOffsets()}`;

/**
 * Opens the visible screen again on a new day, or in another time zone. Phones keep the app open overnight, and the
 * screen would show yesterday's appointments as today's.
 */
export function reopenOnNewDay(runtime: Runtime): void {
  const { appLife } = runtime.platform;
  let day = readDay();
  const check = () => {
    // Waits until the user has closed the menu, a search or a question.
    if (!appLife.active || day === readDay() || runtime.get(FrontLayer).isOpen) return;
    day = readDay();
    const router = VkRouter.getInstance();
    if (datedScreens.includes(router.getCurrentStateName())) void router.reopen();
  };
  const timer = setInterval(check, checkInterval);
  const unsubscribe = appLife.on('activeChange', check);
  runtime.ended.addEventListener('abort', () => {
    clearInterval(timer);
    unsubscribe();
  });
}
