/*
 * Runs one set of record tests against four kinds of store, then further tests against the
 * database: binary data, a search by index, deletion from outside and simultaneous writes. Stores
 * are opened directly through their factories, under a fresh name for each test. Opening the same
 * name a second time plays the part of a restart or of another page.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import {
  arrayPersistenceStoreFactory,
  ConfigurableDocumentDBStoreFactory,
  documentDBPersistenceStoreFactory,
  fileSystemPersistenceStoreFactory,
  localPersistenceStoreFactory,
  type PersistenceStore,
  type PersistenceStoreFactory,
} from '../index.ts';

/**
 * The database tests below take their factory from index 3, so the order matters.
 */
const factories: readonly (readonly [string, PersistenceStoreFactory])[] = [
  ['memory', arrayPersistenceStoreFactory],
  ['local storage', localPersistenceStoreFactory],
  ['files', fileSystemPersistenceStoreFactory],
  ['a database', documentDBPersistenceStoreFactory],
];

let count = 0;
/**
 * The counter keeps names apart that are created in the same millisecond. In the database's own
 * name, the version follows directly, and the dash at the end separates the two.
 */
const nextName = () => `store-${Date.now()}-${count++}-`;

/**
 * Neither the keys nor the URLs are in order, and Bob has no age, so sorting and missing values
 * are tested too.
 */
const rows = [
  { key: 3, metadata: { url: 'c' }, value: { name: 'Cara', age: 30 } },
  { key: 1, metadata: { url: 'a' }, value: { name: 'Ann', age: 41 } },
  { key: 20, metadata: { url: 'b' }, value: { name: 'Bob' } },
];

describe.each(factories)('records in %s', (_, factory) => {
  let store: PersistenceStore;

  beforeEach(async () => {
    store = await factory.createPersistenceStore(nextName());
    await store.upsertAll(rows);
  });

  test('are found by key, by conditions and in order', async () => {
    expect(await store.findByKey('1')).toEqual(rows[1]?.value);
    expect(await store.findByKey('no')).toBeUndefined();
    // As text, '20' sorts before '3'. Converting the keys first lets a store return them as
    // numbers or as text.
    expect((await store.keys()).map(String).sort()).toEqual(['1', '20', '3']);
    const names = { fields: ['value.name'], sort: [{ 'metadata.url': 'desc' }] };
    expect(await store.find(names)).toEqual(['Cara', 'Bob', 'Ann'].map((name) => ({ value: { name } })));
    // Cara's 30 isn't greater than 30, and Bob's missing age doesn't match either, which leaves
    // Ann.
    expect(await store.find({ selector: { 'value.age': { $gt: 30 } } })).toEqual([rows[1]?.value]);
    // A condition may hold just one comparison. A range needs two conditions within `$and`.
    await expect(store.find({ selector: { 'value.age': { $gt: 30, $lt: 50 } } })).rejects.toThrow('parsing error');
  });

  test('can be replaced, moved and removed, but not replaced if the caller expects another version', async () => {
    await store.upsert(1, { versionIdentifier: 'X' }, 'new');
    // The stored version is 'X', so a caller that expects 'Y' is turned away and 'new' stays.
    await expect(store.upsert(1, {}, 'late', 'Y')).rejects.toEqual({ status: 409 });
    await store.updateKey(1, 2);
    expect([await store.findByKey(1), await store.findByKey(2)]).toEqual([undefined, 'new']);
    // The keys are 2, 3 and 20 at this point, so this removes just 20.
    await store.delete({ selector: { key: { $nin: [2, 3] } } });
    expect((await store.keys()).map(String).sort()).toEqual(['2', '3']);
    expect([await store.removeByKey(3), await store.removeByKey(3)]).toEqual([true, false]);
    await store.delete();
    expect(await store.keys()).toEqual([]);
    await store.upsert('again', undefined, 0);
    expect(await store.findByKey('again')).toBe(0);
  });

  test('are separate for each version', async () => {
    const other = await factory.createPersistenceStore(store.getName(), { version: '1' });
    expect([other.getVersion(), await other.keys()]).toEqual(['1', []]);
    expect(await store.keys()).toHaveLength(3);
  });
});

describe('a database', () => {
  const [, factory] = factories[3] ?? ['', documentDBPersistenceStoreFactory];

  test('restores binary data after a restart, wherever it is in a value', async () => {
    const name = nextName();
    const photo = new Blob(['light'], { type: 'image/png' });
    // The byte 255 never occurs in UTF-8, so the content would change if it were treated as such
    // text.
    const bytes = new Uint8Array([1, 2, 255]).buffer;
    const first = await factory.createPersistenceStore(name);
    await first.upsert('inside', undefined, { photo: { data: photo, size: 5 }, raw: bytes });
    await first.upsertAll([{ key: 'whole', value: photo }]);
    const second = await factory.createPersistenceStore(name);
    const restored: { photo: { data: Blob }; raw: ArrayBuffer } = JSON.parse('{}');
    Object.assign(restored, await second.findByKey('inside'));
    expect([await restored.photo.data.text(), restored.photo.data.type]).toEqual(['light', 'image/png']);
    expect(new Uint8Array(restored.raw)).toEqual(new Uint8Array([1, 2, 255]));
    const whole = await second.findByKey('whole');
    expect(whole instanceof Blob && (await whole.text())).toBe('light');
  });

  test('returns all records that match a search by its index, not only the first 25', async () => {
    const index = ['metadata.baseUrl', 'metadata.url', 'metadata.created'];
    const store = await new ConfigurableDocumentDBStoreFactory({ index }).createPersistenceStore(nextName());
    // Odd keys get `u1`, which makes 30 matches, more than the 25 that a search returns without a
    // limit.
    const many = Array.from({ length: 60 }, (_, key) => ({
      key,
      metadata: { url: `u${key % 2}`, baseUrl: 'u', method: 'GET', created: String(key) },
      value: key,
    }));
    await store.upsertAll(many);
    expect(await store.find({ selector: { 'metadata.url': 'u1', 'metadata.method': 'GET' } })).toHaveLength(30);
  });

  test('continues after another page has deleted it', async () => {
    const store = await factory.createPersistenceStore(nextName());
    await store.upsert(1, undefined, 'old');
    await new Promise((resolve, reject) => {
      // PouchDB puts `_pouch_` before the name, and 0 is the store's version. Success is reported
      // only after open connections to the database have closed.
      const request = indexedDB.deleteDatabase(`_pouch_${store.getName()}0`);
      request.onsuccess = resolve;
      request.onerror = reject;
    });
    await store.upsert(2, undefined, 'new');
    expect([await store.findByKey(1), await store.findByKey(2), await store.keys()]).toEqual([undefined, 'new', ['2']]);
  });

  test('keeps the simultaneous changes of two pages', async () => {
    const name = nextName();
    const pages = await Promise.all([1, 2].map(() => factory.createPersistenceStore(name)));
    await Promise.all(
      pages.flatMap((page, value) => [page.upsert('same', undefined, value), page.upsert(value, undefined, value)]),
    );
    // Keys 0 and 1 come from one page each, 'same' from both. Which value of 'same' wins is left
    // open.
    expect((await pages[0]?.keys())?.map(String).sort()).toEqual(['0', '1', 'same']);
  });
});
