/*
 * Configures a usage log for user actions and hands it to the base class, whose add and
 * syncWhenDue do the work. Callers fetch the instance from the current runtime.
 */
import { isOnDevice } from '../device/device.ts';
import { Runtime } from '../runtime/runtime.ts';
import { UserActionArchiveFileWriter, UserActionFileWriter } from './recordFiles.ts';
import { UserActionLogStore } from './recordStores.ts';
import { UsageInfoProvider } from './usageInfoProvider.ts';
import type { UserAction } from './userAction.ts';

/** The log of the user's gestures. */
export class UserActionStatisticsProvider extends UsageInfoProvider {
  constructor(runtime: Runtime) {
    // On a device the log goes to files, elsewhere to a log store; this is decided once, at
    // construction.
    super(runtime, {
      name: 'userAction',
      lastSyncKey: 'last_userAction_sync',
      log: isOnDevice() ? new UserActionFileWriter() : new UserActionLogStore(),
      archive: () => new UserActionArchiveFileWriter(),
    });
  }

  static getInstance(): UserActionStatisticsProvider {
    return Runtime.current.get(UserActionStatisticsProvider);
  }

  logUserAction(userAction: UserAction): void {
    this.add(() => userAction);
  }

  checkUserActionLogSync(): Promise<void> {
    return this.syncWhenDue();
  }
}
