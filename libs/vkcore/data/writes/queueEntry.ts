import type { Row } from '../../model/row.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { toReference } from './cachedRecords.ts';

interface EntryFacts {
  /** Empty for creates and updates: the database tells them apart. */
  readonly type: string;
  readonly payload: RecordValues;
}

/** What the queue has to know of a row to send something for it later. */
export async function createEntry(row: Row, { type, payload }: EntryFacts): Promise<PendingTransactionQDescrip> {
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
