import { isInDemoMode } from '../../definition/demoMode.ts';
import { isDeferredWriteEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { ForegroundWrites } from '../../offline/foregroundWrites.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

/**
 * Whether writes are pending that no screen is waiting for. Asks twice, because the first answer may include a screen's
 * write that was stored after `seqNos` was read.
 */
async function hasPendingWrites(manager: PersistenceManager): Promise<boolean> {
  const query = () => manager.hasWaitingWrites(ForegroundWrites.current.seqNos);
  return (await query()) && (await query());
}

/** Whether a write must be queued. While others are pending, it must be queued too, or it would overtake them. */
export const usesQueue = (): Promise<boolean> =>
  orElse('Exception in usePTQForCommit, returning false', false, async () => {
    if (!(await isOfflineWriteEnabled())) {
      // First sends what was queued before the company disabled offline writes.
      await PendingTransactionProcessor.getInstance().process();
      return false;
    }
    if (isOffline() || isInDemoMode()) return true;
    const manager = await PersistenceManager.getInstance();
    return (await hasPendingWrites(manager)) || (await isDeferredWriteEnabled());
  });
