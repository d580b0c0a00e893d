import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { FunctionAction } from '../state/store.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { RecentItemsProvider } from '../usage/recentItemsProvider.ts';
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

/** Uploads the logs that are due. Never rejects: what the server does not take waits for the next time. */
export const checkForLogSync = (): FunctionAction<Promise<void>> => async () => {
  const uploads = [
    UsageStatisticsProvider.getInstance().checkUsageLogSync(),
    UserActionStatisticsProvider.getInstance().checkUserActionLogSync(),
    PerformanceLogSyncProvider.getInstance().checkPerformanceLogSync(),
  ];
  for (const upload of await Promise.allSettled(uploads)) {
    if (upload.status === 'rejected') VKCoreLogger.getLogger().error('A log could not be uploaded: ', upload.reason);
  }
};
