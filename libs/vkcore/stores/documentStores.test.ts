/*
 * Runs one set of checks against two implementations of the same interface, so that files and the
 * document database stay interchangeable. Each suite gets a factory instead of a store, and a test
 * makes its own store and must await initStore before using it. The JSON suite expects undefined
 * for a missing key, the binary suite null.
 */
import { describe, expect, it } from 'vitest';
import { useCore } from '../definition/server.testing.ts';
import { AttachmentUploadTempStore } from './attachmentUploadTempStore.ts';
import { AttachmentUploadTempFileStore } from './binaryFileStore.ts';
import { JsonFileStore } from './jsonFileStore.ts';
import type { BinaryStore, JsonStore } from './keyedStore.ts';
import { NamedDocumentStore } from './namedDocumentStore.ts';

useCore();

describe.each<[string, () => JsonStore]>([
  ['files', () => new JsonFileStore('pages')],
  ['the document database', () => new NamedDocumentStore('pages')],
])('documents in %s', (_, make) => {
  it("replaces, lists, removes and clears documents, even if their keys aren't valid file names", async () => {
    const store = make();
    await store.initStore();
    expect(await store.findByKey('missing')).toBeUndefined();
    expect(await store.getFilePath('missing')).toBeUndefined();
    expect(await store.delete('missing')).toBe(false);

    // Already in sorted order, as getAllDocumentIds must return them. As plain file names, ".."
    // would mean the parent folder and "/" would start a subfolder.
    const keys = ['..', 'accounts/42?view=Übersicht', 'appDefinition'];
    for (const key of keys) expect(await store.upsert(key, { type: 'application/json' }, { old: key })).toBe(true);
    // Both writes are under way at once, and the one started last must win.
    await Promise.all([store.upsert('..', null, { at: 1 }), store.upsert('..', null, { at: 2 })]);
    expect(await store.findByKey('..')).toEqual({ at: 2 });
    expect(await store.findByKey('accounts/42?view=Übersicht')).toEqual({ old: 'accounts/42?view=Übersicht' });
    expect(await store.getAllDocumentIds()).toEqual(keys);

    expect(await store.delete('..')).toBe(true);
    // The store must stay usable after this without another initStore.
    await store.clearAll();
    expect(await store.getAllDocumentIds()).toEqual([]);
    expect(await store.upsert('a', null, 'text')).toBe(true);
    expect(await store.findByKey('a')).toBe('text');
  });
});

describe.each<[string, () => BinaryStore & { clearTempFiles(keys: readonly string[]): Promise<void> }]>([
  ['files', () => new AttachmentUploadTempFileStore()],
  ['the document database', () => new AttachmentUploadTempStore()],
])('attached files in %s', (_, make) => {
  it('returns their latest content as Base64 text until they are cleared', async () => {
    const store = make();
    await store.initStore();
    expect(await store.findByKey('missing')).toBeNull();
    expect(await store.getFilePath('missing')).toBeNull();

    await store.upsert('photo.png', null, new Blob(['old']));
    // 100,000 bytes leave a remainder of 1 when divided by 3, so the Base64 text ends in padding.
    // The pattern repeats every 251 bytes, which makes lost or swapped blocks show up.
    const large = new Uint8Array(100_000).map((_, index) => index % 251);
    expect(await store.upsert('photo.png', null, new Blob([large]))).toBe(true);
    expect(await store.findByKey('photo.png')).toBe(Buffer.from(large).toString('base64'));
    expect(await store.getAllDocumentIds()).toEqual(['photo.png']);

    // Neither an empty list nor an unknown key may reject.
    await store.clearTempFiles([]);
    await store.clearTempFiles(['photo.png', 'missing']);
    expect(await store.getFilePath('photo.png')).toBeNull();
  });
});
