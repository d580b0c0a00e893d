import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { PerformanceLogSyncProvider } from './performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from './userActionStatisticsProvider.ts';

/** Never rejects: a log that the server does not take waits for the next time, and the others go all the same. */
export async function uploadDueLogs(): Promise<void> {
  const uploads = [
    UsageStatisticsProvider.getInstance().checkUsageLogSync(),
    UserActionStatisticsProvider.getInstance().checkUserActionLogSync(),
    PerformanceLogSyncProvider.getInstance().checkPerformanceLogSync(),
  ];
  for (const upload of await Promise.allSettled(uploads)) {
    if (upload.status === 'rejected') VKCoreLogger.getLogger().error('A log could not be uploaded: ', upload.reason);
  }
}
