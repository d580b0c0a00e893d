import { isInDemoMode } from '../../definition/demoMode.ts';
import { isDeferredWriteEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { ForegroundWrites } from '../../offline/foregroundWrites.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

/**
 * Whether the records' next write must wait for others that no screen is waiting for. Asks twice, because the first
 * answer may include a screen's write that was stored after `seqNos` was read.
 */
async function mustWait(manager: PersistenceManager, rows: readonly Row[]): Promise<boolean> {
  const keys = rows.map((row) => String(row.getPrimaryKeyValue()));
  const query = () => manager.mustWait(keys, ForegroundWrites.current.seqNos);
  return (await query()) && (await query());
}

/**
 * Whether a write of these records must be queued. While others are pending, it must be queued too, or it would overtake
 * them. Failed writes of other records don't count: otherwise, users wouldn't be told if the server refuses this one.
 */
export const usesQueue = (rows: readonly Row[] = []): Promise<boolean> =>
  orElse('Exception in usePTQForCommit, returning false', false, async () => {
    if (!(await isOfflineWriteEnabled())) {
      // First sends what was queued before the company disabled offline writes.
      await PendingTransactionProcessor.getInstance().process();
      return false;
    }
    if (isOffline() || isInDemoMode()) return true;
    const manager = await PersistenceManager.getInstance();
    return (await mustWait(manager, rows)) || (await isDeferredWriteEnabled());
  });
