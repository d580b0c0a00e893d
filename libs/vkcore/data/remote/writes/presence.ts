import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import { toKeyCondition } from '../../../model/restQuery.ts';
import type { Row } from '../../../model/row.ts';
import { isSameKey } from '../../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { refuseAnswer } from './answers.ts';
import { hasCode } from './failures.ts';

/** The server no longer has the record of a write. */
export class RecordGoneError extends VKCoreError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.NOT_FOUND, 'The record was deleted on the server', cause);
  }
}

/** Answers of a server that does not let this list be searched. */
const searchUnsupportedStatuses: readonly number[] = [400, 403, 405, 501];

type KeyedType = Pick<ResourceTypeDefinition, 'primaryKey' | 'attributes'>;

/**
 * The record with this key, as its collection has it: null when it is gone. Its own address cannot tell that: a gateway
 * under maintenance answers 404 at every one. Undefined when the server cannot tell.
 */
export async function findByKey(
  address: string,
  type: KeyedType,
  key: unknown,
  handler: RequestHandler,
  fields?: string,
): Promise<RecordValues | null | undefined> {
  const condition = encodeURIComponent(toKeyCondition(type, key));
  const query = `q=${condition}${fields ? `&fields=${fields}` : ''}&onlyData=true&limit=1`;
  const { ok, status, data } = await handler.get(`${address}?${query}`);
  if (searchUnsupportedStatuses.includes(status)) return undefined;
  if (!ok || !isChildCollection(data)) return refuseAnswer('it should list records');
  const found = data.items.find((item) => isSameKey(item[type.primaryKey], key));
  // Other records are the answer of a server that did not look for this one.
  return found ?? (data.items.length === 0 ? null : undefined);
}

/** Whether a collection no longer has the record with this key. Undefined when the server cannot tell. */
export async function isMissingIn(
  address: string,
  type: KeyedType,
  key: unknown,
  handler: RequestHandler,
): Promise<boolean | undefined> {
  const found = await findByKey(address, type, key, handler, type.primaryKey);
  return found === undefined ? undefined : found === null;
}

export async function isRecordGone(row: Row, handler: RequestHandler): Promise<boolean | undefined> {
  const { typeDefinition: type } = row.getDefinition();
  const address = type.getAction('get', false)?.getEndpoint();
  return address ? isMissingIn(address, type, row.getPrimaryKeyValue(), handler) : undefined;
}

/** Does something with a record. When that is not found, it fails with a `RecordGoneError` or as a lost answer does. */
export async function withRecord<T>(row: Row, handler: RequestHandler, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (!hasCode(error, VKCoreErrorCode.NOT_FOUND) || error instanceof RecordGoneError) throw error;
    const isGone = await isRecordGone(row, handler);
    if (isGone === undefined) throw error;
    if (isGone) throw new RecordGoneError(error);
    return refuseAnswer('the record is there', error);
  }
}
