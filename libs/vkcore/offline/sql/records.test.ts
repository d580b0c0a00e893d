/*
 * Checks how server records are stored, merged with stored values, indexed, rekeyed and counted in
 * the database of a simulated phone. Before each test, the shared `manager` is replaced by one on
 * a new phone. Tests write through it and read back through it or with raw SQL. Raw SQL also
 * plants values that no server sent, which show whether a later write kept or replaced them. The
 * table of cases at the end doesn't use `manager`: its functions get a manager as a parameter.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { runSql, startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { findHalfWrite } from '../killedWrites.testing.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const { typeDefinition: type } = sampleShape();

/**
 * Serves both as a record to store and, without a payload, as a reference for reading:
 * `conditionOf` looks up by type and key unless there is a positive object id.
 */
function createDeal(primaryKey: string, payload: RecordValues | null = null): ObjectDescrip {
  const descriptor = new ObjectDescrip();
  return Object.assign(descriptor, { objectType: 'deals', primaryKey, payload });
}

const findOpen = async (manager: PersistenceManager) => {
  const open = new Map([['Status', { operator: 'equals', value: 'OPEN', conjunction: undefined }]]);
  return (await manager.getObjectsWithQuery(createDeal(''), open)).map(({ primaryKey }) => primaryKey);
};

let manager: PersistenceManager;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
});

// One test replaces `Date`, which must not leak into the next one.
afterEach(() => {
  vi.useRealTimers();
  Runtime.current.end();
});

describe('a record from the server', () => {
  it('keeps attributes that a list lacks, and its favorite mark', async () => {
    const detail = { Name: 'Boat', Amount: 5, _userFavorite: true, Note: { items: [{ NoteId: 1, Text: 'a' }] } };
    const objectId = await manager.addObject(createDeal('1', detail), false, type);
    // Makes the column contradict the `_userFavorite: true` in the stored payload. The list below
    // sends no mark, so the column must win. If the mark were read after merging, the old payload
    // would bring it back.
    await runSql("UPDATE object SET is_favourite = 'n'");
    expect(await manager.addObject(createDeal('1', { Name: 'Ship' }), true, type)).toBe(objectId);
    expect(await manager.getObject(createDeal('1'))).toMatchObject({
      objectId,
      payload: { ...detail, Name: 'Ship' },
      hasCanonical: 'y',
      isFavourite: 'n',
    });

    // Nothing is stored under this key, so a merged record has no `hasCanonical` to take over, and
    // 'n' is written.
    await manager.addObject(createDeal('2', { Name: 'Car' }), true, type);
    expect(await manager.getObject(createDeal('2'))).toMatchObject({ payload: { Name: 'Car' }, hasCanonical: 'n' });
    expect(await manager.getObject(createDeal('3'))).toEqual(new ObjectDescrip());
  });

  it('is found together with another one that has the same values', async () => {
    for (const key of ['1', '2'])
      await manager.addObject(createDeal(key, { Name: 'Boat', Status: 'OPEN' }), false, type);
    expect(await findOpen(manager)).toEqual(['1', '2']);
    expect(await manager.getObjectIndicesForPrimaryKey(createDeal('2'))).toMatchObject({ pri_key: '2', Name: 'Boat' });
  });

  it('is only written if its values have changed', async () => {
    const boat = { Name: 'Boat', Status: 'OPEN' };
    await manager.addObject(createDeal('1', boat), false, type);
    // Writing the record again would replace this value.
    await runSql("UPDATE deals_indices SET Status = 'SEEN'");
    const statusOf = async () => (await manager.getObjectIndicesForPrimaryKey(createDeal('1')))?.Status;
    await manager.addObject(createDeal('1', boat), false, type);
    // Merging adds the stored Status, so the values equal the stored ones and the index stays
    // untouched.
    await manager.addObject(createDeal('1', { Name: 'Boat' }), true, type);
    expect(await statusOf()).toBe('SEEN');
    await manager.addObject(createDeal('1', { Name: 'Ship' }), true, type);
    expect(await statusOf()).toBe('OPEN');

    const sent = { DealId: 1, Status: 'OPEN' };
    await manager.storeObjects(1, [sent], type, false);
    // The first copy equals the stored record and counts as unchanged, but the second differs. Its
    // id must then leave `unchangedIds`, or the index would keep OPEN.
    await manager.storeObjects(1, [sent, { ...sent, Status: 'WON' }], type, false);
    expect(await statusOf()).toBe('WON');
  });

  it('counts as used once within a minute', async () => {
    await manager.addObject(createDeal('1', {}), false, type);
    // Fakes nothing but `Date`, so real timers keep working for asynchronous code.
    vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 });
    const uses = [];
    for (const seconds of [0, 30, 61]) {
      vi.advanceTimersByTime(seconds * 1000);
      await manager.getObject(createDeal('1'), true);
      uses.push(...(await runSql('SELECT count, last_accessed FROM object_access')));
    }
    // A use moves `last_accessed` even if it isn't counted, so the minute starts again. At
    // 1,030,000 the limit is 1,060,000, and the count stays 1. At 1,091,000 the limit is
    // 1,090,000, and the count becomes 2.
    expect(uses).toEqual([
      { count: 1, last_accessed: 1_000_000 },
      { count: 1, last_accessed: 1_030_000 },
      { count: 2, last_accessed: 1_091_000 },
    ]);
  });
});

describe('a record that gets the server’s key', () => {
  it('keeps its id, favorite mark and uses, even if the device has already stored a copy with that key', async () => {
    const objectId = await manager.addObject(createDeal('local_1_key', { Name: 'Boat', Status: 'OPEN' }), false, type);
    await runSql("UPDATE object SET is_favourite = 'y'");
    await runSql('UPDATE object_access SET count = 3');
    await runSql("INSERT INTO locations VALUES ('local_1_key', 'deals')");
    // Type and key are unique in `object`, so this copy must be removed before the local record
    // can take over key 77.
    await manager.addObject(createDeal('77', { Name: 'Boat', Status: 'OPEN' }), true, type);

    await manager.updateObject(Object.assign(createDeal('77', { Name: 'Boat', Status: 'OPEN' }), { objectId }));
    expect(await manager.getObject(createDeal('77'))).toMatchObject({ objectId, isFavourite: 'y' });
    expect(await findOpen(manager)).toEqual(['77']);
    // A single row shows that the copy's own count is gone and the local record's row was renamed.
    expect(await runSql('SELECT pri_key, count, obj_id FROM object_access')).toEqual([
      { pri_key: '77', count: 3, obj_id: objectId },
    ]);
    expect(await runSql('SELECT pri_key FROM locations')).toEqual([{ pri_key: '77' }]);
  });
});

/**
 * The case that changes the key refers to this record as object id 1, so it must be the first one
 * stored in its database.
 */
const storeBoat = (phone: PersistenceManager) =>
  phone.addObject(createDeal('1', { Name: 'Boat', Status: 'OPEN' }), false, type);
const doNothing = async () => {};

it.each<[string, (phone: PersistenceManager) => Promise<unknown>, (phone: PersistenceManager) => Promise<unknown>]>([
  ['adding the first record of a type', doNothing, storeBoat],
  ['changing a record', storeBoat, (phone) => phone.addObject(createDeal('1', { Status: 'CLOSED' }), true, type)],
  [
    'giving a record another key',
    storeBoat,
    (phone) => phone.updateObject(Object.assign(createDeal('77', {}), { objectId: 1 })),
  ],
  ['deleting a record', storeBoat, (phone) => phone.deleteObject(createDeal('1'))],
  ['counting a use', storeBoat, (phone) => phone.updateObjectAccess(createDeal('1'))],
  [
    'indexing another attribute',
    storeBoat,
    (phone) => phone.createIndicesTableForResource('deals', new Map([['Amount', 'number']])),
  ],
  ['limiting the storage', doNothing, (phone) => phone.setMaximumStorageLimit(1)],
])('finishes %s completely or not at all if the phone dies', async (_, prepare, write) => {
  expect(await findHalfWrite(prepare, write)).toBeUndefined();
});
