import { records } from '../../constants/records.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { findUniqueName } from '../../model/jointValues.ts';
import { itemsOf } from '../../model/knownStates.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { toRestQuery } from '../../model/restQuery.ts';
import { Row } from '../../model/row.ts';
import { type ChangeTree, getConflictId, getNewValue, type ItemChange, isChildChange } from '../../util/changes.ts';
import { isKey, isSameKey } from '../../util/keys.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import type { RecordValues } from '../../util/values.ts';
import { readListRange } from '../remote/listRange.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';
import { fetchList, findByValues, ifUnsure, stayUnanswered, UnsureWriteError } from './serverLookup.ts';
import { wasNotFound } from './serverWrites.ts';

const { CONFLICT_ID } = records;

/** Maximum number of a record's items to look through. */
const maxItems = 2000;

/** Maximum number of items to compare with new ones. */
const maxSharedItems = 100;

/**
 * Finds the record on the server if an earlier attempt has created it, but its answer was lost. Rejects if the server
 * can't tell, because creating the record again could duplicate it. An `UnsureWriteError` means that the server will
 * never be able to tell.
 */
export async function findCreatedRecord(row: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row | undefined> {
  const { typeDefinition: type } = row.getDefinition();
  const id = getConflictId(changes);
  const endpoint = type.getAction('get', false)?.getEndpoint();
  if (!id || !endpoint) throw new UnsureWriteError();
  const found = await findByConflictIds(endpoint, type, [id], [CONFLICT_ID], signal).then(
    ([record]) => record,
    async (error: unknown) => {
      const record = error instanceof UnsureWriteError && (await findByText(endpoint, type, id, changes, signal));
      return record || Promise.reject(error);
    },
  );
  if (!found) return undefined;
  return readCreatedRecord(new Row(row.getDefinition(), found), changes, signal);
}

/** Servers often store longer texts in another way, and can't search for them. */
const maxSearchLength = 100;

/**
 * Looks for a new record among those that contain the same text, for servers that can't search by conflict ID. The
 * record may exist even if it isn't found, because servers can change the values that they receive.
 */
async function findByText(
  address: string,
  type: ResourceTypeDefinition,
  id: string,
  changes: ChangeTree,
  signal: AbortSignal | undefined,
): Promise<RecordValues | undefined> {
  const texts = Object.entries(changes).flatMap(([name, change]) => {
    const value = getNewValue(change);
    const isText = typeof value === 'string' && type.attributes.get(name)?.type === 'string' && name !== CONFLICT_ID;
    return isText && value.length <= maxSearchLength ? [{ name, value }] : [];
  });
  // The longest text is shared by the fewest records.
  const [text] = texts.sort((one, other) => other.value.length - one.value.length);
  if (!text) return undefined;
  const condition = { operator: 'equals', value: text.value, conjunction: undefined };
  const query = encodeURIComponent(toRestQuery(new Map([[text.name, condition]]), type.attributes));
  const { items } = await fetchList(`${address}?q=${query}&fields=${CONFLICT_ID}&links=self&limit=100`, 0, signal);
  return items.find((item) => item[CONFLICT_ID] === id);
}

/** Returns the new record as the server has it now, with the server's keys of its items. */
export async function readCreatedRecord(created: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  const record = await new RemoteDataProvider(signal).refetchObject(created).catch(stayUnanswered);
  record.wasReadAfterWrite = true;
  Object.assign(record.localToRemoteKeyMap, created.localToRemoteKeyMap);
  // The record exists. If its items can't be looked up, it must not be created again.
  const items = await findCreatedItems(record, changes, signal).catch(ifUnsure([])).catch(stayUnanswered);
  for (const { localKey, key } of items) record.localToRemoteKeyMap[localKey] = key;
  return record;
}

export interface CreatedItem {
  readonly childName: string;
  /** The conflict ID if the item's type has no key. */
  readonly localKey: string;
  /** The server's key. */
  readonly key: unknown;
}

interface ChangedList {
  readonly childName: string;
  readonly type: ResourceTypeDefinition;
  readonly items: readonly ItemChange[];
  readonly address: string;
}

/** Calls `find` for each changed list of the record, and returns all items that it finds. */
async function findInLists(
  record: Row,
  changes: ChangeTree,
  find: (list: ChangedList) => Promise<readonly CreatedItem[]>,
): Promise<readonly CreatedItem[]> {
  const { children } = record.getDefinition().typeDefinition;
  const link = findSelfLinkFromRow(record);
  const found = Object.entries(changes).map(([childName, change]) => {
    const type = children.get(childName);
    if (!isChildChange(change) || !type || !link) return [];
    return find({ childName, type, items: change.children, address: `${link}/child/${childName}` });
  });
  return (await Promise.all(found)).flat();
}

/** Returns the new items that the server already has from an earlier attempt. */
export const findCreatedItems = (
  record: Row,
  changes: ChangeTree,
  signal?: AbortSignal,
): Promise<readonly CreatedItem[]> =>
  findInLists(record, changes, async (list) => {
    const { childName, type } = list;
    const localKeys = new Map(
      list.items.flatMap((item) => {
        if (item.type !== 'created') return [];
        const id = getConflictId(item.changes);
        if (!id) throw new UnsureWriteError();
        return [[id, String(item.primaryKey ?? id)]];
      }),
    );
    if (localKeys.size === 0) return [];
    const items = await findItemsByConflictIds(record, list, [...localKeys.keys()], signal);
    return items.flatMap((item) => {
      const localKey = localKeys.get(String(item[CONFLICT_ID]));
      return localKey ? { childName, localKey, key: item[type.primaryKey] } : [];
    });
  });

/** Returns the new items that another user has added since, too, such as the same person or product. */
export const findSharedItems = (
  record: Row,
  changes: ChangeTree,
  signal?: AbortSignal,
): Promise<readonly CreatedItem[]> =>
  findInLists(record, changes, async ({ childName, type, items, address }) => {
    const name = findUniqueName.current(type);
    const newItems = items.flatMap((item) => {
      const value = item.type === 'created' && name ? getNewValue(item.changes[name]) : undefined;
      return isKey(value) ? [{ localKey: String(item.primaryKey), value }] : [];
    });
    if (!name || newItems.length === 0) return [];
    const values = [...new Set(newItems.map(({ value }) => value))];
    const found = await findByValues(address, type, name, values, [type.primaryKey, name], maxSharedItems, signal);
    const known = record.getKnownStates(changes).flatMap((state) => itemsOf(state[childName]));
    const knownKeys = [...known.map((item) => item[type.primaryKey]), ...items.map(({ primaryKey }) => primaryKey)];
    const others = found.items.filter((item) => !knownKeys.some((key) => isSameKey(key, item[type.primaryKey])));
    return newItems.flatMap(({ localKey, value }) => {
      const index = others.findIndex((item) => isSameKey(item[name], value));
      return others
        .splice(index, index < 0 ? 0 : 1)
        .map((item) => ({ childName, localKey, key: item[type.primaryKey] }));
    });
  });

/** Searches the collection itself, because the record contains only the first page of it. */
async function findItemsByConflictIds(
  record: Row,
  { address, type }: ChangedList,
  ids: readonly string[],
  signal: AbortSignal | undefined,
) {
  try {
    return await findByConflictIds(address, type, ids, [type.primaryKey, CONFLICT_ID], signal);
  } catch (error) {
    if (error instanceof UnsureWriteError) return readItems(address, type, ids, signal);
    // A deleted record has no items. The save will report that the record was deleted.
    const handler = await getRequestHandler(signal);
    if (wasNotFound(error) && (await isRecordDeleted(record, handler))) return [];
    throw error;
  }
}

/** Looks through all items of a record, for servers that can't search by conflict ID. */
async function readItems(
  address: string,
  { primaryKey }: ResourceTypeDefinition,
  ids: readonly string[],
  signal: AbortSignal | undefined,
): Promise<readonly RecordValues[]> {
  const readPage = async (offset: number, limit: number) => {
    const range = `offset=${offset}&limit=${limit}`;
    return fetchList(`${address}?fields=${primaryKey},${CONFLICT_ID}&onlyData=true&${range}`, offset, signal);
  };
  const { items, hasMore } = await readListRange(readPage, 0, maxItems, (item) => item[primaryKey]);
  const found = items.filter((item) => ids.includes(String(item[CONFLICT_ID])));
  // If the server returns no conflict IDs, the requested items may be among these.
  const haveIds = items.length === 0 || items.some((item) => CONFLICT_ID in item);
  if (found.length < ids.length && (hasMore || !haveIds)) throw new UnsureWriteError();
  return found;
}

async function findByConflictIds(
  address: string,
  type: ResourceTypeDefinition,
  ids: readonly string[],
  fields: readonly string[],
  signal: AbortSignal | undefined,
): Promise<readonly RecordValues[]> {
  const { items, count, hasMore } = await findByValues(address, type, CONFLICT_ID, ids, fields, ids.length, signal);
  const found = items.filter((item) => ids.includes(String(item[CONFLICT_ID])));
  // A server that ignores this condition may return any items.
  if (found.length < ids.length && (count > found.length || hasMore)) throw new UnsureWriteError();
  return found;
}
