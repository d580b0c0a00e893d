import { getTypeAliases } from '../../definition/resourceNames.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';

type Place = Pick<PendingTransactionQDescrip, 'objectType' | 'objId'>;

/**
 * Where the writes of a record wait already, when that is under another name. A record has one queue, however screens open
 * it: in two, an older edit could be sent after a newer one.
 */
export async function findAliasQueue(
  manager: PersistenceManager,
  objectType: string,
  primaryKey: string,
): Promise<Place | undefined> {
  const names = getTypeAliases(objectType);
  if (names.length === 0) return undefined;
  const entry = (await manager.getPendingTransactionQ()).find(
    (each) => each.objId > 0 && each.primaryKey === primaryKey && names.includes(each.objectType),
  );
  return entry && { objectType: entry.objectType, objId: entry.objId };
}

/**
 * Brings the copies that the device keeps under other names up to the state of a saved record. Never fails. A save that
 * leaves the queue brings them along by itself.
 */
export async function refreshAliasCopies(manager: PersistenceManager, objectType: string, saved: Row): Promise<void> {
  const { typeDefinition } = saved.getDefinition();
  await changeCopies(manager, objectType, saved, (copy) => {
    copy.payload = { ...saved.getCurrentValues() };
    return manager.addObject(copy, true, typeDefinition);
  });
}

/** To be called after a deletion. Never fails. */
export function removeAliasCopies(manager: PersistenceManager, objectType: string, row: Row): Promise<void> {
  // With conflict values, the company's policy has kept the record.
  if (!row.getConflictValues()) DeletedRecords.current.add(objectType, row.getPrimaryKeyValue());
  return changeCopies(manager, objectType, row, (copy) => manager.deleteObject(copy));
}

async function changeCopies(
  manager: PersistenceManager,
  objectType: string,
  row: Row,
  change: (copy: ObjectDescrip) => Promise<unknown>,
): Promise<void> {
  const primaryKey = String(row.getPrimaryKeyValue() ?? '');
  try {
    for (const name of getTypeAliases(objectType)) {
      if ((await manager.getObjectIdForPrimaryKey(name, primaryKey)) === null) continue;
      await change(Object.assign(new ObjectDescrip(), { objectType: name, primaryKey }));
    }
  } catch (error) {
    VKCoreLogger.getLogger().error('The copies of a record under other names could not be changed: ', error);
  }
}
