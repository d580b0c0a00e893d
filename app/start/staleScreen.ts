import type { Runtime } from 'vkcore';
import { readZoneOffsets, toLocalIso } from '../shell/formatting/moments.ts';
import { FrontLayer } from '../shell/frontLayer.ts';
import { VkRouter } from '../shell/router.ts';
import type { RouterState } from '../vocabulary/index.ts';

/** Milliseconds between checks for a new day. */
const checkInterval = 60_000;
/** Time in the background after which records may have changed on the server, in milliseconds. */
const longAbsence = 5 * 60_000;

/** Screens that show records, but have no unsaved input. The home screen refreshes itself. */
const recordScreens: readonly (RouterState | undefined)[] = [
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
 * Opens the visible screen again when the user returns to the app after a while, on a new day, or in another time zone.
 * Otherwise, it would show yesterday's appointments as today's, and miss those that a colleague has moved.
 */
export function reopenStaleScreen(runtime: Runtime): void {
  const { appLife } = runtime.platform;
  const router = VkRouter.getInstance();
  let day = readDay();
  let leftAt = Number.POSITIVE_INFINITY;
  let staleId: string | undefined;
  const check = () => {
    if (day !== readDay()) staleId = router.getCurrentStateId();
    day = readDay();
    // Waits until the user has closed the menu, a search or a question.
    if (staleId === undefined || !appLife.active || runtime.get(FrontLayer).isOpen) return;
    const isShown = staleId === router.getCurrentStateId();
    staleId = undefined;
    if (isShown && recordScreens.includes(router.getCurrentStateName())) void router.reopen();
  };
  const followUser = ({ active }: { readonly active: boolean }) => {
    if (active && Date.now() - leftAt > longAbsence) staleId = router.getCurrentStateId();
    leftAt = active ? Number.POSITIVE_INFINITY : Date.now();
    check();
  };
  const timer = setInterval(check, checkInterval);
  const unsubscribe = appLife.on('activeChange', followUser);
  runtime.ended.addEventListener('abort', () => {
    clearInterval(timer);
    unsubscribe();
  });
}
