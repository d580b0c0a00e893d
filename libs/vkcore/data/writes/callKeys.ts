import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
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
  for (const [localKey] of keys) keys.set(localKey, await readKey(manager, String(localKey)));
  const found: RecordValues = JSON.parse(JSON.stringify(payload), (_, value) => keys.get(value) ?? value);
  const given = [...keys.values()];
  return { payload: found, mustWait: given.some(isLocalPrimaryKey), isLost: given.includes(null) };
}

/** The key that the record has now, as its type has it. Null when it is gone. */
async function readKey(manager: PersistenceManager, localKey: string): Promise<string | number | null> {
  const objectId = getPrimaryKeyFromLocalPrimaryKey(localKey);
  const key = await manager.getPrimaryKeyForObjectId(objectId);
  if (key === null || isLocalPrimaryKey(key)) return key;
  const { objectType } = await manager.getObject(Object.assign(new ObjectDescrip(), { objectId: Number(objectId) }));
  const type = (await MetadataProvider.getInstance()).findType(objectType);
  // Most keys are numbers, also those of records that are no longer kept.
  return type ? toKeyOf(type, type.primaryKey, key) : toExactNumber(key);
}
