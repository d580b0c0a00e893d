import type { Row } from '../../model/row.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { resolveLocalKey } from '../../offline/overlay/localReferences.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { ensureCached, toReference } from './cachedRecords.ts';

/**
 * Creates a queue entry for the row's record. Creates and updates need no `type`, because the database distinguishes
 * them itself.
 */
export function createEntry(row: Row, modifiedPayload: RecordValues, type = ''): PendingTransactionQDescrip {
  const { objectType, primaryKey, objectId: objId } = toReference(row);
  const reference = {
    objectType,
    primaryKey,
    objId,
    typeName: row.getDefinition().id,
    originalEtag: row.getBaseEtag(),
  };
  return Object.assign(new PendingTransactionQDescrip(), reference, { type, modifiedPayload });
}

/** Queues a call. The queue can't send it without its record. */
export async function storeCall(row: Row, entry: PendingTransactionQDescrip): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  entry.objId ||= await ensureCached(row);
  // A screen may still have the local key of a record that the server has received since.
  entry.primaryKey = await resolveLocalKey(manager, entry.primaryKey);
  await manager.addToPendingTransactionQExclusiveLy(entry);
}
