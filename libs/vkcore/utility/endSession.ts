import { AppCacheManager } from '../definition/appCacheManager.ts';
import { localRecords, stopPriming } from '../definition/hooks.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

async function attempt(failure: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(failure, error);
  }
}

/**
 * Before a user leaves: brings to the server what it lacks, then removes the user's data. Writes that it does not get
 * now stay, and are sent when their owner comes back.
 */
export async function syncAndFlushAll(): Promise<void> {
  await stopPriming.current();
  if (DeviceInfoProvider.getInstance().isOnline()) {
    await attempt('Failed to send waiting writes ', () => localRecords.current.sendWaitingWrites());
    await attempt('Failed to call usage syncToServer() ', () => UsageStatisticsProvider.getInstance().syncToServer());
    await attempt('Failed to call userAction syncToServer() ', () =>
      UserActionStatisticsProvider.getInstance().syncToServer(),
    );
    await attempt('Failed to call performanceLog syncToServer() ', () =>
      PerformanceLogSyncProvider.getInstance().syncToServer(),
    );
  }
  await AppCacheManager.getInstance().flushAll();
}
