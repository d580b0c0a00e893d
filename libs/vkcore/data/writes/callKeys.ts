import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';

/** What a call says, with the keys that the server has given since. */
export async function toSentPayload(manager: PersistenceManager, given: RecordValues): Promise<RecordValues> {
  const { payload, isLost } = await findKeys(manager, given);
  if (isLost)
    throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, 'It names a record that was deleted before it was sent');
  return payload;
}

/**
 * With the keys that the server has given since. `mustWait`: it does not know all of the records yet. `isLost`: one of them
 * it never will.
 */
export async function findKeys(manager: PersistenceManager, payload: RecordValues) {
  const keys = new Map<unknown, string | number | null>();
  JSON.stringify(payload, (_, value) => {
    if (isLocalPrimaryKey(value)) keys.set(value, value);
    return value;
  });
  for (const [localKey] of keys) {
    const objectId = getPrimaryKeyFromLocalPrimaryKey(String(localKey));
    const key = await manager.getPrimaryKeyForObjectId(objectId);
    // Keys are remembered as texts.
    keys.set(localKey, key && /^\d+$/.test(key) ? Number(key) : key);
  }
  const found: RecordValues = JSON.parse(JSON.stringify(payload), (_, value) => keys.get(value) ?? value);
  const given = [...keys.values()];
  return { payload: found, mustWait: given.some(isLocalPrimaryKey), isLost: given.includes(null) };
}
