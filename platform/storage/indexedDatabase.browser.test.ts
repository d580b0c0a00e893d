/*
 * Checks against the browser's own IndexedDB that a write stores all of its changes or none, and
 * that an `IndexedDatabase` keeps working after its database was deleted. The tests share one
 * instance, so the deletion after each test also makes it reconnect to an empty database.
 */
import { afterEach, expect, test } from 'vitest';
import { IndexedDatabase, resultOf } from './indexedDatabase.ts';

const storage = new IndexedDatabase('cases', ['texts']);
const texts = () => storage.read((transaction) => resultOf(transaction.objectStore('texts').getAll()));
const write = (text: string) =>
  storage.write((transaction) => resultOf(transaction.objectStore('texts').put(text, text)));

afterEach(() => resultOf(indexedDB.deleteDatabase('cases')));

test('a write that fails halfway stores nothing', async () => {
  const failed = storage.write(async (transaction) => {
    await resultOf(transaction.objectStore('texts').put('half', 1));
    throw new Error('Too late');
  });
  await expect(failed).rejects.toThrow('Too late');
  // The callback succeeds here. `add` fails because `put` has just used key 1, which aborts the
  // transaction, so the rejection comes from the transaction itself.
  const refused = storage.write(async (transaction) => {
    transaction.objectStore('texts').put('first', 1);
    transaction.objectStore('texts').add('second', 1);
  });
  await expect(refused).rejects.toThrow('already exists');
  expect(await texts()).toEqual([]);
});

test('another tab can delete an open database, which then continues empty', async () => {
  await write('old');
  // This resolves only because `storage` closes its connection when it hears of the deletion.
  await resultOf(indexedDB.deleteDatabase('cases'));
  expect(await texts()).toEqual([]);
  await write('new');
  expect(await texts()).toEqual(['new']);
});
