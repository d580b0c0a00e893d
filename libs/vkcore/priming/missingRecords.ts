import { DataManager } from '../data/manager/dataManager.ts';
import { getRealTypeOfResource, getTypeLibResourceNames } from '../definition/resourceNames.ts';
import { PersistenceManager } from '../offline/persistenceManager.ts';
import type { PrimingRun } from './primingRun.ts';

/** An entry in the server's list of recently used records. */
export interface UsedItem {
  readonly EntityName?: string;
  readonly ObjectId?: string | number;
}

const activities = 'activities';

/**
 * Returns the items that the device doesn't have. Activities are stored under their kind, which only the server knows.
 */
export async function findMissingRecords(run: PrimingRun, items: readonly UsedItem[]) {
  const manager = await PersistenceManager.getInstance();
  const types = getTypeLibResourceNames();
  const missing = [];
  for (const { EntityName: name, ObjectId: id } of items) {
    if (!name || !id) continue;
    const possibleTypes = types.filter((type) => type === name || getRealTypeOfResource(type) === name);
    const storedRecords = await manager.getObjectsUsingObjectTypeAndPrimaryKeys(
      possibleTypes.map((EntityName) => ({ EntityName, ObjectId: id })),
    );
    if (storedRecords.length > 0) continue;
    const objectType =
      name === activities ? await run.step(() => new DataManager().findActivityAliasForPrimaryKey(id)) : name;
    if (objectType !== activities) missing.push({ objectType, primaryKey: String(id) });
  }
  return missing;
}
