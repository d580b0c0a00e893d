import { isOnDevice } from '../device/device.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { UsageArchiveFileWriter, UsageFileWriter } from './recordFiles.ts';
import { UsageLogStore } from './recordStores.ts';
import type { UsageAction } from './usageAction.ts';
import { UsageInfoProvider } from './usageInfoProvider.ts';

/** The log of what happened to business objects. */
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

  /** The view is one of the constants such as `LIST_VIEW`. */
  logObjectUsage(objectName: string | undefined, view: string, usageAction: UsageAction): void {
    this.add(() => ({
      timestamp: new Date().toISOString(),
      objectName,
      view,
      usageAction,
      isOffline: DeviceInfoProvider.getInstance().isOffline(),
    }));
  }

  /** An action of the state store reported a failure. Its text could tell of records, so it stays out. */
  logFailedAction(type: string, errorCode: string | undefined): void {
    this.add(() => ({ timestamp: new Date().toISOString(), failedAction: type, errorCode }));
  }

  checkUsageLogSync(): Promise<void> {
    return this.syncWhenDue();
  }
}
