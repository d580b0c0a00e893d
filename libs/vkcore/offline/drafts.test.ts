/*
 * Tests drafts across several runs of the app, and then how a restored draft is matched with a
 * record that was already saved. Each run starts the core again on the same simulated phone, whose
 * storage carries over. The second test takes one new row through the stages of being unsaved,
 * queued, removed from the queue and cached, and checks the answers of isNewSaved and
 * continueQueued on the way.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it } from 'vitest';
import { closeFormerUsersData } from '../definition/offlineSwitches.ts';
import { VKCoreProperties } from '../model/coreProperties.ts';
import { CoreSession } from '../model/coreSession.ts';
import { sampleShape } from '../model/library.testing.ts';
import { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';
import { startCore } from '../start.ts';
import type { RecordValues } from '../util/values.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { startSample } from './database.testing.ts';
import { ObjectDescrip } from './descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from './descriptors/pendingTransactionQDescrip.ts';
import { continueQueued, isNewSaved, keepDraft, readDrafts, removeDraft } from './drafts.ts';
import { PersistenceManager } from './persistenceManager.ts';

// Managers and sessions belong to the current runtime, so ending it keeps them from reaching the
// next test.
afterEach(() => Runtime.current.end());

it.each([false, true])(
  'keeps drafts for the next run until their user signs out (in documents: %s)',
  async (inDocuments) => {
    const phone = new SimulatedPhone();
    const start = async () => {
      startCore(await phone.start());
      // Has to follow startCore, since each run has its own session. The flag selects the cache
      // under test.
      CoreSession.current.properties = Object.assign(new VKCoreProperties(), { useDocumentStoreForCache: inDocuments });
      WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
    };
    await start();
    // The calls overlap on purpose. Key '1' is written as 'draft 1' and then 'draft 3', and the
    // later call must win.
    await Promise.all(['3', '1', '2', '1'].map((key, index) => keepDraft(key, `draft ${index}`)));
    await removeDraft('2');
    await start();
    // Ordered by key, although '3' was stored first.
    const expectedDrafts = [
      { key: '1', data: 'draft 3' },
      { key: '3', data: 'draft 0' },
    ];
    expect(await readDrafts()).toEqual(expectedDrafts);

    closeFormerUsersData();
    await keepDraft('4', 'of somebody else');
    // After sign-out, neither the earlier drafts nor the new one can be read in this run. The next
    // start shows the earlier ones again, without '4'.
    expect(await readDrafts()).toEqual([]);
    await start();
    expect(await readDrafts()).toEqual(expectedDrafts);

    await (await PersistenceManager.getInstance()).clearAllTables('lars@crm');
    expect(await readDrafts()).toEqual([]);
  },
);

it('detects that the new record of a draft was already saved', async () => {
  const manager = await startSample(new SimulatedPhone());
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const shape = sampleShape();
  const deal = (payload: RecordValues) =>
    Object.assign(new ObjectDescrip(), { objectType: 'deals', primaryKey: '7', payload });
  const row = new Row(shape, {}, true);
  // This value of the new row returns in the cached record below, where it is what links the two.
  const { ConflictId } = row.getCurrentValues();
  expect(await isNewSaved(row)).toBe(false);

  const changes = row.getChanges();
  const entry = Object.assign(new PendingTransactionQDescrip(), { objectType: 'deals', modifiedPayload: changes });
  // Queues a copy, so that `row` itself stays new for the later checks.
  await manager.createObjectLocally(entry, deal({}), 'DealId', row.copy());
  expect(await isNewSaved(row)).toBe(true);
  const restoredRow = row.copy();
  restoredRow.put('Name', 'Pumps');
  expect(await continueQueued(restoredRow)).toBe(true);
  // The restored row takes over the queued write's key and is no longer new, so saving it
  // continues that write.
  expect([restoredRow.isNewRow(), restoredRow.getPrimaryKeyValue()]).toEqual([false, entry.primaryKey]);
  // Just the later edit is left as a change, since the rest is already in the queue.
  expect(restoredRow.getChanges()).toEqual({ Name: { change: 'created', value: 'Pumps' } });
  await manager.deleteItemsFromPendingTransactionQ([entry]);
  expect(await continueQueued(row)).toBe(false);
  // With the write gone and no record cached, the row counts as unsaved again.
  expect(await isNewSaved(row)).toBe(false);
  await manager.addObject(deal({ DealId: 7, ConflictId }), false, shape.typeDefinition);
  // The queue is still empty, so this time the cached record with the same ConflictId gives the
  // answer.
  expect(await isNewSaved(row)).toBe(true);

  // Saving changes to an existing record again creates no duplicate.
  const existingRow = new Row(shape, { DealId: 7, ConflictId });
  existingRow.put('Name', 'Pumps');
  // The ConflictId matches the cached record here too, but the row isn't new.
  expect(await isNewSaved(existingRow)).toBe(false);
});
