import type { Row } from '../../model/row.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { toReference } from './cachedRecords.ts';

interface EntryContent {
  /** Empty for creates and updates, which the database distinguishes itself. */
  readonly type: string;
  readonly payload: RecordValues;
}

/** Creates a queue entry for the row's record. */
export async function createEntry(row: Row, { type, payload }: EntryContent): Promise<PendingTransactionQDescrip> {
  const { objectType, primaryKey, objectId } = toReference(row);
  const manager = await PersistenceManager.getInstance();
  return Object.assign(new PendingTransactionQDescrip(), {
    type,
    objectType,
    primaryKey,
    objId: objectId || ((await manager.getObjectIdForPrimaryKey(objectType, primaryKey)) ?? 0),
    typeName: row.getDefinition().id,
    modifiedPayload: payload,
    originalEtag: row.getEtag(),
  });
}
