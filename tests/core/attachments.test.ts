/*
 * Checks how attachments travel from a shared file to the server and back to offline storage, and
 * how uploads survive lost answers, impatient users and sign-out. Each test connects a phone,
 * signs in, and then acts through the app's services. The upload tests share `saveFile`, which
 * leaves the commit to the caller, so that a test can first hold, drop or block the server's
 * answer. Afterwards they look at the queue of pending writes, the server's list of requests, or
 * the account as the server returns it.
 */
import { createSeed } from 'crm-server';
import { expect, test } from 'vitest';
import {
  actions,
  type model,
  offline,
  services,
  settlingTime,
  state,
  untilUploadTimeout,
  untilWriteTimeout,
  util,
  webstore,
} from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

/**
 * Reads from the server rather than the phone, so the result shows what has really been uploaded.
 * A missing account throws here instead of failing later with a less clear message.
 */
async function openAccount(): Promise<model.Row> {
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: 300100000000001 }, undefined, 0, 1] as const;
  const [row] = (await new services.DataManager().fetchObjects(...request, remote)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

const picture = Uint8Array.of(0x89, 0x50, 0x4e, 0x47);

test('a shared file is uploaded, can be downloaded, and opens offline', async () => {
  const { phone, runtime } = await connect();
  await signIn();
  const provider = await services.AttachmentsProvider.getInstance();
  // The file is stored under `image:7`, while the shared addresses below spell the same name as
  // `image%3A7`, with the colon percent-encoded.
  await runtime.platform.files.write({ root: 'temp', path: 'image:7' }, picture);
  // The declared type makes `tempFileName` readable further down, although these literals don't
  // set it.
  const files: Parameters<typeof provider.copyAttachmentsForSharing>[0] = [
    { path: 'content://photos/temp/image%3A7', name: 'Shelf.png' },
    { path: 'content://photos/temp/image%3A7', from: 'notes', text: btoa('Look') },
  ];
  // Copying has to come first: it fills in `tempFileName` on these same objects, which the
  // expectation below reads.
  await provider.copyAttachmentsForSharing(files);
  await provider.prepareAttachmentsForCommit(files, [await openAccount()]);

  // Both temporary copies can be deleted: the note's is never sent, and the file's has been sent.
  const filesToDelete = webstore.WebStoreFactory.getLocalStore().get('temporary_attachments_for_delete');
  const [file, note] = files.map(({ tempFileName: filename }) => ({ filename, timestamp: expect.any(Number) }));
  // `toEqual` also compares the order, so the note's copy must be listed before the file's.
  expect(filesToDelete).toEqual([note, file]);

  // The account is read again because the row given to the commit was fetched before the upload.
  const row = await openAccount();
  const item = row.getChildRow('Attachment', 0) ?? {};
  expect(item).toMatchObject({ FileName: 'Shelf.png', UploadedFileContentType: 'image/png', DatatypeCode: 'FILE' });
  // The account may already have notes, so the new one is expected at the end: with three notes,
  // that is index 2.
  expect(row.getChildRow('Note', row.getChildRowCount('Note') - 1)).toMatchObject({ NoteTxt: btoa('Look') });

  const id = String(item.AttachedDocumentId);
  // This download happens while the phone is online. The reads after `goOffline` can then be
  // answered only from what the phone has kept.
  const { filePath } = await provider.getAttachmentFromRemote('accounts', row, id);
  phone.network.goOffline();
  expect(await provider.getAttachmentFromLocal(id, 'accounts')).toMatchObject({ filePath, fileName: 'Shelf.png' });
  // `btoa` takes a string with one character per byte, hence the conversion of the array.
  expect(await provider.getAttachmentData(id)).toBe(btoa(String.fromCharCode(...picture)));
  await provider.clearAttachments([id]);
  expect(await provider.getAttachmentFromLocal(id, 'accounts')).toBeNull();
});

test("a shared text isn't reported as saved if its record has no notes", async () => {
  await connect();
  await signIn();
  const order = await new services.DataManager().createRow('salesOrders', DETAIL_VIEW);
  // The order is a new row without a place for notes, so the shared text can't be attached. The
  // state must report failure and also stop loading.
  await state.store.dispatch(actions.commitAttachments([{ path: '', from: 'notes', text: btoa('Look') }], [order]));
  expect(state.store.getState().row.attachments).toMatchObject({ success: false, isLoading: false });
});

/**
 * Prepares a save that uploads a new file, on a phone with offline writes. `giveUp` stops waiting for the server's
 * answer, as the app does after a while.
 */
async function saveFile() {
  const seed = createSeed({ accounts: 10 });
  // Only the `offline` part of the seed's settings is replaced; the others are kept by the spread.
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, primingEnabled: false } };
  const phone = await connect({ ...seed, app: { ...seed.app, settings } });
  const { runtime } = phone;
  // The empty function only satisfies the compiler. A promise runs its callback at once, so
  // `giveUp` is the real `resolve` before anything can call it.
  let giveUp = () => {};
  const endOfWait = new Promise<void>((resolve) => {
    giveUp = resolve;
  });
  // All waits share one promise. Once `giveUp` is called, later waits for a write end immediately
  // too.
  runtime.provide(untilWriteTimeout, () => endOfWait);
  runtime.provide(settlingTime, 0);
  await signIn();
  const provider = await services.AttachmentsProvider.getInstance();
  await runtime.platform.files.write({ root: 'temp', path: 'image:7' }, picture);
  // The field holds the result of `copyAttachmentFile` between `%%` marks, not the bytes of the
  // picture.
  const FileContents = `%%${await provider.copyAttachmentFile('content://photos/temp/image%3A7')}%%`;
  const row = await openAccount();
  // `addNewChildRow` returns the index that `getChildRow` needs. The values are then assigned to
  // the child in place, so committing `row` includes them.
  const item = row.getChildRow('Attachment', row.addNewChildRow('Attachment')) ?? {};
  Object.assign(item, {
    FileName: 'Shelf.png',
    Title: 'Shelf',
    DatatypeCode: 'FILE',
    FileContents,
    CreationDate: '2026-03-10',
  });
  return { ...phone, giveUp, save: () => new services.DataManager().commitRow(row) };
}

const hasPendingWrites = () => new services.DataManager().usePTQForCommit();

test('a file whose upload takes longer than the user waits is uploaded once', async () => {
  const { runtime, server, giveUp, save } = await saveFile();
  const heldAnswer = holdAnswer(runtime, 'POST', '/crmRestApi/');
  const saving = save();
  // Giving up before this point could end the save before the upload has reached the server.
  await heldAnswer.arrived;
  giveUp();
  await saving;
  expect(await hasPendingWrites()).toBe(true);
  // Makes reads fail, since the queue must not need to look for a file that was just sent.
  const stopFailing = server.fail({ on: 'GET *', status: 400 });
  // The queue starts while the first upload is still unanswered, which is when a second upload
  // could happen.
  const replay = offline.PendingTransactionProcessor.getInstance().process();
  heldAnswer.release();
  await replay;
  await expect.poll(hasPendingWrites).toBe(false);
  // Reads must work again for `openAccount` below.
  stopFailing();
  expect(server.requests.to('POST /crmRestApi/resources/latest')).toHaveLength(1);
  expect((await openAccount()).getChildRowCount('Attachment')).toBe(1);
});

test("a discarded new file whose answer was lost doesn't stay on the server", async () => {
  const { server, save } = await saveFile();
  // The server stores the file, but the phone never learns of it. Discarding the entry therefore
  // has to remove the file from the server as well.
  server.fail({ on: 'POST /crmRestApi/resources/latest', drop: 'after the work' });
  await save();
  const [entry] = await (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
  const processor = offline.PendingTransactionProcessor.getInstance();
  await processor.deletePTQEntry(entry?.seqNo ?? 0);
  // Each attempt runs the queue and then asks whether anything is left, since one run may not be
  // enough.
  await expect.poll(() => processor.process().then(hasPendingWrites)).toBe(false);
  expect((await openAccount()).getChildRowCount('Attachment')).toBe(0);
});

test("signing out doesn't wait for a large upload, which is still pending at the next sign-in", async () => {
  const { runtime, giveUp, save } = await saveFile();
  const { http } = runtime.platform;
  // `bind` keeps the method usable on its own after `http.request` is replaced below.
  const send = http.request.bind(http);
  const uploadStarted = new Promise<void>((resolve) => {
    http.request = (request) =>
      request.method === 'GET' || !request.url.endsWith('/crmRestApi/resources/latest')
        ? send(request)
        : new Promise((_, reject) => {
            resolve();
            // A signal that was aborted earlier fires no further event, so its state is checked
            // before listening. Without an abort, this upload never ends.
            if (request.signal?.aborted) reject(new Error('Given up'));
            request.signal?.addEventListener('abort', () => reject(new Error('Given up')));
          });
  });
  const saving = save();
  await uploadStarted;
  giveUp();
  await saving;
  // The time allowed for uploads at sign-out now ends at once, so `syncAndFlushAll` can't depend
  // on the blocked upload.
  runtime.provide(untilUploadTimeout, async () => {});
  await util.Utility.syncAndFlushAll();
  await signIn();
  expect(await hasPendingWrites()).toBe(true);
});
