import { Constants } from '../constants/index.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { localRecords, stopPriming } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { demoModeStateUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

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

/** Leaves the demonstration, with all that belonged to it. */
export async function exitDemoMode(): Promise<void> {
  if (!isInDemoMode()) return;
  await AppCacheManager.getInstance().flushAll();
  WebStoreFactory.getLocalStore().set(Constants.IN_DEMO_MODE, 'false');
  MetadataProviderFactory.release();
  store.dispatch(demoModeStateUpdate(false));
}
