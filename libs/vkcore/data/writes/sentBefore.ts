import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import type { RequestHandler } from '../../connection/requestHandler.ts';
import { records } from '../../constants/records.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { toRestQuery } from '../../model/restQuery.ts';
import { Row } from '../../model/row.ts';
import { type ChangeTree, isChildChange } from '../../util/changes.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import type { RecordValues } from '../../util/values.ts';
import { type ListPart, readListRange, toListPart } from '../remote/listRange.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';
import { writeReasons } from '../updaters/writeReasons.ts';
import { isUnanswered, throwUnanswered, wasNotFound, wasNotProcessed } from './serverWrites.ts';

const { CONFLICT_ID } = records;

/**
 * The server may have a write from an earlier attempt, and can't look it up. Whether to send it once more is for the user to
 * say.
 */
export class UnsureWriteError extends VKCoreError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.CONFLICT, writeReasons.current.sentBefore(), cause);
  }
}

/** The server has failed to look a write up, and may do better the next time: so the write counts as unanswered. */
export class FailedLookupError extends RestError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, writeReasons.current.sentBefore(), cause);
  }
}

/** For callers that go on without an answer when the server can never give one. */
export const orUnsure =
  <T>(otherwise: T) =>
  (error: unknown): T => {
    if (error instanceof UnsureWriteError) return otherwise;
    throw error;
  };

/** More items of one record are not looked through. */
const mostItems = 2000;

/** Answers of a server that cannot look a write up at all. */
const lookupUnsupportedCodes: readonly unknown[] = [
  VKCoreErrorCode.BAD_REQUEST,
  VKCoreErrorCode.FORBIDDEN,
  VKCoreErrorCode.METHOD_NOT_ALLOWED,
  VKCoreErrorCode.NOT_IMPLEMENTED,
];

/**
 * The server's record, when an earlier attempt to create it was done and the answer lost. Fails while nobody can tell:
 * creating it then could double it. With an `UnsureWriteError`, the server never will.
 */
export async function findCreatedRecord(row: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row | undefined> {
  const { typeDefinition: type } = row.getDefinition();
  const id = getConflictId(changes);
  const endpoint = type.getAction('get', false)?.getEndpoint();
  if (!id || !endpoint) throw new UnsureWriteError();
  const found = await ask(endpoint, type, [id], [CONFLICT_ID], signal).then(
    ([record]) => record,
    async (error: unknown) => {
      const record = error instanceof UnsureWriteError && (await findByText(endpoint, type, id, changes, signal));
      return record || Promise.reject(error);
    },
  );
  if (!found) return undefined;
  return readCreatedRecord(new Row(row.getDefinition(), found), changes, signal);
}

/** Longer ones are often kept in another way, by which servers don't search. */
const longestSearch = 100;

/**
 * Looks for a new record among those that share a text with it, for a server that does not search by its id. One that is not
 * found so may be there all the same: servers can change what they get.
 */
async function findByText(
  address: string,
  type: ResourceTypeDefinition,
  id: string,
  changes: ChangeTree,
  signal: AbortSignal | undefined,
): Promise<RecordValues | undefined> {
  const texts = Object.entries(changes).flatMap(([name, change]) => {
    const value = isChildChange(change) || change.change === 'deleted' ? undefined : change.value;
    const isText = typeof value === 'string' && type.attributes.get(name)?.type === 'string' && name !== CONFLICT_ID;
    return isText && value.length <= longestSearch ? [{ name, value }] : [];
  });
  // The longest is shared by the fewest.
  const [text] = texts.sort((one, other) => other.value.length - one.value.length);
  if (!text) return undefined;
  const condition = { operator: 'equals', value: text.value, conjunction: undefined };
  const query = encodeURIComponent(toRestQuery(new Map([[text.name, condition]]), type.attributes));
  const { items } = await list(`${address}?q=${query}&fields=${CONFLICT_ID}&links=self&limit=100`, 0, signal);
  return items.find((item) => item[CONFLICT_ID] === id);
}

/** The new record as the server has it now, with the keys that it gave the items. */
export async function readCreatedRecord(created: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  const record = await new RemoteDataProvider(signal).refetchObject(created).catch(stayUnanswered);
  record.wasReadAfterWrite = true;
  Object.assign(record.localToRemoteKeyMap, created.localToRemoteKeyMap);
  // The record is there. A question about its items that fails must not have it created again.
  const items = await findCreatedItems(record, changes, signal).catch(orUnsure([])).catch(stayUnanswered);
  for (const { localKey, key } of items) record.localToRemoteKeyMap[localKey] = key;
  return record;
}

export interface CreatedItem {
  readonly childName: string;
  readonly localKey: string;
  /** The server's. */
  readonly key: unknown;
}

/** Those of the new items that the server has from an earlier attempt. */
export async function findCreatedItems(
  record: Row,
  changes: ChangeTree,
  signal?: AbortSignal,
): Promise<readonly CreatedItem[]> {
  const { children } = record.getDefinition().typeDefinition;
  const link = findSelfLinkFromRow(record);
  const found = Object.entries(changes).map(async ([childName, change]) => {
    const type = children.get(childName);
    if (!isChildChange(change) || !type || !link) return [];
    const localKeys = new Map(
      change.children.flatMap((item) => {
        if (item.type !== 'created') return [];
        const id = getConflictId(item.changes);
        if (!id) throw new UnsureWriteError();
        return [[id, String(item.primaryKey)]];
      }),
    );
    if (localKeys.size === 0) return [];
    const items = await askForItems(record, childName, type, [...localKeys.keys()], signal);
    return items.flatMap((item) => {
      const localKey = localKeys.get(String(item[CONFLICT_ID]));
      return localKey ? { childName, localKey, key: item[type.primaryKey] } : [];
    });
  });
  return (await Promise.all(found)).flat();
}

/** Asked of the collection itself: with the record comes its first page only. */
async function askForItems(
  record: Row,
  childName: string,
  type: ResourceTypeDefinition,
  ids: readonly string[],
  signal: AbortSignal | undefined,
) {
  const address = `${findSelfLinkFromRow(record)}/child/${childName}`;
  try {
    return await ask(address, type, ids, [type.primaryKey, CONFLICT_ID], signal);
  } catch (error) {
    if (error instanceof UnsureWriteError) return readItems(address, type, ids, signal);
    // A record that is gone has no items, and the save will find that out.
    const handler = await getHandler(signal);
    if (wasNotFound(error) && (await isRecordDeleted(record, handler))) return [];
    throw error;
  }
}

/** Looks through all items of a record, for a server that does not search them by their ids. */
async function readItems(
  address: string,
  { primaryKey }: ResourceTypeDefinition,
  ids: readonly string[],
  signal: AbortSignal | undefined,
): Promise<readonly RecordValues[]> {
  const read = async (offset: number, limit: number) => {
    const place = `offset=${offset}&limit=${limit}`;
    return list(`${address}?fields=${primaryKey},${CONFLICT_ID}&onlyData=true&${place}`, offset, signal);
  };
  const { items, hasMore } = await readListRange(read, 0, mostItems, (item) => item[primaryKey]);
  const found = items.filter((item) => ids.includes(String(item[CONFLICT_ID])));
  // Where no item tells an id, those that are looked for may be among them.
  const areTold = items.length === 0 || items.some((item) => CONFLICT_ID in item);
  if (found.length < ids.length && (hasMore || !areTold)) throw new UnsureWriteError();
  return found;
}

async function getHandler(signal: AbortSignal | undefined): Promise<RequestHandler> {
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  handler.signal = signal;
  return handler;
}

function getConflictId(changes: ChangeTree): string | undefined {
  const change = changes[CONFLICT_ID];
  return change && !isChildChange(change) && change.change !== 'deleted' ? String(change.value) : undefined;
}

async function ask(
  address: string,
  { attributes }: ResourceTypeDefinition,
  ids: readonly string[],
  fields: readonly string[],
  signal: AbortSignal | undefined,
): Promise<readonly RecordValues[]> {
  const operator = ids.length > 1 ? 'in' : 'equals';
  const condition = { operator, value: ids.join(','), conjunction: undefined };
  const query = encodeURIComponent(toRestQuery(new Map([[CONFLICT_ID, condition]]), attributes));
  const url = `${address}?q=${query}&fields=${fields.join(',')}&links=self&limit=${ids.length}`;
  const { items, count, hasMore } = await list(url, 0, signal);
  const found = items.filter((item) => ids.includes(String(item[CONFLICT_ID])));
  // A server that does not search by this attribute may answer with whatever it has.
  if (found.length < ids.length && (count > found.length || hasMore)) throw new UnsureWriteError();
  return found;
}

async function list(url: string, offset: number, signal: AbortSignal | undefined): Promise<ListPart<RecordValues>> {
  const handler = await getHandler(signal);
  const { data } = await restChecked(() => handler.get(url))().catch(throwLookupFailure);
  const part = toListPart(data, offset);
  if (!part) throw new FailedLookupError();
  return part;
}

function throwLookupFailure(error: unknown): never {
  if (wasNotProcessed(error) || isUnanswered(error)) return stayUnanswered(error);
  throw lookupUnsupportedCodes.includes(Object(error).errorCode)
    ? new UnsureWriteError(error)
    : new FailedLookupError(error);
}

/**
 * A question that failed leaves the write as it was: the server may have it. As a rejected one it would take in what the
 * user changes next, and be taken for done with that.
 */
function stayUnanswered(error: unknown): never {
  if (wasNotProcessed(error)) throw error;
  return throwUnanswered(error);
}
