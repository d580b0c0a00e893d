import { isInDemoMode } from '../../definition/demoMode.ts';
import { isDeferredWriteEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { ForegroundWrites } from '../../offline/foregroundWrites.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

/** One that was laid down while the database was asked is not in the way either: so it is asked again. */
async function hasOthers(manager: PersistenceManager): Promise<boolean> {
  const ask = () => manager.hasWaitingWrites(ForegroundWrites.current.seqNos);
  return (await ask()) && (await ask());
}

/** Whether a write has to wait on the device. While others wait it does so too, or it would overtake them. */
export async function usesQueue(): Promise<boolean> {
  try {
    if (!(await isOfflineWriteEnabled())) {
      // What waits since before the company switched this off goes first.
      await PendingTransactionProcessor.getInstance().process();
      return false;
    }
    if (DeviceInfoProvider.getInstance().isOffline() || isInDemoMode()) return true;
    const manager = await PersistenceManager.getInstance();
    return (await hasOthers(manager)) || (await isDeferredWriteEnabled());
  } catch (error) {
    VKCoreLogger.getLogger().error('Exception in usePTQForCommit, returning false', error);
    return false;
  }
}
