/*
 * Tests on a simulated phone what survives when cached data is removed by type, by age, or
 * completely for one user. Several tests start from `prepareWrites`, which leaves two queued
 * writes, and then compare the queue, local queries and raw tables. `phone.fail` makes database
 * calls fail, to reach the paths for databases that can't be cleared. Each test gets a new phone
 * and manager, so row ids and sequence numbers can be compared literally.
 */
import { DatabaseError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { runSql, startSample } from '../database.testing.ts';
import { AttachmentDescrip } from '../descriptors/attachmentDescrip.ts';
import { LOVDescrip } from '../descriptors/lovDescrip.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { findHalfWrite } from '../killedWrites.testing.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const shape = sampleShape();
const type = shape.typeDefinition;

function createDeal(primaryKey: string): ObjectDescrip {
  const payload = { DealId: primaryKey, Name: 'Boat', Status: 'OPEN' };
  return Object.assign(new ObjectDescrip(), { objectType: 'deals', primaryKey, payload });
}

/** Stores two records from the server, changes one of them, and creates a third one offline. */
async function prepareWrites(manager: PersistenceManager): Promise<void> {
  // Record 2 never gets a pending write, so it's the one that clearing may remove.
  for (const key of ['1', '2']) await manager.addObject(createDeal(key), false, type);
  const row = new Row(shape, { DealId: 1, Status: 'OPEN' });
  row.put('Status', 'CLOSED');
  const facts = { objectType: 'deals', typeName: shape.id };
  const update = Object.assign(new PendingTransactionQDescrip(), facts, { modifiedPayload: row.getChanges() });
  await manager.updateObjectLocally(update, createDeal('1'), row);
  const created = new Row(shape, { ConflictId: 'c' }, true);
  const creation = Object.assign(new PendingTransactionQDescrip(), facts, { modifiedPayload: created.getChanges() });
  // The new record has no key of the server yet. It's the third one stored, and gets the key
  // `local_3_key`.
  await manager.createObjectLocally(creation, Object.assign(createDeal(''), { payload: {} }), 'DealId', created);
}

/**
 * Returns the keys joined with commas, or an empty string if no record matches.
 */
async function findByStatus(manager: PersistenceManager, value: string): Promise<string> {
  const query = new Map([['Status', { operator: 'equals', value, conjunction: undefined }]]);
  return (await manager.getObjectsWithQuery(createDeal(''), query)).map(({ primaryKey }) => primaryKey).join();
}

const readQueue = async (manager: PersistenceManager) =>
  (await manager.getPendingTransactionQ()).map(({ seqNo, primaryKey }) => [seqNo, primaryKey]);

/**
 * The sequence number and record key of the two writes from `prepareWrites`: first the change,
 * then the creation. Restored writes must have the same numbers.
 */
const pendingWrites = [
  [1, '1'],
  [2, 'local_3_key'],
];

let phone: SimulatedPhone;
let manager: PersistenceManager;

beforeEach(async () => {
  phone = new SimulatedPhone();
  manager = await startSample(phone);
});

afterEach(() => {
  // Must run even if the test with the fake date fails, or later tests would run 31 days ahead.
  vi.useRealTimers();
  Runtime.current.end();
});

it('clearing a type keeps records with pending writes', async () => {
  await prepareWrites(manager);
  // `deals.Note` is a child collection of `deals` and must go with it. `deals2` only starts with
  // the same letters, and must stay because no dot follows the name.
  await manager.storeChildObjects(1, [{ NoteId: 1 }], 'deals.Note', 'NoteId', '2');
  await manager.storeChildObjects(2, [{ Id: 1 }], 'deals2', 'Id', '2');
  expect(await manager.clearTypes(['deals'])).toBe(true);
  expect(await runSql('SELECT pri_key, obj_type FROM object ORDER BY obj_id')).toEqual([
    { pri_key: '1', obj_type: 'deals' },
    { pri_key: 'local_3_key', obj_type: 'deals' },
    { pri_key: '1', obj_type: 'deals2' },
  ]);
  // Clearing has dropped the index table of `deals`, so this also shows that a query still works
  // afterwards.
  expect(await findByStatus(manager, 'OPEN')).toBe('local_3_key');

  // A failed statement makes `clearTypes` return false; it doesn't reject.
  phone.fail('databases.execute', new DatabaseError('statement', 'database is locked'));
  expect(await manager.clearTypes(['deals'])).toBe(false);
});

it('keeps pending writes for their owner when the user’s data is removed', async () => {
  await prepareWrites(manager);
  await manager.clearAllTables('lars@crm');
  expect([await readQueue(manager), await findByStatus(manager, 'OPEN')]).toEqual([[], '']);
  // Another user must not receive the parked writes.
  await manager.bringBackWrites('lea@crm');
  expect(await readQueue(manager)).toEqual([]);

  // The server's copy of record 1 is stored again before its owner's writes return. The restored
  // change must win over it, so the record is found as `CLOSED`.
  await manager.addObject(createDeal('1'), true, type);
  await manager.bringBackWrites('lars@crm');
  expect(await readQueue(manager)).toEqual(pendingWrites);
  expect([await findByStatus(manager, 'OPEN'), await findByStatus(manager, 'CLOSED')]).toEqual(['local_3_key', '1']);
  // Record 2 had no pending write, so it wasn't parked and doesn't come back.
  expect(await runSql('SELECT obj_id FROM object_access ORDER BY obj_id')).toEqual([{ obj_id: 1 }, { obj_id: 3 }]);

  // Without an owner the writes are discarded, so there is nothing to bring back.
  await manager.clearAllTables('');
  await manager.bringBackWrites('');
  expect(await readQueue(manager)).toEqual([]);
});

it('replaces a database that cannot be emptied, and saves the pending writes', async () => {
  await prepareWrites(manager);
  // With one failure, emptying the tables fails but the rescue succeeds, so the call resolves and
  // the writes can still be restored.
  phone.fail('databases.execute', new DatabaseError('statement', 'database or disk is full'));
  await manager.clearAllTables('lars@crm');
  expect(await runSql('SELECT * FROM object')).toEqual([]);
  await manager.addObject(createDeal('5'), true, type);
  await manager.bringBackWrites('lars@crm');
  expect(await readQueue(manager)).toEqual(pendingWrites);

  const error = new DatabaseError('statement', 'disk image is malformed');
  // With two failures the rescue fails as well. The call then rejects with that error, but only
  // after the database was replaced, so no data remains for the next user.
  for (const _ of [1, 2]) phone.fail('databases.execute', error);
  await expect(manager.clearAllTables('lars@crm')).rejects.toBe(error);
  expect(await runSql('SELECT * FROM object')).toEqual([]);
});

it('removes old answers with their files, and all lists of values on request', async () => {
  const add = async (url: string) => {
    const urlId = await manager.getUrlId(url, '@attachments');
    await manager.addAttachment(Object.assign(new AttachmentDescrip(), { urlId, documentId: url }));
    await manager.addLOV(Object.assign(new LOVDescrip(), { urlId, data: [url] }));
    const store = await DocumentStoreRegistry.getAttachmentStore();
    await store?.upsert(url, null, new Blob(['file']));
    // Gives the stored file and the list for this URL. Both are null once they are removed.
    return { urlId, read: async () => [await store?.findByKey(url), (await manager.getLOV(urlId)).data] };
  };
  const oldUrl = await add('old');
  // Only the date is faked, because `vi.waitFor` below needs real timers. The old answer is now 31
  // days old, the next one is new.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 60 * 60 * 1000 });
  const recentUrl = await add('recent');
  expect(await manager.clearOldUrls()).toBe(true);
  // `clearOldUrls` doesn't wait until the files are deleted, so the test has to poll.
  await vi.waitFor(async () => expect(await oldUrl.read()).toEqual([null, null]));
  expect(await recentUrl.read()).toEqual([expect.any(String), ['recent']]);
  expect(await manager.getAttachmentsByUrlId([oldUrl.urlId, recentUrl.urlId])).toMatchObject([
    { documentId: 'recent' },
  ]);
  await manager.expireLists();
  // An expired list keeps its data and only loses its time, unlike a flushed one.
  expect(await manager.getLOV(recentUrl.urlId)).toMatchObject({ timestamp: 0, data: ['recent'] });
  await manager.flushLOVData();
  expect((await manager.getLOV(recentUrl.urlId)).data).toBeNull();
});

it('clears a type completely or not at all if the phone dies', async () => {
  expect(await findHalfWrite(prepareWrites, (phoneManager) => phoneManager.clearTypes(['deals']))).toBeUndefined();
});

it('restored writes don’t remove the records of newer writes', async () => {
  await prepareWrites(manager);
  await manager.clearAllTables('lars@crm');
  await prepareWrites(manager);
  await manager.bringBackWrites('lars@crm');
  // The join leaves out queued writes whose record is gone. Two rounds with two writes each make
  // 4, so a lower number means that restoring has removed a record.
  const sql = 'SELECT seq_no FROM pending_transaction_q JOIN object USING (obj_id)';
  expect(await runSql(sql)).toHaveLength(4);
});
