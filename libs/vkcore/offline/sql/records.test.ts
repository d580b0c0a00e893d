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

function deal(primaryKey: string, payload: RecordValues | null = null): ObjectDescrip {
  const descriptor = new ObjectDescrip();
  return Object.assign(descriptor, { objectType: 'deals', primaryKey, payload });
}

const findOpen = async (manager: PersistenceManager) => {
  const open = new Map([['Status', { operator: 'equals', value: 'OPEN', conjunction: undefined }]]);
  return (await manager.getObjectsWithQuery(deal(''), open)).map(({ primaryKey }) => primaryKey);
};

let manager: PersistenceManager;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
});

afterEach(() => {
  vi.useRealTimers();
  Runtime.current.end();
});

describe('a record from the server', () => {
  it('keeps what a list page does not tell, and its favourite mark', async () => {
    const detail = { Name: 'Boat', Amount: 5, _userFavorite: true, Note: { items: [{ NoteId: 1, Text: 'a' }] } };
    const objectId = await manager.addObject(deal('1', detail), false, type);
    await runSql("UPDATE object SET is_favourite = 'n'");
    expect(await manager.addObject(deal('1', { Name: 'Ship' }), true, type)).toBe(objectId);
    expect(await manager.getObject(deal('1'))).toMatchObject({
      objectId,
      payload: { ...detail, Name: 'Ship' },
      hasCanonical: 'y',
      isFavourite: 'n',
    });

    await manager.addObject(deal('2', { Name: 'Car' }), true, type);
    expect(await manager.getObject(deal('2'))).toMatchObject({ payload: { Name: 'Car' }, hasCanonical: 'n' });
    expect(await manager.getObject(deal('3'))).toEqual(new ObjectDescrip());
  });

  it('is found beside others with the same values', async () => {
    for (const key of ['1', '2']) await manager.addObject(deal(key, { Name: 'Boat', Status: 'OPEN' }), false, type);
    expect(await findOpen(manager)).toEqual(['1', '2']);
    expect(await manager.getObjectIndicesForPrimaryKey(deal('2'))).toMatchObject({ pri_key: '2', Name: 'Boat' });
  });

  it('is written only when it says something new', async () => {
    const boat = { Name: 'Boat', Status: 'OPEN' };
    await manager.addObject(deal('1', boat), false, type);
    // Whatever writes the record again takes this back.
    await runSql("UPDATE deals_indices SET Status = 'SEEN'");
    const statusOf = async () => (await manager.getObjectIndicesForPrimaryKey(deal('1')))?.Status;
    await manager.addObject(deal('1', boat), false, type);
    await manager.addObject(deal('1', { Name: 'Boat' }), true, type);
    expect(await statusOf()).toBe('SEEN');
    await manager.addObject(deal('1', { Name: 'Ship' }), true, type);
    expect(await statusOf()).toBe('OPEN');

    const sent = { DealId: 1, Status: 'OPEN' };
    await manager.storeObjects(1, [sent], type, false);
    await manager.storeObjects(1, [sent, { ...sent, Status: 'WON' }], type, false);
    expect(await statusOf()).toBe('WON');
  });

  it('counts as used once within a minute', async () => {
    await manager.addObject(deal('1', {}), false, type);
    vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 });
    const uses = [];
    for (const seconds of [0, 30, 61]) {
      vi.advanceTimersByTime(seconds * 1000);
      await manager.getObject(deal('1'), true);
      uses.push(...(await runSql('SELECT count, last_accessed FROM object_access')));
    }
    expect(uses).toEqual([
      { count: 1, last_accessed: 1_000_000 },
      { count: 1, last_accessed: 1_030_000 },
      { count: 2, last_accessed: 1_091_000 },
    ]);
  });
});

describe('a record that gets the server’s key', () => {
  it('keeps its id, its mark and its uses, whatever a list brought meanwhile', async () => {
    const objectId = await manager.addObject(deal('local_1_key', { Name: 'Boat', Status: 'OPEN' }), false, type);
    await runSql("UPDATE object SET is_favourite = 'y'");
    await runSql('UPDATE object_access SET count = 3');
    await runSql("INSERT INTO locations VALUES ('local_1_key', 'deals')");
    await manager.addObject(deal('77', { Name: 'Boat', Status: 'OPEN' }), true, type);

    await manager.updateObject(Object.assign(deal('77', { Name: 'Boat', Status: 'OPEN' }), { objectId }));
    expect(await manager.getObject(deal('77'))).toMatchObject({ objectId, isFavourite: 'y' });
    expect(await findOpen(manager)).toEqual(['77']);
    expect(await runSql('SELECT pri_key, count, obj_id FROM object_access')).toEqual([
      { pri_key: '77', count: 3, obj_id: objectId },
    ]);
    expect(await runSql('SELECT pri_key FROM locations')).toEqual([{ pri_key: '77' }]);
  });
});

const store = (sent: PersistenceManager) => sent.addObject(deal('1', { Name: 'Boat', Status: 'OPEN' }), false, type);
const nothing = async () => {};

it.each<[string, (phone: PersistenceManager) => Promise<unknown>, (phone: PersistenceManager) => Promise<unknown>]>([
  ['adding the first record of a type', nothing, store],
  ['changing a record', store, (sent) => sent.addObject(deal('1', { Status: 'CLOSED' }), true, type)],
  ['giving a record another key', store, (sent) => sent.updateObject(Object.assign(deal('77', {}), { objectId: 1 }))],
  ['deleting a record', store, (sent) => sent.deleteObject(deal('1'))],
  ['counting a use', store, (sent) => sent.updateObjectAccess(deal('1'))],
  [
    'finding records by more',
    store,
    (sent) => sent.createIndicesTableForResource('deals', new Map([['Amount', 'number']])),
  ],
  ['limiting the room', nothing, (sent) => sent.setMaximumStorageLimit(1)],
])('a phone that dies while %s has done all of it, or nothing', async (_, prepare, write) => {
  expect(await findHalfWrite(prepare, write)).toBeUndefined();
});
