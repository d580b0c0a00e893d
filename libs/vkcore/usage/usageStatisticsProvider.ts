import { isOnDevice } from '../device/device.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { UsageArchiveFileWriter, UsageFileWriter } from './recordFiles.ts';
import { UsageLogStore } from './recordStores.ts';
import type { UsageAction } from './usageAction.ts';
import { UsageInfoProvider } from './usageInfoProvider.ts';

/** The log of actions on business objects. */
export class UsageStatisticsProvider extends UsageInfoProvider {
  constructor(runtime: Runtime) {
    super(runtime, {
      name: 'usage',
      lastSyncKey: 'last_usage_sync',
      log: isOnDevice() ? new UsageFileWriter() : new UsageLogStore(),
      archive: () => new UsageArchiveFileWriter(),
    });
  }

  static getInstance(): UsageStatisticsProvider {
    return Runtime.current.get(UsageStatisticsProvider);
  }

  /** `view` is one of the constants such as `LIST_VIEW`. */
  logObjectUsage(objectName: string | undefined, view: string, usageAction: UsageAction): void {
    this.add(() => ({
      timestamp: new Date().toISOString(),
      objectName,
      view,
      usageAction,
      isOffline: isOffline(),
    }));
  }

  /**
   * Logs an action of the state store that reported a failure. Leaves out its message, which could contain data of
   * records.
   */
  logFailedAction(type: string, errorCode: string | undefined): void {
    this.add(() => ({ timestamp: new Date().toISOString(), failedAction: type, errorCode }));
  }

  checkUsageLogSync(): Promise<void> {
    return this.syncWhenDue();
  }
}
