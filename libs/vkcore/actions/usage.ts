/*
 * Actions that record what the user does. Each hands its arguments to a singleton provider only
 * when it is dispatched, so creating an action logs nothing.
 */
import { Runtime } from '../runtime/runtime.ts';
import type { FunctionAction } from '../state/store.ts';
import { uploadDueLogs } from '../usage/uploadDueLogs.ts';
import type { UsageAction } from '../usage/usageAction.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import type { UserAction } from '../usage/userAction.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

/** Logs an action on records of one type, or of any, in a view such as `LIST_VIEW`. */
export const logObjectUsage =
  (resource: string | undefined, view: string, usageAction: UsageAction): FunctionAction<void> =>
  () =>
    UsageStatisticsProvider.getInstance().logObjectUsage(resource, view, usageAction);

/** Adds a record to the recently opened ones. */
export const logRecentItem =
  (resource: string, primaryKey: unknown): FunctionAction<Promise<void>> =>
  async () => {
    // Without a usable key (undefined, null, an empty string or 0) nothing is added.
    if (!primaryKey) return;
    // Read before the first await, so that the check below concerns the runtime in which the
    // action began, even if another is current by then.
    const { ended } = Runtime.current;
    const { RecentItemsProvider } = await import('../usage/recentItemsProvider.ts');
    // The runtime can end while the module loads.
    if (ended.aborted) return;
    await RecentItemsProvider.getInstance().logRecentItem(resource, String(primaryKey));
  };

export const logUserAction =
  (userAction: UserAction): FunctionAction<void> =>
  () =>
    UserActionStatisticsProvider.getInstance().logUserAction(userAction);

export const checkForLogSync = (): FunctionAction<Promise<void>> => uploadDueLogs;
