import { records } from '../../constants/records.ts';
import { RestError } from '../../errors/restError.ts';
import { orElse } from '../../log/attempts.ts';
import { applyChanges } from '../../model/changeTree.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import {
  type ChangeTree,
  convertItemChanges,
  getConflictId,
  getItemChanges,
  type ItemChange,
} from '../../util/changes.ts';
import { isKey, isLocalPrimaryKey } from '../../util/keys.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { findItem } from '../remote/writes/recordLinks.ts';
import { ChangeNotAppliedError } from '../remote/writes/writtenRecord.ts';
import { saveOnce } from './duplicates.ts';
import { insertServerKeys, storeItemKeys } from './localKeys.ts';
import type { RowWrite } from './queueRows.ts';
import {
  type CreatedItem,
  findCreatedItems,
  findCreatedRecord,
  findSharedItems,
  readCreatedRecord,
} from './sentBefore.ts';
import { FailedLookupError, ifUnsure, UnsureWriteError } from './serverLookup.ts';
import { keepSent, sendWrite, throwUnanswered, untilServerSettled } from './serverWrites.ts';
import { noteEndedWrite } from './staleReads.ts';

const { CONFLICT_ID } = records;

/**
 * Knowledge about earlier attempts at a save:
 * - "none": there were none.
 * - "unknown": the app doesn't know of any. The server is asked anyway. It gets the save unless it reports that it has
 *   it.
 * - "unanswered": the server may have received the save. If it can't tell, saving fails with an `UnsureWriteError`.
 */
type Attempts = 'none' | 'unknown' | 'unanswered';

/**
 * Creates or updates a record. Returns it as the server has it afterwards, with the keys of its new items in
 * `localToRemoteKeyMap`. Doesn't create again what the server has from an earlier attempt.
 */
export async function saveRecord(
  row: Row,
  changes: ChangeTree,
  attempts: Attempts,
  signal?: AbortSignal,
): Promise<Row> {
  if (attempts !== 'none') await untilServerSettled();
  const save = row.isNewRow() ? createRecord : updateRecord;
  const [saved = row] = await saveOnce([changes], attempts === 'unanswered', async () => [
    await save(row, changes, attempts, signal),
  ]);
  return saved;
}

/** Saves several records in one request: all of them or none. */
export async function saveTogether(writes: readonly RowWrite[], signal?: AbortSignal): Promise<readonly Row[]> {
  const [rows, changes] = [writes.map(({ row }) => row), writes.map((write) => write.changes)];
  return saveOnce(changes, false, async () => {
    const saved = await sendWrite(() => new RemoteDataProvider(signal).sendMultipleChanges(rows, changes));
    return Promise.all(
      saved.map((row, index) => {
        const resolveKeys = rows[index]?.isNewRow() ? resolveCreatedRecord : resolveItemKeys;
        return resolveKeys(row, changes[index] ?? {}, signal).catch(keepSent);
      }),
    );
  });
}

async function createRecord(row: Row, changes: ChangeTree, attempts: Attempts, signal?: AbortSignal): Promise<Row> {
  const { ended } = Runtime.current;
  const existing = await findEarlier(attempts, undefined, () => findCreatedRecord(row, changes, signal));
  if (existing) {
    const { base, editableFields } = row;
    if (base.length === 0) {
      await noteEndedWrite(Runtime.current);
      return existing;
    }
    // The user may have corrected the record since. Without an ETag, it's compared with the server's.
    Object.assign(existing, { base, snapshots: [], baseEtag: '', editableFields });
    const { [row.getDefinition().primaryKey]: _localKey, ...corrections } = changes;
    try {
      return Object.assign(await updateRecord(existing, corrections, 'unanswered', signal), { isUnread: false });
    } catch (error) {
      // The pending creation still has its local key. The user may have to decide about conflicts of its items.
      await storeItemKeys(Object.assign(row, { localToRemoteKeyMap: existing.localToRemoteKeyMap }));
      throw error;
    }
  }
  ended.throwIfAborted();
  try {
    const created = await sendWrite(() => new RemoteDataProvider(signal).createObject(row, changes));
    return await resolveCreatedRecord(created, changes, signal).catch(keepSent);
  } catch (error) {
    const created = await findAfterFailure(error, () => findCreatedRecord(row, changes, signal));
    if (created) return created;
    throw error;
  }
}

async function updateRecord(row: Row, changes: ChangeTree, attempts: Attempts, signal?: AbortSignal): Promise<Row> {
  const { ended } = Runtime.current;
  const changesOrUpdates = await findEarlier(attempts, changes, () => reuseCreatedItems(row, changes, signal));
  const changesToSend = await reuseSharedItems(row, changesOrUpdates, signal);
  ended.throwIfAborted();
  // Items that the server already has were sent together with the other changes.
  const receipt = attempts !== 'unanswered' ? 'none' : changesOrUpdates === changes ? 'possible' : 'certain';
  try {
    const saved = await sendWrite(() => new RemoteDataProvider(signal).updateObject(row, changesToSend, receipt));
    return await resolveItemKeys(saved, changesToSend, signal).catch(keepSent);
  } catch (error) {
    await findAfterFailure(error, () => reuseCreatedItems(row, changesToSend, signal));
    throw error;
  }
}

/**
 * Looks up what the server has from earlier attempts. Returns `fallback` if there were none, or if none are known and
 * the server can't tell.
 */
async function findEarlier<T>(attempts: Attempts, fallback: T, find: () => Promise<T>): Promise<T> {
  if (attempts === 'none') return fallback;
  try {
    return await find();
  } catch (error) {
    const isUnclear = error instanceof UnsureWriteError || error instanceof FailedLookupError;
    if (isUnclear && attempts === 'unknown') return fallback;
    throw error;
  }
}

/**
 * Looks up a write after a server error, because the server may have finished the work before. Returns undefined if the
 * server can't tell. The user then sees the error.
 */
async function findAfterFailure<T>(error: unknown, find: () => Promise<T>): Promise<T | undefined> {
  const isServerError = error instanceof RestError && error.isServerError();
  return isServerError ? find().catch(ifUnsure(undefined)).catch(throwUnanswered) : undefined;
}

/** Finds out what the answer to a creation didn't contain: which record it is, or the keys of its new items. */
async function resolveCreatedRecord(created: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  if (created.isNewRow()) return (await findCreatedRecord(created, changes, signal)) ?? throwNotApplied();
  const isKnown = ({ type, primaryKey }: ItemChange) =>
    type === 'deleted' || String(primaryKey) in created.localToRemoteKeyMap;
  return getItemChanges(changes).every(isKnown) ? created : readCreatedRecord(created, changes, signal);
}

/** Finds out the keys of new items that the answer to an update didn't contain. */
async function resolveItemKeys(saved: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  const isKeyMissing = ({ type, primaryKey }: ItemChange) =>
    type === 'created' && primaryKey !== undefined && !(String(primaryKey) in saved.localToRemoteKeyMap);
  const missing = convertItemChanges(changes, (item) => (isKeyMissing(item) ? item : []));
  const items = await findCreatedItems(saved, missing, signal).catch(ifUnsure(undefined));
  if (items && items.length < getItemChanges(missing).length) return throwNotApplied();
  for (const { localKey, key } of items ?? []) saved.localToRemoteKeyMap[localKey] = key;
  return saved;
}

/**
 * To delete an item whose creation got no answer, its key on the server must be found first. Turns such deletions into
 * creations with only the conflict ID, so that `findCreatedItems` looks these items up.
 */
const withWithdrawnItems = (row: Row, changes: ChangeTree): ChangeTree =>
  convertItemChanges(changes, (item, name) => {
    if (item.type !== 'deleted' || !isLocalPrimaryKey(item.primaryKey)) return item;
    const { typeDefinition } = row.getDefinition();
    const itemStates = row.base.map((state) => findItem(state, name, typeDefinition, item.primaryKey));
    const value = itemStates.find((each) => each?.[CONFLICT_ID])?.[CONFLICT_ID];
    return value ? { ...item, type: 'created', changes: { [CONFLICT_ID]: { change: 'created', value } } } : item;
  });

function throwNotApplied(): never {
  throw new ChangeNotAppliedError();
}

/** Turns new items that another user has added, too, into changes to the other user's. */
async function reuseSharedItems(row: Row, changes: ChangeTree, signal?: AbortSignal): Promise<ChangeTree> {
  const text = 'Failed to look for items that another user has also added: ';
  const shared = await orElse(text, [], () => findSharedItems(row, changes, signal));
  return shared.length > 0 ? useServerKeys(row, changes, shared) : changes;
}

/** Turns creations that the server already has from an earlier attempt into updates. */
async function reuseCreatedItems(row: Row, allChanges: ChangeTree, signal?: AbortSignal): Promise<ChangeTree> {
  const found = await findCreatedItems(row, withWithdrawnItems(row, allChanges), signal);
  if (found.length === 0) return allChanges;
  const items = found.filter(({ key }) => isKey(key));
  // Items without a key can't be updated.
  const changes = convertItemChanges(allChanges, (item) =>
    item.type === 'created' && found.some(({ localKey }) => localKey === getConflictId(item.changes)) ? [] : item,
  );
  const { typeDefinition: type } = row.getDefinition();
  // The server has the items as the user wrote them, unless another user has changed them since.
  const written = toWrittenState(changes, type);
  row.base = [Object.fromEntries(items.map(({ childName }) => [childName, written[childName]])), ...row.base];
  return useServerKeys(row, changes, items);
}

/** Replaces the local keys of items that the server already has, and turns their creations into updates. */
async function useServerKeys(row: Row, changes: ChangeTree, items: readonly CreatedItem[]): Promise<ChangeTree> {
  const { typeDefinition: type } = row.getDefinition();
  for (const { childName, localKey, key } of items) {
    const keyName = type.children.get(childName)?.primaryKey ?? '';
    row.substituteRemoteChildKey(childName, localKey, { [keyName]: key });
    // If this save fails, the next one must not create the item again.
    const changes = { [keyName]: { change: 'created', value: key } } as const;
    const item = { type: 'created', primaryKey: key, changes } as const;
    applyChanges(row.getSnapshot() ?? {}, { [childName]: { type: 'child', children: [item] } }, type);
    for (const state of row.base) Object.assign(findItem(state, childName, type, localKey) ?? {}, { [keyName]: key });
  }
  await storeItemKeys(row);
  return insertServerKeys(changes, type, undefined, new Map(items.map(({ localKey, key }) => [localKey, String(key)])))
    .changes;
}
