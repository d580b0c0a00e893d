import { AppCacheManager } from '../definition/appCacheManager.ts';
import { localRecords, stopPriming } from '../definition/hooks.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { inTime } from '../runtime/wait.ts';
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

/** Milliseconds. Nobody who wants to leave should wait longer for what only their company reads. */
const patience = 15_000;

async function uploadLogs(): Promise<void> {
  const uploads = Promise.all([
    attempt('Failed to call usage syncToServer() ', () => UsageStatisticsProvider.getInstance().syncToServer()),
    attempt('Failed to call userAction syncToServer() ', () =>
      UserActionStatisticsProvider.getInstance().syncToServer(),
    ),
    attempt('Failed to call performanceLog syncToServer() ', () =>
      PerformanceLogSyncProvider.getInstance().syncToServer(),
    ),
  ]);
  await inTime(uploads, patience, Runtime.current.ended);
}

/**
 * Before a user leaves: brings to the server what it lacks, then removes the user's data. Writes that it does not get
 * now stay, and are sent when their owner comes back.
 */
export async function syncAndFlushAll(): Promise<void> {
  await stopPriming.current();
  if (DeviceInfoProvider.getInstance().isOnline()) {
    await attempt('Failed to send waiting writes ', () => localRecords.current.sendWaitingWrites());
    await uploadLogs();
  }
  await AppCacheManager.getInstance().flushAll();
}
