import { RestError } from '../../errors/restError.ts';
import { applyChanges } from '../../model/changeTree.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../util/changes.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { putInKeys, rememberItemKeys } from './localKeys.ts';
import { findCreatedItems, findCreatedRecord, readCreatedRecord } from './sentBefore.ts';
import { failUnanswered, sendWrite, settle } from './serverWrites.ts';

/**
 * Creates or updates a record, and gives it as the server has it then, with the keys of its new items in
 * `localToRemoteKeyMap`. With `wasSent`, what the server has from an earlier attempt is not created again.
 */
export async function saveRecord(row: Row, changes: ChangeTree, wasSent: boolean, signal?: AbortSignal): Promise<Row> {
  if (wasSent) await settle();
  return row.isNewRow() ? createRecord(row, changes, wasSent, signal) : updateRecord(row, changes, wasSent, signal);
}

/** Saves several records in one request: all of them or none. */
export async function saveTogether(
  rows: readonly Row[],
  changes: readonly ChangeTree[],
  signal?: AbortSignal,
): Promise<readonly Row[]> {
  const saved = await sendWrite(() => new RemoteDataProvider(signal).sendMultipleChanges(rows, changes));
  return Promise.all(
    saved.map((row, place) => (rows[place]?.isNewRow() ? learnItems(row, changes[place] ?? {}, signal) : row)),
  );
}

async function createRecord(row: Row, changes: ChangeTree, wasSent: boolean, signal?: AbortSignal): Promise<Row> {
  const { ended } = Runtime.current;
  const found = wasSent ? await findCreatedRecord(row, changes, signal) : undefined;
  if (found) return found;
  ended.throwIfAborted();
  try {
    const created = await sendWrite(() => new RemoteDataProvider(signal).createObject(row, changes));
    return await learnItems(created, changes, signal);
  } catch (error) {
    const created = isOfServer(error) ? await findCreatedRecord(row, changes, signal).catch(failUnanswered) : undefined;
    if (created) return created;
    throw error;
  }
}

/** Some servers answer with a new record, but without the items that came with it. */
function learnItems(created: Row, changes: ChangeTree, signal?: AbortSignal): Row | Promise<Row> {
  const items = Object.values(changes).flatMap((change) => (isChildChange(change) ? change.children : []));
  const isKnown = ({ type, primaryKey }: ItemChange) =>
    type === 'deleted' || String(primaryKey) in created.localToRemoteKeyMap;
  return items.every(isKnown) ? created : readCreatedRecord(created, changes, signal);
}

async function updateRecord(row: Row, changes: ChangeTree, wasSent: boolean, signal?: AbortSignal): Promise<Row> {
  const { ended } = Runtime.current;
  const left = wasSent ? await leaveCreatedItems(row, changes, signal) : changes;
  ended.throwIfAborted();
  try {
    return await sendWrite(() => new RemoteDataProvider(signal).updateObject(row, left));
  } catch (error) {
    if (isOfServer(error)) await leaveCreatedItems(row, left, signal).catch(failUnanswered);
    throw error;
  }
}

/** A server may fail after the work is done. */
const isOfServer = (error: unknown) => error instanceof RestError && error.isServerError();

/** Changes those items that the server has already. From now on they are known by its keys. */
async function leaveCreatedItems(row: Row, changes: ChangeTree, signal?: AbortSignal): Promise<ChangeTree> {
  const items = await findCreatedItems(row, changes, signal);
  if (items.length === 0) return changes;
  const { typeDefinition: type } = row.getDefinition();
  for (const { childName, localKey, key } of items) {
    const keyName = type.children.get(childName)?.primaryKey ?? '';
    row.substituteRemoteChildKey(childName, localKey, { [keyName]: key });
    // Should this save fail, the next one of the row must not take the item for a new one.
    const item = {
      type: 'created',
      primaryKey: key,
      changes: { [keyName]: { change: 'created', value: key } },
    } as const;
    applyChanges(row.getSnapshot() ?? {}, { [childName]: { type: 'child', children: [item] } }, type);
  }
  await rememberItemKeys(row);
  return putInKeys(changes, type, undefined, new Map(items.map(({ localKey, key }) => [localKey, String(key)])))
    .changes;
}
