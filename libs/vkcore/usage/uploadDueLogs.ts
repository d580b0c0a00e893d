import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { PerformanceLogSyncProvider } from './performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from './userActionStatisticsProvider.ts';

/** Never rejects. A log that fails is uploaded next time, and doesn't hold up the others. */
export async function uploadDueLogs(): Promise<void> {
  const uploads = [
    UsageStatisticsProvider.getInstance().checkUsageLogSync(),
    UserActionStatisticsProvider.getInstance().checkUserActionLogSync(),
    PerformanceLogSyncProvider.getInstance().checkPerformanceLogSync(),
  ];
  for (const upload of await Promise.allSettled(uploads)) {
    if (upload.status === 'rejected') VKCoreLogger.getLogger().error('Failed to upload a log: ', upload.reason);
  }
}
