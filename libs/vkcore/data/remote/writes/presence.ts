import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import { toKeyCondition } from '../../../model/restQuery.ts';
import type { Row } from '../../../model/row.ts';
import { isSameKey } from '../../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { throwInvalidAnswer } from './answers.ts';
import { hasCode } from './failures.ts';
import { getSelfLink } from './recordLinks.ts';

/** Thrown when the record of a write no longer exists on the server. */
export class RecordDeletedError extends VKCoreError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.NOT_FOUND, 'This record was deleted on the server.', cause);
  }
}

/** Status codes of servers that don't support searching this list. */
const searchUnsupportedStatuses: readonly number[] = [400, 403, 405, 501];

type KeyedType = Pick<ResourceTypeDefinition, 'primaryKey' | 'attributes'>;

/**
 * Searches the collection for the record with this key. Null if it was deleted, undefined if the server can't tell.
 * Requesting the record's own URL isn't reliable, because gateways answer every URL with 404 during maintenance.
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
  if (!ok || !isChildCollection(data)) return throwInvalidAnswer('it should list records');
  const found = data.items.find((item) => isSameKey(item[type.primaryKey], key));
  // If there are other records, the server has ignored the condition.
  return found ?? (data.items.length === 0 ? null : undefined);
}

/** Whether the record with this key is missing in its collection. Undefined if the server can't tell. */
export async function isMissingIn(
  address: string,
  type: KeyedType,
  key: unknown,
  handler: RequestHandler,
): Promise<boolean | undefined> {
  const found = await findByKey(address, type, key, handler, type.primaryKey);
  return found === undefined ? undefined : found === null;
}

export async function isRecordDeleted(row: Row, handler: RequestHandler): Promise<boolean | undefined> {
  const { typeDefinition: type } = row.getDefinition();
  const address = type.getAction('get', false)?.getEndpoint();
  if (!address) return undefined;
  const isMissing = await isMissingIn(address, type, row.getPrimaryKeyValue(), handler);
  if (isMissing !== undefined) return isMissing;
  // If the collection can't be searched, the status of the record's own URL counts, as long as the service answers.
  const { status } = await handler.get(`${getSelfLink(row)}?onlyData=true&fields=${type.primaryKey}`);
  const { ok, data } = await handler.get(`${address}?onlyData=true&fields=${type.primaryKey}&limit=1`);
  return ok && isChildCollection(data) && (status === 200 || status === 404) ? status === 404 : undefined;
}

/**
 * Runs an operation on a record. If the server answers "not found", checks whether the record was deleted. If it was,
 * throws a `RecordDeletedError`. If it still exists, throws the same error as for a lost answer.
 */
export async function withRecord<T>(row: Row, handler: RequestHandler, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (!hasCode(error, VKCoreErrorCode.NOT_FOUND) || error instanceof RecordDeletedError) throw error;
    const isGone = await isRecordDeleted(row, handler);
    if (isGone === undefined) throw error;
    if (isGone) throw new RecordDeletedError(error);
    return throwInvalidAnswer('the record still exists', error);
  }
}
