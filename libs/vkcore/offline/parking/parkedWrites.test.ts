/*
 * Runs the parking of unsent writes from end to end on a simulated phone: `clearAllTables` parks
 * them for an owner, `bringBackWrites` restores them, and `discardParkedWrites` drops them. Most
 * checks compare a snapshot from `readWork` before parking with one after restoring, while
 * `readDevice` looks for readable remains in between. The tests share `phone` and `manager`, which
 * `start` replaces. Calling it without an argument starts the app again on the same phone, with
 * what was stored there.
 */
import { DatabaseError, FileError, type FilePlace } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { readAll, runSql, startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const lars = 'lars@crm';
const lea = 'lea@crm';

let phone: SimulatedPhone;
let manager: PersistenceManager;

/**
 * Looked up at each call, because a test can start the app more than once.
 */
const platform = () => Runtime.current.platform;
const uploads = () => DocumentStoreRegistry.getAttachmentUploadTempStore();

async function start(on = phone): Promise<void> {
  phone = on;
  manager = await startSample(phone);
}

/** Creates a record with a file. All names and contents include "Secret". */
async function write(name = 'Secret'): Promise<void> {
  await (await uploads())?.upsert(`${name}.txt`, undefined, new Blob([`${name} offer`]));
  const row = new Row(sampleShape(), {}, true);
  // The text between the percent signs is the name under which the file was stored above. Through
  // this link, parking finds the file that belongs to the write.
  const modifiedPayload = { FileContents: { change: 'created', value: `%%${name}.txt%%` } };
  const entry = Object.assign(new PendingTransactionQDescrip(), {
    objectType: 'deals',
    modifiedPayload,
    refusedStatus: 400,
  });
  const record = Object.assign(new ObjectDescrip(), { objectType: 'deals', payload: { Name: name } });
  await manager.createObjectLocally(entry, record, 'DealId', row);
  await manager.addToLocalKeyMap(`local_${name}_key`, '7');
}

/** Reads everything that is needed to send the writes. */
async function readWork(): Promise<unknown> {
  const { pending_transaction_q, object, local_key_map } = await readAll();
  const store = await uploads();
  const files = ((await store?.getAllDocumentIds()) ?? []).map(async (name) => [name, await store?.findByKey(name)]);
  return { pending_transaction_q, object, local_key_map, files: await Promise.all(files) };
}

const noWork = { pending_transaction_q: [], object: [], local_key_map: [], files: [] };

/**
 * Joins names and contents of a whole folder tree, so a telling file name is found just like
 * telling contents.
 */
async function readFiles(folder: FilePlace): Promise<string> {
  const texts = (await platform().files.list(folder)).map(async ({ name, kind }) => {
    const place = { ...folder, path: folder.path ? `${folder.path}/${name}` : name };
    return name + (kind === 'folder' ? await readFiles(place) : await platform().files.readText(place));
  });
  return (await Promise.all(texts)).join();
}

/** Returns what an attacker with the open database and the app's files can read. */
async function readDevice(): Promise<string> {
  // Decoded first, because text that was merely encoded would otherwise go unnoticed: in Base64,
  // "Secret" reads "U2VjcmV0".
  const parcels = (await runSql('SELECT sealed FROM parked_rows')).map(({ sealed }) => atob(String(sealed)));
  const files = await Promise.all([readFiles({ root: 'data', path: '' }), readFiles({ root: 'temp', path: '' })]);
  return JSON.stringify([await readAll(), parcels, files]);
}

beforeEach(() => start(new SimulatedPhone()));

afterEach(() => {
  vi.restoreAllMocks();
  Runtime.current.end();
});

it.each(['android', 'web'] as const)(
  'on %s, encrypts parked writes and restores them only for their owner',
  async (kind) => {
    await start(new SimulatedPhone({ platform: kind }));
    await write();
    if (kind === 'android')
      await platform().files.write({ root: 'temp', path: 'Secret.txt' }, 'The copy that was shown');
    const work = await readWork();
    // Proves that `readDevice` can find the word at all. Without this, the opposite check after
    // parking could pass for the wrong reason.
    expect(await readDevice()).toContain('Secret');
    await manager.clearAllTables(lars);
    expect(await readDevice()).not.toContain('Secret');

    await start();
    await manager.bringBackWrites(lea);
    expect(await readWork()).toEqual(noWork);
    await write('Other');
    await manager.clearAllTables(lea);
    await manager.clearAllTables('');
    await manager.bringBackWrites(lars);
    // Equality includes queue positions and object ids, so the records that the other user created
    // in the meantime must not have shifted or replaced these.
    expect(await readWork()).toEqual(work);
    expect(await platform().files.list({ root: 'data', path: 'parkedWrites/lars%40crm' })).toEqual([]);
  },
);

it('does not decrypt writes for another user who was entered as their owner', async () => {
  await write();
  await manager.clearAllTables(lars);
  // Changes only the owner's name in the row. The text is still sealed with the first user's key,
  // so opening it fails, and the row is skipped and stays parked.
  await runSql(`UPDATE parked_rows SET owner = '${lea}'`);
  await manager.bringBackWrites(lea);
  expect([await readWork(), await runSql('SELECT owner FROM parked_rows')]).toEqual([noWork, [{ owner: lea }]]);
});

it.each([
  ['keychain.get', new Error('Locked')],
  ['keychain.add', new Error('Locked')],
  ['files.readBlob', new FileError('denied', 'Not now')],
  ['files.write', new FileError('no-room', 'The device is full')],
] as const)('leaves the writes where they are when %s fails', async (operation, error) => {
  await write();
  const work = await readWork();
  // Sealing comes before the transaction that removes the data, so a failure there leaves the
  // queue untouched. The failure happens once, which lets the same call succeed further down.
  phone.fail(operation, error);
  await expect(manager.clearAllTables(lars)).rejects.toThrow();
  expect(await readWork()).toEqual(work);

  await manager.clearAllTables(lars);
  // The key exists since the first parking, so restoring only reads it and would not run into a
  // failing `keychain.add`.
  if (operation !== 'keychain.add') {
    phone.fail(operation, error);
    await expect(manager.bringBackWrites(lars)).rejects.toThrow();
    expect(await readWork()).toEqual(noWork);
  }
  await manager.bringBackWrites(lars);
  expect(await readWork()).toEqual(work);
});

it.each([
  ['the others are being encrypted', 'write'],
  ['their files are being removed', 'remove'],
] as const)('parks a write that is queued while %s', async (_, step) => {
  await write();
  const { files } = platform();
  const original = { write: files.write.bind(files), remove: files.remove.bind(files) }[step];
  // Only the first call queues another write; later ones reach the real method, or this would
  // repeat forever. During `write`, the queue no longer matches what was encrypted, so both writes
  // are sealed again together. During `remove`, the first is already parked, and the loop runs
  // once more for the second.
  vi.spyOn(files, step).mockImplementationOnce(async (place: FilePlace, content = '') => {
    await write('Secret too');
    await original(place, content);
  });
  await manager.clearAllTables(lars);
  expect(await readDevice()).not.toContain('Secret');
  await manager.bringBackWrites(lars);
  const two = [expect.anything(), expect.anything()];
  expect(await readWork()).toEqual({ pending_transaction_q: two, object: two, local_key_map: two, files: two });
});

it('loses nothing when users sign in and out faster than their writes can be parked', async () => {
  await write();
  const work = await readWork();
  const leave = () => manager.clearAllTables(lars);
  await Promise.all([leave(), leave(), manager.bringBackWrites(lars), leave()]);
  expect(await readWork()).toEqual(noWork);
  // Deliberately not awaited: whoever reads the queue right after signing in must wait for the
  // restored writes instead of seeing an empty queue.
  void manager.bringBackWrites(lars);
  await Promise.resolve();
  expect(await manager.getPendingTransactionQ()).toHaveLength(1);
  expect(await readWork()).toEqual(work);
});

it('a full reset removes the parked writes, files and keys of all users', async () => {
  for (const owner of [lars, lea]) {
    await write();
    await manager.clearAllTables(owner);
  }
  const readKeys = () => Promise.all([lars, lea].map((owner) => platform().keychain.get(owner, 'parkedWrites')));
  // Two different keys and undefined make 3. If a key were missing or both were equal, only 2
  // would remain.
  expect(new Set([...(await readKeys()), undefined]).size).toBe(3);
  await manager.discardParkedWrites();
  expect([await readKeys(), await runSql('SELECT * FROM parked_rows')]).toEqual([[undefined, undefined], []]);
  // `readDevice` also returns folder names, so this fails even if just the empty folder is left.
  expect(await readDevice()).not.toContain('parkedWrites');
});

/**
 * A function, because `start` replaces `manager` and each call needs the current one.
 */
const signOut = () => manager.clearAllTables(lars);
const nothing = async () => {};

it.each<[string, () => Promise<void>, () => Promise<void>, number]>([
  ['signing out', nothing, signOut, 1],
  ['signing in', signOut, () => manager.bringBackWrites(lars), 1],
  [
    'signing out with a database that cannot be emptied',
    async () => phone.fail('databases.execute', new DatabaseError('statement', 'database or disk is full')),
    signOut,
    // The first statement is the one that is made to fail.
    2,
  ],
])(
  'keeps each write exactly once when the phone dies at any statement while %s, whoever signs in next',
  async (_, prepare, step, first) => {
    for (const next of [lars, lea]) {
      // Each round takes a new phone and lets it die one statement later than the round before.
      // The loop ends with the first round in which the step finishes before that statement is
      // reached.
      for (let statement = first, isDone = false; !isDone; statement++) {
        await start(new SimulatedPhone());
        await write();
        const work = await readWork();
        await prepare();
        // Set after `prepare`, so that the phone dies during the step under test and not while it
        // is being prepared.
        phone.kill(statement);
        isDone = await Promise.race([step().then(() => true), phone.killed.then(() => false)]);
        await start();
        if (next === lea) {
          // The data still belongs to its owner, so the app removes it when the next user starts.
          await signOut();
          await manager.bringBackWrites(lea);
          expect(await readDevice()).not.toContain('Secret');
        }
        await manager.bringBackWrites(lars);
        // Together these rule out both loss and duplication: all work is back in the queue, and no
        // parked row remains that could restore it a second time.
        expect([await readWork(), await runSql('SELECT * FROM parked_rows')]).toEqual([work, []]);
      }
    }
  },
  300_000,
);
