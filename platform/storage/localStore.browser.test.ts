/*
 * Checks which values a local store starts with if `localStorage` and its copy in IndexedDB
 * differ. A killed browser is imitated by putting an earlier snapshot back into `localStorage`,
 * while the copy stays as it is. Copies are written in the background, so a test has to wait for
 * one before it starts the next store.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { IndexedDatabase, resultOf } from './indexedDatabase.ts';
import { BrowserLocalStore } from './localStore.browser.ts';

/**
 * Leaves out the keys of the device, such as the edition, which the store adds itself.
 */
const valuesOf = (store: BrowserLocalStore) =>
  Object.fromEntries(store.keys().flatMap((key) => (key.startsWith('device.') ? [] : [[key, store.get(key)]])));

/** Starts with the values of `localStorage` that were on the disk when the browser was killed. */
async function startWith(onDisk: object) {
  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  return BrowserLocalStore.open();
}

/**
 * Opens the store's own database a second time, to see what has really been written.
 */
const copies = new IndexedDatabase('localStore', ['localStore']);
const readCopy = () => copies.read((transaction) => resultOf(transaction.objectStore('localStore').get('localStore')));

const waitForCopy = (user: string | undefined) =>
  vi.waitFor(async () => expect((await readCopy())?.values.user).toBe(user));

afterEach(async () => {
  localStorage.clear();
  await resultOf(indexedDB.deleteDatabase('localStore'));
});

test('a local store starts with the newest values, from the disk or from its copy', async () => {
  const first = await startWith({ user: 'of an earlier release' });
  // Opening has counted one change, so this snapshot has edition 1. The two changes below make it
  // 3, for `atEnd` and for the copy.
  const atStart = { ...localStorage };
  expect(valuesOf(first)).toEqual({ user: 'of an earlier release' });
  first.set('user', 'lena');
  first.set('access', 'all');
  const atEnd = { ...localStorage };
  await waitForCopy('lena');

  // Edition 1 is older than the copy's 3, so the copy wins. In the next line both have 3, and
  // `localStorage` wins. Without any edition, "ann" wins too and gets edition 4, above the copy.
  expect(valuesOf(await startWith(atStart))).toEqual({ user: 'lena', access: 'all' });
  expect(valuesOf(await startWith({ ...atEnd, user: 'kim' }))).toEqual({ user: 'kim', access: 'all' });
  // An earlier release ran in between.
  expect(valuesOf(await startWith({ user: 'ann' }))).toEqual({ user: 'ann' });
  await waitForCopy('ann');
});

test('cleared values do not come back', async () => {
  const store = await startWith({});
  store.set('user', 'lena');
  const before = { ...localStorage };
  await waitForCopy('lena');
  // The snapshot and the copy both have edition 2. Clearing stores an empty copy with edition 3,
  // which then beats the same snapshot.
  (await startWith(before)).clear();
  await waitForCopy(undefined);
  expect(valuesOf(await startWith(before))).toEqual({});
});

test('a local store works without copies if the browser cannot store them', async () => {
  // Here `open` throws at once instead of reporting an error event. Inside the promise of
  // `IndexedDatabase`, this becomes a rejection, which the store ignores.
  const open = vi.spyOn(IDBFactory.prototype, 'open').mockImplementation(() => {
    throw new DOMException('Not in a private window', 'SecurityError');
  });
  const store = await startWith({ user: 'lena' });
  store.set('user', 'kim');
  open.mockRestore();
  expect(store.get('user')).toBe('kim');
});
