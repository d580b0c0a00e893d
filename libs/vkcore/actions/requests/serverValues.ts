import { DataManager } from '../../data/manager/dataManager.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { QueryValues } from '../../util/values.ts';

/** Parameters as the server knows them. Undefined when one names a record that the server never got. */
export async function toServerValues(values: QueryValues): Promise<QueryValues | undefined> {
  const manager = new DataManager();
  const translated = { ...values };
  for (const [id, value] of Object.entries(values)) {
    if (!isLocalPrimaryKey(value)) continue;
    const key = await manager.findPrimaryKeyFromObjectId(getPrimaryKeyFromLocalPrimaryKey(value));
    if (!key || isLocalPrimaryKey(key)) return undefined;
    translated[id] = key;
  }
  return translated;
}
