import type { FunctionAction } from '../state/store.ts';
import { RecentItemsProvider } from '../usage/recentItemsProvider.ts';
import { uploadDueLogs } from '../usage/uploadDueLogs.ts';
import type { UsageAction } from '../usage/usageAction.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import type { UserAction } from '../usage/userAction.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

/** Notes what happened to records of a type, or of any, in a view such as `LIST_VIEW`. */
export const logObjectUsage =
  (resource: string | undefined, view: string, usageAction: UsageAction): FunctionAction<void> =>
  () =>
    UsageStatisticsProvider.getInstance().logObjectUsage(resource, view, usageAction);

/** Remembers that the user opened a record. */
export const logRecentItem =
  (resource: string, primaryKey: unknown): FunctionAction<Promise<void>> =>
  async () => {
    if (primaryKey) await RecentItemsProvider.getInstance().logRecentItem(resource, String(primaryKey));
  };

export const logUserAction =
  (userAction: UserAction): FunctionAction<void> =>
  () =>
    UserActionStatisticsProvider.getInstance().logUserAction(userAction);

/** Uploads the logs that are due. */
export const checkForLogSync = (): FunctionAction<Promise<void>> => uploadDueLogs;
