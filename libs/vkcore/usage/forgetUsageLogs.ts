import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { PerformanceLogSyncProvider } from './performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from './userActionStatisticsProvider.ts';

/** Drops what no server has got yet: it would go out under the next user's name, or to another company. Never fails. */
export async function forgetUsageLogs(): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  for (const provider of [UsageStatisticsProvider, UserActionStatisticsProvider, PerformanceLogSyncProvider]) {
    await provider
      .getInstance()
      .forget()
      .catch((error: unknown) => logger.error('A usage log could not be removed: ', error));
  }
}
