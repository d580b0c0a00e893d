import { records } from '../../constants/records.ts';
import { RestError } from '../../errors/restError.ts';
import { applyChanges } from '../../model/changeTree.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { type Change, type ChangeTree, type ItemChange, isChildChange } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { findItem } from '../remote/writes/recordLinks.ts';
import { ChangeNotAppliedError } from '../remote/writes/writtenRecord.ts';
import { putInKeys, rememberItemKeys } from './localKeys.ts';
import {
  FailedLookupError,
  findCreatedItems,
  findCreatedRecord,
  orUnsure,
  readCreatedRecord,
  UnsureWriteError,
} from './sentBefore.ts';
import { keepSent, sendWrite, throwUnanswered, untilServerSettled } from './serverWrites.ts';

const { CONFLICT_ID } = records;

/**
 * What is known of earlier attempts at a save:
 * - "none": there were none.
 * - "unknown": no one remembers any. The server is asked all the same, and gets the save unless it tells that it has it.
 * - "unanswered": the server may have it. When it can't tell, the save fails with an `UnsureWriteError`.
 */
export type Attempts = 'none' | 'unknown' | 'unanswered';

/**
 * Creates or updates a record, and returns it as the server has it then, with the keys of its new items
 * in `localToRemoteKeyMap`. What the server has from an earlier attempt is not created again.
 */
export async function saveRecord(
  row: Row,
  changes: ChangeTree,
  attempts: Attempts,
  signal?: AbortSignal,
): Promise<Row> {
  if (attempts !== 'none') await untilServerSettled();
  return row.isNewRow() ? createRecord(row, changes, attempts, signal) : updateRecord(row, changes, attempts, signal);
}

/** Saves several records in one request: all of them or none. */
export async function saveTogether(
  rows: readonly Row[],
  changes: readonly ChangeTree[],
  signal?: AbortSignal,
): Promise<readonly Row[]> {
  const saved = await sendWrite(() => new RemoteDataProvider(signal).sendMultipleChanges(rows, changes));
  return Promise.all(
    saved.map((row, place) => {
      const own = changes[place] ?? {};
      const learn = rows[place]?.isNewRow() ? resolveCreatedRecord : resolveItemKeys;
      return learn(row, own, signal).catch(keepSent);
    }),
  );
}

async function createRecord(row: Row, changes: ChangeTree, attempts: Attempts, signal?: AbortSignal): Promise<Row> {
  const { ended } = Runtime.current;
  const found = await findEarlier(attempts, undefined, () => findCreatedRecord(row, changes, signal));
  if (found) return found;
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
  const left = await findEarlier(attempts, changes, () => reuseCreatedItems(row, changes, signal));
  ended.throwIfAborted();
  try {
    const saved = await sendWrite(() =>
      new RemoteDataProvider(signal).updateObject(row, left, attempts === 'unanswered'),
    );
    return await resolveItemKeys(saved, left, signal).catch(keepSent);
  } catch (error) {
    await findAfterFailure(error, () => reuseCreatedItems(row, left, signal));
    throw error;
  }
}

/** Asks what the server has from earlier attempts. `otherwise` is for those that nobody knows of. */
async function findEarlier<T>(attempts: Attempts, otherwise: T, find: () => Promise<T>): Promise<T> {
  if (attempts === 'none') return otherwise;
  try {
    return await find();
  } catch (error) {
    const isUntold = error instanceof UnsureWriteError || error instanceof FailedLookupError;
    if (isUntold && attempts === 'unknown') return otherwise;
    throw error;
  }
}

/** A server may fail after the work is done. Undefined when it can't tell: the user hears of the failure. */
async function findAfterFailure<T>(error: unknown, find: () => Promise<T>): Promise<T | undefined> {
  const isOfServer = error instanceof RestError && error.isServerError();
  return isOfServer ? find().catch(orUnsure(undefined)).catch(throwUnanswered) : undefined;
}

/** Finds out what the answer to a creation did not tell: which record it is, or the keys of the items that came with it. */
async function resolveCreatedRecord(created: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  if (created.isNewRow()) return (await findCreatedRecord(created, changes, signal)) ?? failWithoutEffect();
  const items = Object.values(changes).flatMap((change) => (isChildChange(change) ? change.children : []));
  const isKnown = ({ type, primaryKey }: ItemChange) =>
    type === 'deleted' || String(primaryKey) in created.localToRemoteKeyMap;
  return items.every(isKnown) ? created : readCreatedRecord(created, changes, signal);
}

/** Finds out the keys of new items that the answer to an update did not tell. */
async function resolveItemKeys(saved: Row, changes: ChangeTree, signal?: AbortSignal): Promise<Row> {
  const { children } = saved.getDefinition().typeDefinition;
  const isUntold = ({ type, primaryKey }: ItemChange) =>
    type === 'created' && !(String(primaryKey) in saved.localToRemoteKeyMap);
  const untold = Object.entries(changes).flatMap(([name, change]) => {
    const items = isChildChange(change) && children.get(name)?.primaryKey ? change.children.filter(isUntold) : [];
    return items.map((item) => ({ [name]: { type: 'child', children: [item] } }) as const);
  });
  const found = await Promise.all(
    untold.map((item) => findCreatedItems(saved, item, signal).catch(orUnsure(undefined))),
  );
  if (found.some((items) => items?.length === 0)) return failWithoutEffect();
  for (const { localKey, key } of found.flatMap((items) => items ?? [])) saved.localToRemoteKeyMap[localKey] = key;
  return saved;
}

/** Deleting an item whose creation got no answer requires the server's key. Its conflict ID is in the known states. */
function withWithdrawnItems(row: Row, changes: ChangeTree): ChangeTree {
  const { children } = row.getDefinition().typeDefinition;
  const wanted = Object.entries(changes).map(([name, change]): [string, Change] => {
    if (!isChildChange(change)) return [name, change];
    const items = change.children.map((item): ItemChange => {
      if (item.type !== 'deleted' || !isLocalPrimaryKey(item.primaryKey)) return item;
      const known = row.base.map((state) =>
        findItem(state, name, children.get(name)?.primaryKey ?? '', item.primaryKey),
      );
      const value = known.find((each) => each?.[CONFLICT_ID])?.[CONFLICT_ID];
      return value ? { ...item, type: 'created', changes: { [CONFLICT_ID]: { change: 'created', value } } } : item;
    });
    return [name, { ...change, children: items }];
  });
  return Object.fromEntries(wanted);
}

function failWithoutEffect(): never {
  throw new ChangeNotAppliedError();
}

/** Changes those items that the server has already. From now on they are known by its keys. */
async function reuseCreatedItems(row: Row, changes: ChangeTree, signal?: AbortSignal): Promise<ChangeTree> {
  const items = await findCreatedItems(row, withWithdrawnItems(row, changes), signal);
  if (items.length === 0) return changes;
  const { typeDefinition: type } = row.getDefinition();
  const states = [...row.base, toWrittenState(changes, type)];
  for (const { childName, localKey, key } of items) {
    const keyName = type.children.get(childName)?.primaryKey ?? '';
    row.substituteRemoteChildKey(childName, localKey, { [keyName]: key });
    // Should this save fail, the next one must not create the item again.
    const changes = { [keyName]: { change: 'created', value: key } } as const;
    const item = { type: 'created', primaryKey: key, changes } as const;
    applyChanges(row.getSnapshot() ?? {}, { [childName]: { type: 'child', children: [item] } }, type);
    // The server has the item as the user wrote it, unless another user has changed it since.
    const known = states.map((state) => {
      const item = findItem(state, childName, keyName, localKey);
      return { [childName]: { items: item ? [{ ...item, [keyName]: key }] : [] } };
    });
    row.base = [...row.base, ...known];
  }
  await rememberItemKeys(row);
  return putInKeys(changes, type, undefined, new Map(items.map(({ localKey, key }) => [localKey, String(key)])))
    .changes;
}
