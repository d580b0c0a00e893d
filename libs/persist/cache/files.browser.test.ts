/*
 * Runs in a browser and checks that binary data survives being stored and read back by four kinds
 * of store, both as a cached response body and as a Blob nested in a list.
 */
import { expect, test } from 'vitest';
import {
  arrayPersistenceStoreFactory,
  documentDBPersistenceStoreFactory,
  fileSystemPersistenceStoreFactory,
  localPersistenceStoreFactory,
  PersistenceStoreManager,
} from '../index.ts';
import { DefaultCacheHandler } from './cacheHandler.ts';
import { OfflineCache } from './offlineCache.ts';

/**
 * Contains every byte value from 0 to 255. Those from 128 up would be changed if the data were
 * treated as UTF-8 text on the way.
 */
const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte);

test.each([
  ['memory', arrayPersistenceStoreFactory],
  ['local storage', localPersistenceStoreFactory],
  ['files', fileSystemPersistenceStoreFactory],
  ['a database', documentDBPersistenceStoreFactory],
])('returns a file from %s with all its bytes unchanged', async (_, factory) => {
  const stores = new PersistenceStoreManager();
  stores.registerDefaultStoreFactory(factory);
  const cache = new OfflineCache('files', `files-${crypto.randomUUID()}-`, new DefaultCacheHandler(stores));
  const request = new Request('https://crm.test/files/1');
  await cache.put(request, new Response(bytes, { headers: { 'content-type': 'image/png' } }));
  const found = await cache.match(request);
  // If no response is found, this compares an empty array, so the test fails with a readable
  // difference.
  expect(new Uint8Array((await found?.arrayBuffer()) ?? [])).toEqual(bytes);
  // Data for undoing changes is stored as a list, which can contain files.
  const store = await stores.openStore(`changes-${crypto.randomUUID()}-`);
  await store.upsert(1, undefined, [{ undo: new Blob([bytes], { type: 'image/png' }) }]);
  const [change] = Object(await store.findByKey(1));
  expect([change.undo.type, new Uint8Array(await change.undo.arrayBuffer())]).toEqual(['image/png', bytes]);
  // Three of the stores outlive the page, so the test removes its data. The random names keep runs
  // apart even if one ends before this point.
  await store.delete();
  await cache.clear();
});
