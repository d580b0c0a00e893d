/*
 * Tests which kind of store the registry opens on each platform, what it does when opening fails,
 * and how deleting binary files cleans the temporary folder. Each test starts a runtime on a
 * simulated phone first, because the stores take their platform from the current runtime.
 */
import { FileError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { Runtime } from '../runtime/runtime.ts';
import { BinaryFileStore } from './binaryFileStore.ts';
import { DocumentStoreRegistry } from './documentStoreRegistry.ts';
import { JsonFileStore } from './jsonFileStore.ts';
import { NamedDocumentStore } from './namedDocumentStore.ts';

async function start(phone: SimulatedPhone): Promise<Disposable> {
  const runtime = new Runtime(await phone.start()).start();
  // Lets `using` end the runtime when its block is left, even after a failed expectation. In a
  // loop, that happens after each pass.
  return { [Symbol.dispose]: () => runtime.end() };
}

it('opens one store of each kind: files on a phone, documents in a browser', async () => {
  for (const [platform, kind] of [
    ['android', JsonFileStore],
    ['web', NamedDocumentStore],
  ] as const) {
    using _ = await start(new SimulatedPhone({ platform }));
    // Asks twice before the first store is open, so the calls must share one opening.
    const [store, sameStore] = await Promise.all([
      DocumentStoreRegistry.getAppDefinitionStore(),
      DocumentStoreRegistry.getAppDefinitionStore(),
    ]);
    expect(store).toBeInstanceOf(kind);
    expect(sameStore).toBe(store);
  }
});

it('returns undefined for a store that fails to open, and retries on the next call', async () => {
  const phone = new SimulatedPhone();
  using _ = await start(phone);
  // Makes only the next attempt fail, which is why the second call below succeeds.
  phone.fail('files.makeFolder', new FileError('no-room', 'The device is full'));
  expect(await DocumentStoreRegistry.getScriptingStore()).toBeUndefined();
  expect(await DocumentStoreRegistry.getScriptingStore()).toBeInstanceOf(JsonFileStore);
});

it("falls back to the document database for the assistant's translations", async () => {
  const phone = new SimulatedPhone();
  using _ = await start(phone);
  phone.fail('files.makeFolder', new FileError('denied', 'Not allowed'));
  expect(await DocumentStoreRegistry.getTranslationBotStore()).toBeInstanceOf(NamedDocumentStore);
});

it('deleting files also deletes their temporary copies for playing, and nothing else from that folder', async () => {
  using _ = await start(new SimulatedPhone({ platform: 'ios' }));
  const { files } = Runtime.current.platform;
  const store = new BinaryFileStore('attachmentStore');
  // Runs the same check for deleting one key and for clearing the whole store.
  const deletions = [() => store.delete('7'), () => store.clearAll()];
  // Begins with the key 7 but belongs to another file. Deletion looks for names that begin with
  // "7." after adding a dot, and "70.pdf." doesn't.
  await files.write({ root: 'temp', path: '70.pdf' }, 'Shared by another app');
  for (const deleteFile of deletions) {
    // Stores the file again in each pass, since the previous deletion removed it.
    await store.upsert('7', null, new Blob(['A video']));
    // Covers a copy with an extension and one without. With the added dot they become "7." and
    // "7.mov.", so both match.
    for (const name of ['7', '7.mov']) await store.copyToTmpFolder('7', name);
    await deleteFile();
    expect(await store.findByKey('7')).toBeNull();
    expect((await files.list({ root: 'temp', path: '' })).map(({ name }) => name)).toEqual(['70.pdf']);
  }
});
