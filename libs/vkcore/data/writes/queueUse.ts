import { isInDemoMode } from '../../definition/demoMode.ts';
import { isDeferredWriteEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

/** Whether a write has to wait on the device. While others wait it does so too, or it would overtake them. */
export async function usesQueue(): Promise<boolean> {
  try {
    if (!(await isOfflineWriteEnabled())) return false;
    if (DeviceInfoProvider.getInstance().isOffline() || isInDemoMode()) return true;
    const manager = await PersistenceManager.getInstance();
    return (await manager.hasWaitingWrites()) || (await isDeferredWriteEnabled());
  } catch (error) {
    VKCoreLogger.getLogger().error('Exception in usePTQForCommit, returning false', error);
    return false;
  }
}
