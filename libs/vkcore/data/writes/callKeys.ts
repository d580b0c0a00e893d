import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';

/** Returns a call's payload with the server's keys in place of local ones. */
export async function toSentPayload(manager: PersistenceManager, localPayload: RecordValues): Promise<RecordValues> {
  const { payload, refersToDeleted } = await findKeys(manager, localPayload);
  if (refersToDeleted)
    throw new VKCoreError(
      VKCoreErrorCode.INVALID_REQUEST,
      'This change refers to a record that was deleted before it synced.',
    );
  return payload;
}

/**
 * Replaces local keys with the server's. `mustWait`: the server doesn't know all of the records yet. `refersToDeleted`:
 * one of them was deleted before it was sent.
 */
export async function findKeys(manager: PersistenceManager, payload: RecordValues) {
  const keys = new Map<unknown, string | number | null>();
  JSON.stringify(payload, (_, value) => {
    if (isLocalPrimaryKey(value)) keys.set(value, value);
    return value;
  });
  for (const [localKey] of keys) keys.set(localKey, await readKey(manager, String(localKey)));
  const keyedPayload: RecordValues = JSON.parse(JSON.stringify(payload), (_, value) => keys.get(value) ?? value);
  const currentKeys = [...keys.values()];
  return {
    payload: keyedPayload,
    mustWait: currentKeys.some(isLocalPrimaryKey),
    refersToDeleted: currentKeys.includes(null),
  };
}

/** Whether a call refers to a record that the server doesn't know yet. */
export const refersToUnsent = (payload: RecordValues): Promise<boolean> =>
  withRecordsOr(false, async (manager) => (await findKeys(manager, payload)).mustWait);

/**
 * Returns the record's current key, converted to the data type of the key attribute. Null if the record was deleted.
 */
async function readKey(manager: PersistenceManager, localKey: string): Promise<string | number | null> {
  const objectId = getPrimaryKeyFromLocalPrimaryKey(localKey);
  const key = await manager.getPrimaryKeyForObjectId(objectId);
  if (key === null || isLocalPrimaryKey(key)) return key;
  const { objectType } = await manager.getObject({ objectId: Number(objectId) });
  const type = (await MetadataProvider.getInstance()).findType(objectType);
  // The type is unknown if the record is no longer cached. Most keys are numbers.
  return type ? toKeyOf(type, type.primaryKey, key) : toExactNumber(key);
}
