/*
 * Runs the offline store against a simulated phone and checks what remains in the queue, the cache
 * and the local queries after edits, creations, deletions, cancellations and server answers. The
 * helpers play the part of a screen: they change a Row, hand its changes to the manager and take a
 * snapshot. Most assertions compare the queue in a short text form, or the keys that a query by
 * Status finds. The last test repeats the main writes with an interruption, to show that none of
 * them is left half done.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { Constants } from '../../constants/index.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { runSql, startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { findHalfWrite } from '../killedWrites.testing.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const shape = sampleShape();
const type = shape.typeDefinition;

/**
 * The defaults describe no particular deal, which is enough for queries. Keys may be passed as
 * numbers, since they are converted to texts here.
 */
function createDeal(primaryKey: unknown = '', payload: RecordValues | null = null): ObjectDescrip {
  return Object.assign(new ObjectDescrip(), { objectType: 'deals', primaryKey: String(primaryKey), payload });
}

/**
 * Only a local key contains the object id. For a record with a server key, objId stays 0, and the
 * entry doesn't tell which stored object it belongs to.
 */
function toQueueEntry(row: Row): PendingTransactionQDescrip {
  const key = row.getPrimaryKeyValue();
  return Object.assign(new PendingTransactionQDescrip(), {
    objectType: 'deals',
    typeName: shape.id,
    modifiedPayload: row.getChanges(),
    originalEtag: row.getEtag(),
    objId: isLocalPrimaryKey(key) ? Number(getPrimaryKeyFromLocalPrimaryKey(key)) : 0,
  });
}

/**
 * Storing the row also gives it its local key, which the tests read from it afterwards. It then
 * stops being new and gets a snapshot, so that a following edit is queued as an update with just
 * its own changes.
 */
async function create(manager: PersistenceManager, values: RecordValues): Promise<Row> {
  const row = new Row(shape, {}, true);
  Object.assign(row.getCurrentValues(), { ConflictId: '1', ...values });
  await manager.createObjectLocally(toQueueEntry(row), createDeal('', {}), type.primaryKey, row);
  row.setIsNewRow(false);
  row.createSnapshot();
  return row;
}

/**
 * The snapshot comes last: getChanges compares with it, so the next edit doesn't repeat these
 * values. If the manager rejects the edit, no snapshot is taken.
 */
async function edit(manager: PersistenceManager, row: Row, values: RecordValues): Promise<void> {
  Object.assign(row.getCurrentValues(), values);
  await manager.updateObjectLocally(toQueueEntry(row), createDeal(row.getPrimaryKeyValue()), row);
  row.createSnapshot();
}

const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };

/**
 * Cache and row each get their own copy, so edits can't alter the shared boat that later
 * assertions compare with.
 */
async function fetchBoat(manager: PersistenceManager): Promise<Row> {
  await manager.addObject(createDeal(1, { ...boat }), false, type);
  return new Row(shape, { ...boat });
}

async function findByStatus(manager: PersistenceManager, value: string): Promise<readonly string[]> {
  const query = new Map([['Status', { operator: 'equals', value, conjunction: undefined }]]);
  return (await manager.getObjectsWithQuery(createDeal(), query)).map(({ primaryKey }) => primaryKey);
}

/**
 * Marks the write at this position in the queue as refused. The number of tries decides the
 * delivery: with 0, the server can't have seen the write, and with more, it may have applied it
 * even though the phone noted a failure.
 */
async function failWrite(manager: PersistenceManager, index: number, tryCount = 3): Promise<void> {
  const entry = (await manager.getPendingTransactionQ())[index];
  if (!entry) throw new Error('No such entry');
  const exception = 'Name is too long';
  await manager.updatePendingTransaction(
    Object.assign(entry, {
      transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_FAILED,
      tryCount,
      delivery: tryCount > 0 ? 'possibly received' : 'not sent',
      exception,
      refusedStatus: 400,
    }),
  );
}

/** The queue as "type state changes", with the values of the changed attributes. */
async function readQueue(manager: PersistenceManager): Promise<readonly string[]> {
  return (await manager.getPendingTransactionQ()).map(({ type: kind, transactionStatus, modifiedPayload }) => {
    const values = Object.entries(modifiedPayload ?? {}).map(([name, change]) => {
      // Attribute changes are objects with a value, but the payload of a method call holds plain
      // values. Both become "name=value", such as "Name=Ship" and "method=submit".
      const value = typeof change === 'object' && change !== null && 'value' in change ? change.value : change;
      return `${name}=${value}`;
    });
    return [kind, transactionStatus, ...values].join(' ');
  });
}

let manager: PersistenceManager;

// Each test starts with a fresh phone, so object ids and queue ids start again and can be written
// as fixed numbers.
beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
});

afterEach(() => {
  Runtime.current.end();
});

describe('an offline edit', () => {
  it('changes which queries find the record, but not the cached values from the server', async () => {
    const row = await fetchBoat(manager);
    await edit(manager, row, { Status: 'CLOSED' });
    await edit(manager, row, { Name: 'Ship' });
    // The query already follows the pending edit, while getObject still returns what the server
    // sent. Cancelling the edit can therefore go back to the cached values.
    expect([await findByStatus(manager, 'OPEN'), await findByStatus(manager, 'CLOSED')]).toEqual([[], ['1']]);
    expect((await manager.getObject(createDeal(1))).payload).toEqual(boat);
    expect(await readQueue(manager)).toEqual(['u pending Status=CLOSED', 'u pending Name=Ship']);
  });

  it('is merged into the write that the server rejected, and later writes don’t undo it', async () => {
    const row = await fetchBoat(manager);
    await edit(manager, row, { Status: 'CLOSED' });
    await edit(manager, row, { Name: 'A much too long name' });
    await edit(manager, row, { Name: 'Still too long', Amount: 5 });
    await failWrite(manager, 1);
    await edit(manager, row, { Name: 'Ship' });
    // Ship goes into the rejected second write. The third write loses its Name, since "Still too
    // long" would otherwise be sent after Ship and overwrite it, and keeps only Amount.
    expect(await readQueue(manager)).toEqual(['u pending Status=CLOSED', 'u pending Name=Ship', 'u pending Amount=5']);
    // The merged write counts as a new one, without the tries and the error of the rejected one.
    expect((await manager.getPendingTransactionQ())[1]).toMatchObject({ tryCount: 0, exception: '' });

    // With 0 tries, the server never got Ship. Going back to Boat therefore leaves nothing to send
    // for Name, and Amount=6 takes the place of the queued 5.
    await failWrite(manager, 1, 0);
    await edit(manager, row, { Name: 'Boat', Amount: 6 });
    expect(await readQueue(manager)).toEqual(['u pending Status=CLOSED', 'u pending Amount=6']);
  });

  it('is sent if it reverts an edit that the server may have received', async () => {
    const row = await fetchBoat(manager);
    await edit(manager, row, { Name: 'Ship' });
    // Three tries mean that the server may already have Ship. Boat has to be sent, although it
    // equals the cached value.
    await failWrite(manager, 0);
    await edit(manager, row, { Name: 'Boat' });
    expect(await readQueue(manager)).toEqual(['u pending Name=Boat']);
  });

  it('isn’t merged into a failed call of a server method', async () => {
    const row = await fetchBoat(manager);
    // The payload of a call is a method with parameters, not a set of attribute changes, so an
    // edit has nothing to merge with. The objId is set by hand because toQueueEntry leaves it 0
    // for a server key.
    const call = Object.assign(toQueueEntry(row), {
      type: Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD,
      objId: 1,
      modifiedPayload: { method: 'submit', parameters: 'all' },
    });
    await manager.addToPendingTransactionQExclusiveLy(call);
    await failWrite(manager, 0);
    await edit(manager, row, { Name: 'Ship' });
    expect(await readQueue(manager)).toEqual(['m failed method=submit parameters=all', 'u pending Name=Ship']);
  });

  it('is rejected and not queued if the record no longer exists', async () => {
    const row = await create(manager, { Name: 'Car' });
    // Cancelling the creation also removes the record, so the following edit has nothing to apply
    // to.
    await manager.deleteItemsFromPendingTransactionQ(await manager.getPendingTransactionQ());
    await expect(edit(manager, row, { Name: 'Bus' })).rejects.toMatchObject({ errorCode: 'VK-404' });
    expect(await readQueue(manager)).toEqual([]);
  });
});

describe('a record that was created offline', () => {
  it('is found by its values and by its local key', async () => {
    const row = await create(manager, { Name: 'Car', Status: 'OPEN' });
    const key = row.getPrimaryKeyValue();
    expect(isLocalPrimaryKey(key)).toBe(true);
    expect(await findByStatus(manager, 'OPEN')).toEqual([key]);
    // The cached payload is empty because the server hasn't sent anything yet. The values exist
    // only in the queued creation, which is checked next.
    expect(await manager.getObject(createDeal(key))).toMatchObject({ payload: {}, hasCanonical: 'y' });
    const [entry] = await manager.getPendingTransactionQ();
    expect(entry?.getChanges()).toMatchObject({ DealId: { change: 'created', value: key }, Name: { value: 'Car' } });
  });

  it('gets the server’s key, also in writes that were queued in the meantime', async () => {
    const row = await create(manager, { Name: 'Car', Status: 'OPEN' });
    const localKey = String(row.getPrimaryKeyValue());
    // Read before the next edit, so that finishSave takes only the creation off the queue. The
    // edit plays a write that was queued while the request was under way.
    const sent = await manager.getPendingTransactionQ();
    await edit(manager, row, { Status: 'CLOSED' });
    const [created] = sent;
    // The server's answer still says OPEN, as it doesn't know the queued edit. The object id
    // connects the answer to the record that was stored under the local key.
    const record = Object.assign(createDeal(77, { DealId: 77, Name: 'Car', Status: 'OPEN' }), { etag: '1' });
    await manager.finishSave(
      Object.assign(record, { objectId: created?.objId }),
      sent,
      new Map([['local_5_key', '8']]),
    );

    expect(await manager.getPendingTransactionQ()).toMatchObject([{ primaryKey: '77' }]);
    // The pending CLOSED still wins over the OPEN from the answer, and the query returns the new
    // key.
    expect(await findByStatus(manager, 'CLOSED')).toEqual(['77']);
    expect(await manager.getRemoteKeyForLocalKey(localKey)).toBe('77');
    expect(await manager.getRemoteKeyForLocalKey('local_5_key')).toBe('8');
    // A screen that was open during the save still has the old key.
    await edit(manager, row, { Name: 'Bus' });
    expect((await manager.getPendingTransactionQ()).map(({ primaryKey }) => primaryKey)).toEqual(['77', '77']);

    // With the object gone, the key can only come from the map of local keys, which has to outlive
    // the record.
    await manager.deleteObject(createDeal(77));
    expect(await manager.getPrimaryKeyForObjectId(created?.objId ?? 0)).toBe('77');
  });

  it('is removed completely if it is deleted before the server knows it', async () => {
    const row = await create(manager, { Name: 'Car', Status: 'OPEN' });
    await edit(manager, row, { Name: 'Bus' });
    await manager.deleteObjectLocally(createDeal(row.getPrimaryKeyValue()), false, shape.id, null);
    expect(await manager.getPendingTransactionQ()).toEqual([]);
    // Reads the tables directly, because a leftover row might not show up in the results of the
    // manager's methods.
    expect(await runSql('SELECT obj_id FROM object UNION SELECT obj_id FROM object_access')).toEqual([]);
    expect(await findByStatus(manager, 'OPEN')).toEqual([]);
  });
});

describe('an offline delete', () => {
  it('replaces earlier writes, and hides the record', async () => {
    await edit(manager, await fetchBoat(manager), { Name: 'Ship' });
    await manager.deleteObjectLocally(createDeal(1), false, shape.id, '3');
    // Deal 2 was never stored, so deleting it queues nothing, and the single entry expected below
    // belongs to deal 1.
    await manager.deleteObjectLocally(createDeal(2), false, shape.id, '3');
    expect(await manager.getPendingTransactionQ()).toMatchObject([
      { type: 'd', originalEtag: '3', typeName: shape.id },
    ]);
    expect(await findByStatus(manager, 'OPEN')).toEqual([]);

    // Cancelling the deletion makes the record visible again, which shows that it was only hidden
    // until then.
    await manager.deleteItemsFromPendingTransactionQ(await manager.getPendingTransactionQ());
    expect(await findByStatus(manager, 'OPEN')).toEqual(['1']);
    // With true, the record goes at once and no deletion is queued. The edit to Ship, which came
    // back with the cancellation, disappears too. The objectId 0 stands for a record that isn't
    // stored.
    await manager.deleteObjectLocally(createDeal(1), true, shape.id, '3');
    expect(await manager.getPendingTransactionQ()).toEqual([]);
    expect((await manager.getObject(createDeal(1))).objectId).toBe(0);
  });
});

// The deletion takes the edit out of the visible queue but doesn't forget it, so the user's input
// survives a change of mind.
it('restores pending edits when the deletion of their record is cancelled', async () => {
  await edit(manager, await fetchBoat(manager), { Name: 'Ship' });
  await manager.deleteObjectLocally(createDeal(1), false, shape.id, '3');
  expect(await readQueue(manager)).toEqual(['d pending']);
  await manager.deleteItemsFromPendingTransactionQ(await manager.getPendingTransactionQ());
  expect(await readQueue(manager)).toEqual(['u pending Name=Ship']);
});

it('cancelling writes restores the results of local queries', async () => {
  const row = await fetchBoat(manager);
  await edit(manager, row, { Status: 'CLOSED' });
  const created = await create(manager, { Status: 'OPEN' });
  await edit(manager, created, { Name: 'Car' });
  const [update, creation] = await manager.getPendingTransactionQ();
  // Only the first two of three writes are cancelled. The edit to Car has to go as well, since its
  // record no longer exists without the creation. The boat is found as OPEN again, and the created
  // deal isn't.
  if (update && creation) await manager.deleteItemsFromPendingTransactionQ([update, creation]);
  expect(await findByStatus(manager, 'OPEN')).toEqual(['1']);
  expect(await manager.getPendingTransactionQ()).toEqual([]);
});

it('understands pending writes of earlier releases', async () => {
  const row = await fetchBoat(manager);
  await edit(manager, row, { Name: 'Ship', Amount: 5 });
  const changes = {
    Name: { change: 'updated', value: 'Ship', replaces: ['Raft'] },
    Amount: { change: 'created', value: 5 },
  };
  // Imitates an old entry: the newer columns are empty, and the earlier values are spread over
  // original_data and "replaces".
  await runSql(`UPDATE pending_transaction_q SET base_data = NULL, delivery = NULL, try_count = 1,
    original_data = '{"Name":"Boat"}', modified_data = '${JSON.stringify(changes)}'`);
  // The first base comes from original_data, with null for Amount because that was created and had
  // no earlier value. The replaced Raft forms a second base. One try without a noted delivery is
  // read as possibly received.
  expect(await manager.getPendingTransactionQ()).toMatchObject([
    { base: [{ Name: 'Boat', Amount: null }, { Name: 'Raft' }], delivery: 'possibly received' },
  ]);
});

it('retries failed writes when the user asks for it', async () => {
  const row = await fetchBoat(manager);
  // No write has failed yet, so each edit gets its own entry.
  for (const Name of ['A', 'B', 'C']) await edit(manager, row, { Name });
  for (const index of [0, 1]) await failWrite(manager, index);
  const states = async (filter?: readonly string[]) =>
    (await manager.getPendingTransactionQ(filter)).map(
      ({ transactionStatus, tryCount, refusedStatus }) => `${transactionStatus} ${tryCount} ${refusedStatus}`,
    );
  expect(await states(['failed'])).toEqual(['failed 3 400', 'failed 3 400']);
  // This filter leaves out the two failed entries, which have 3 tries, and returns the one that
  // wasn't tried.
  expect(await states([Constants.OFFLINE_TRANSACTION_TRY_COUNT])).toEqual(['pending 0 null']);
  // The arguments are ids of entries, not positions: 1 resets the first entry. The third one is
  // already pending and stays as it is, and the second one keeps its failure until all are
  // retried.
  await manager.retryPendingTransaction(1);
  await manager.retryPendingTransaction(3);
  expect(await states()).toEqual(['pending 0 null', 'failed 3 400', 'pending 0 null']);
  await manager.retryPendingTransactions();
  expect(await states()).toEqual(['pending 0 null', 'pending 0 null', 'pending 0 null']);
});

/**
 * Steps get the manager as an argument instead of using the shared one, so that they can run on
 * any phone.
 */
type Step = (manager: PersistenceManager) => Promise<unknown>;

const doNothing = async () => {};
const closeBoat: Step = async (phone) => edit(phone, await fetchBoat(phone), { Status: 'CLOSED' });
const createCar: Step = (phone) => create(phone, { Name: 'Car' });

async function firstEntry(phone: PersistenceManager): Promise<PendingTransactionQDescrip> {
  const [entry] = await phone.getPendingTransactionQ();
  if (!entry) throw new Error('The queue is empty');
  return entry;
}

/**
 * Plays the server's answer to the oldest write in the queue. The values are what the server now
 * has, which may differ from what was sent.
 */
const confirmChange = async (phone: PersistenceManager, values: RecordValues) =>
  phone.finishUpdate(await firstEntry(phone), createDeal(1, values), false, type, new Map());

// The answer equals the cached boat, so comparing it with the cache would show no change. The
// index still has CLOSED from the local edit and must be rewritten anyway.
it('after a save, queries find the record by the server’s values, even if these were already cached', async () => {
  await closeBoat(manager);
  await confirmChange(manager, boat);
  expect([await findByStatus(manager, 'OPEN'), await findByStatus(manager, 'CLOSED')]).toEqual([['1'], []]);
  expect(await manager.getPendingTransactionQ()).toEqual([]);
});

// The first step of each case prepares the state, and the second one is the write that the name
// describes. Fixed ids such as local_1_key work because the car is the first record on its phone.
it.each<[string, Step, Step]>([
  ['creating a record', doNothing, createCar],
  ['changing a record', fetchBoat, (phone) => edit(phone, new Row(shape, { ...boat }), { Status: 'CLOSED' })],
  [
    'joining a rejected write',
    async (phone) => {
      await closeBoat(phone);
      // Without this failure, the edit would get its own entry instead of joining the existing
      // one.
      await failWrite(phone, 0);
    },
    (phone) => edit(phone, new Row(shape, { ...boat }), { Name: 'Ship' }),
  ],
  ['deleting a record', closeBoat, (phone) => phone.deleteObjectLocally(createDeal(1), false, shape.id, null)],
  [
    'deleting a new record',
    createCar,
    (phone) => phone.deleteObjectLocally(createDeal('local_1_key'), false, shape.id, null),
  ],
  [
    'noting that the server created a record',
    createCar,
    async (phone) =>
      phone.finishSave(
        Object.assign(createDeal(77, { DealId: 77 }), { objectId: 1 }),
        await phone.getPendingTransactionQ(),
      ),
  ],
  [
    'noting that the server accepted a change',
    closeBoat,
    (phone) => confirmChange(phone, { ...boat, Status: 'CLOSED' }),
  ],
  [
    'noting that the server deleted a record',
    async (phone) => {
      await fetchBoat(phone);
      // Queues the deletion that finishDelete then takes as the first entry.
      await phone.deleteObjectLocally(createDeal(1), false, shape.id, null);
    },
    async (phone) => phone.finishDelete(await firstEntry(phone)),
  ],
  [
    'cancelling writes',
    async (phone) => {
      // The two writes need opposite repairs: the boat gets its old status back, and the car is
      // removed. Stopping between them would leave a mixture.
      await closeBoat(phone);
      await createCar(phone);
    },
    async (phone) => phone.deleteItemsFromPendingTransactionQ(await phone.getPendingTransactionQ()),
  ],
])('finishes %s completely or not at all if the phone dies', async (_, prepare, write) => {
  // Undefined means that no interruption left a partial result.
  expect(await findHalfWrite(prepare, write)).toBeUndefined();
});
