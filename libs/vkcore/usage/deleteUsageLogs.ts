import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { PerformanceLogSyncProvider } from './performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from './userActionStatisticsProvider.ts';

/**
 * Deletes logs that haven't been uploaded yet. Otherwise they'd be uploaded under the next user's name, or to another
 * company. Never rejects.
 */
export async function deleteUsageLogs(): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  for (const provider of [UsageStatisticsProvider, UserActionStatisticsProvider, PerformanceLogSyncProvider]) {
    await provider
      .getInstance()
      .forget()
      .catch((error: unknown) => logger.error('Failed to delete a usage log: ', error));
  }
}
