import { DataManager } from '../../data/manager/dataManager.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { QueryValues } from '../../util/values.ts';

/**
 * Replaces local keys in the parameters with the server's. Undefined if one refers to a record that the server doesn't
 * have yet.
 */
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
