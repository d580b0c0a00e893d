import { getTypeAliases } from '../../definition/resourceNames.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';

type QueueReference = Pick<PendingTransactionQDescrip, 'objectType' | 'objId'>;

/**
 * Finds the queue of a record whose writes are already pending under another name of its type. A record must have a
 * single queue, however screens open it. Otherwise, an older edit could be sent after a newer one.
 */
export async function findAliasQueue(
  manager: PersistenceManager,
  objectType: string,
  primaryKey: string,
): Promise<QueueReference | undefined> {
  const names = getTypeAliases(objectType);
  if (names.length === 0) return undefined;
  const entry = (await manager.getPendingTransactionQ()).find(
    (each) => each.objId > 0 && each.primaryKey === primaryKey && names.includes(each.objectType),
  );
  return entry && { objectType: entry.objectType, objId: entry.objId };
}

/**
 * Updates copies of a saved record that the device stores under other names of its type. Never rejects. Not necessary
 * for saves that leave the queue, which update the copies themselves.
 */
export async function refreshAliasCopies(manager: PersistenceManager, objectType: string, saved: Row): Promise<void> {
  const primaryKey = String(saved.getPrimaryKeyValue() ?? '');
  const { typeDefinition } = saved.getDefinition();
  await orElse('Failed to update the copies of a record under other names: ', undefined, async () => {
    for (const name of getTypeAliases(objectType)) {
      if ((await manager.getObjectIdForPrimaryKey(name, primaryKey)) === null) continue;
      const copy = { objectType: name, primaryKey, payload: { ...saved.currentValues } };
      await manager.addObject(Object.assign(new ObjectDescrip(), copy), true, typeDefinition);
    }
  });
}
