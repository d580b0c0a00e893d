import { AppCacheManager } from '../definition/appCacheManager.ts';
import { localRecords, stopPriming } from '../definition/hooks.ts';
import { isOnline } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { withTimeLimit } from '../runtime/wait.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

async function attempt(errorMessage: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(errorMessage, error);
  }
}

/**
 * Timeout of log uploads, in milliseconds. Only the company reads the logs, so users shouldn't have to wait for them.
 */
const logUploadTimeout = 15_000;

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
  await withTimeLimit(uploads, logUploadTimeout, Runtime.current.ended);
}

/**
 * Sends pending writes and logs when a user signs out, then removes the user's data. Writes that can't be sent are
 * stored, and sent when the user returns.
 */
export async function syncAndFlushAll(): Promise<void> {
  await stopPriming.current();
  if (isOnline()) {
    await attempt('Failed to send pending writes: ', () => localRecords.current.sendPendingWrites());
    await uploadLogs();
  }
  await AppCacheManager.getInstance().flushAll();
}
