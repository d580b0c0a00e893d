import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CoreSession } from '../model/coreSession.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

/** Uploads the logs that are due. Never fails: they wait for the next time. */
export async function handleLogSync(): Promise<void> {
  try {
    const usage = UsageStatisticsProvider.getInstance();
    const userActions = UserActionStatisticsProvider.getInstance();
    const performance = PerformanceLogSyncProvider.getInstance();
    if (CoreSession.current.properties?.logArchiveEnabled) {
      for (const provider of [usage, userActions, performance]) provider.setArchiveEnabled(true);
    }
    await usage.checkUsageLogSync();
    await userActions.checkUserActionLogSync();
    await performance.checkPerformanceLogSync();
  } catch (error) {
    VKCoreLogger.getLogger().error('The logs could not be uploaded: ', error);
  }
}
