/*
 * Tests the life of attachment files: their types and URLs, copies for upload, downloads, pictures
 * of records, and the removal of files that nothing uses. The tests share the core from `useCore`;
 * they set the server's answers in `core.phone.answers` and cause failures with `core.phone.fail`.
 * Removal depends on age, so those tests replace the clock and move it by hand.
 */
import { DatabaseError, FileError } from 'platform';
import { afterEach, expect, test, vi } from 'vitest';
import { useCore } from '../../definition/server.testing.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { generateAttachmentFileLinkFromFilename as linkTo } from '../../util/attachmentLinks.ts';
import type { RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { getContentUrl } from './attachmentItems.ts';
import { AttachmentsProvider } from './attachmentsProvider.ts';
import { getContentTypeOfName, getExtensionOfType } from './fileTypes.ts';
import { recordPictures } from './recordPictures.ts';
import {
  getAttachmentsToClear,
  markTemporaryAttachmentFilesForDelete,
  removeMarkedAttachmentFiles,
} from './temporaryFiles.ts';
import {
  copyAttachmentFile,
  createEmptyTempAudioFile,
  getTextFromTempFileName,
  getUploadStore,
} from './uploadedFiles.ts';

const core = useCore({ platform: 'ios' });

// Some tests below replace `Date`. Without this, their frozen clock would carry over into the next
// test.
afterEach(() => vi.useRealTimers());

// A name without a dot counts as an extension itself, so "pdf" is a PDF. "a.constructor" shows
// that properties inherited by the lookup table don't count as extensions. For "a." the type is
// null, and the empty text that replaces it has no extension either.
test.for([
  ['a.JPG', 'image/jpg', 'jpg'],
  ['a.mov', 'application/octet-stream', null],
  ['pdf', 'application/pdf', null],
  ['a.constructor', 'application/octet-stream', null],
  ['a.', null, null],
] as const)('"%s" has the type %s and the extension %s', ([name, type, extension]) => {
  expect(getContentTypeOfName(name)).toBe(type);
  expect(getExtensionOfType(type ?? '')).toBe(extension);
});

const self = (href: string) => [{ rel: 'self', href }];

test.for<[RecordValues, string]>([
  [{ links: self('https://crm.test/1') }, 'https://crm.test/1/enclosure/FileContents'],
  [{ links: [], '@context': { links: self('https://crm.test/2') } }, 'https://crm.test/2/enclosure/FileContents'],
  [{}, 'Cannot find attachment links!'],
  [{ links: [{ rel: 'canonical', href: 'https://crm.test/1' }] }, 'Cannot find self links!'],
  [{ links: self('file:///data/keys') }, 'Cannot find self url in self link!'],
])('the content of %o has the URL (or error) %s', ([item, expected]) => {
  if (expected.startsWith('https')) expect(getContentUrl(item)).toBe(expected);
  else expect(() => getContentUrl(item)).toThrow(expected);
});

/**
 * The first three bytes are enough for `recognizeType` to see a JPEG.
 */
const jpeg = Uint8Array.of(0xff, 0xd8, 0xff, 0xe0);

// "image:1:2" has no extension and gets one from its content, while the single byte of "notes"
// matches no signature. The 25 characters of the third name are cut to 20. Colons and percent
// signs become underscores, but umlauts and spaces stay.
test.for<[string, Uint8Array<ArrayBuffer>, RegExp]>([
  ['image:1:2', jpeg, /^image_1_2_\w{8}\.jpeg$/],
  ['notes', Uint8Array.of(65), /^notes_\w{8}$/],
  [`${'報'.repeat(25)}.pdf`, jpeg, /^報{20}_\w{8}\.pdf$/],
  ['Über uns.pdf', jpeg, /^Über uns_\w{8}\.pdf$/],
  ['..%2F..%2Fkeys.txt', jpeg, /^\.\._2F\.\._2Fkeys_\w{8}\.txt$/],
])('copies a file under a unique name: %s', async ([name, content, expected]) => {
  const place = { root: 'temp', path: name } as const;
  await core.runtime.platform.files.write(place, content);
  const tempName = await copyAttachmentFile(core.runtime.platform.fileUrls.of(place));
  expect(tempName).toMatch(expected);
  // The returned name is also the document id in the upload store, so callers can find the copy by
  // it.
  expect(await (await getUploadStore()).getAllDocumentIds()).toEqual([tempName]);
});

test("leaves a recording in place, and rejects files from outside the app's folders", async () => {
  const path = await createEmptyTempAudioFile();
  const name = await copyAttachmentFile(path);
  // The name is part of the original path, so the recording wasn't copied under a new one.
  expect(path).toContain(name);
  expect(await getTextFromTempFileName(name)).toBe('');
  const failure = { errorCode: 'ATTACHMENT_FILE_WRITE_ERROR', message: 'Cannot copy temporary file' };
  await expect(copyAttachmentFile('file:///etc/passwd')).rejects.toMatchObject(failure);
});

/**
 * The extension of the playable copy comes from `UploadedFileContentType`, not from `FileName`:
 * "video/quicktime" gives "mov".
 */
const video = {
  NoteId: 7,
  UploadedFileContentType: 'video/quicktime',
  FileName: 'a.mov',
  links: self('https://crm.test/7'),
};

// With offline reading on, the download is entered in the database and gets a URL id. With it off,
// that step is skipped and the id stays at -1. The avatar key "12" takes the place of the document
// id "7", also in the file's name.
test.for([
  { isOfflineEnabled: true, avatarKey: undefined, expected: { documentId: '7', type: 'attachment', urlId: 1 } },
  { isOfflineEnabled: false, avatarKey: '12', expected: { documentId: '12', type: 'avatar', urlId: -1 } },
])(
  'describes a download, and copies videos to a file with the right extension: %o',
  async ({ isOfflineEnabled, avatarKey, expected }) => {
    WebStoreFactory.getSessionStore().set('offline_readEnabled', isOfflineEnabled);
    core.phone.answers.FileContents = { data: new Blob([jpeg]) };
    const provider = await AttachmentsProvider.getInstance();
    const record = { Note: { items: [video] } };
    const file = await provider.getAttachmentFromRemote('deals', record, '7', 'Note', avatarKey);
    const path = `${expected.documentId}.mov`;
    expect(file).toMatchObject({ ...expected, filePath: `file:///temp/${path}`, fileName: 'a.mov' });
    expect((await core.runtime.platform.files.stat({ root: 'temp', path })).size).toBe(jpeg.length);
    // With offline reading off, the lookup returns null before it searches for a file, so the path
    // is undefined.
    const storedFile = await provider.getAttachmentFromLocal('7', 'deals', record, 'Note');
    expect(storedFile?.getFilePath()).toBe(isOfflineEnabled ? `file:///temp/${path}` : undefined);
  },
);

// All fetches are for the record "12". Picture 8 replaces picture 7, so once the network fails,
// even a request for 7 gets "8.jpg".
test("replaces a record's picture when the record has a new one, and keeps the old one if the download fails", async () => {
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const picture = (NoteId: number) => ({
    NoteId,
    FileName: `${NoteId}.jpg`,
    links: self(`https://crm.test/${NoteId}`),
  });
  const row = { Note: { items: [picture(7), picture(8)] } };
  const fetch = async (id: string) =>
    (await recordPictures.fetch('12', id, { objectName: 'deals', row }, 'Note'))?.fileName;
  core.phone.answers.FileContents = { data: new Blob([jpeg]) };
  expect([await fetch('7'), await fetch('8')]).toEqual(['7.jpg', '8.jpg']);
  core.phone.answers.FileContents = new Error('No network');
  expect([await fetch('8'), await fetch('7')]).toEqual(['8.jpg', '8.jpg']);
});

/**
 * Builds a pending write that creates one attachment for each name. The plain change of `Name`
 * stands beside the child collection, so code that looks for files has to pass over it.
 */
const createWrite = (seqNo: number, ...names: readonly string[]) => {
  const children = names.map((name, key) => ({
    type: 'created',
    primaryKey: key,
    changes: { FileContents: { change: 'created', value: linkTo(name) } },
  }));
  return Object.assign(new PendingTransactionQDescrip(), {
    seqNo,
    modifiedPayload: { Name: { change: 'updated', value: 'A' }, Attachment: { type: 'child', children } },
  });
};

// The first write uses "a" twice and "b" once, and the second uses "a" too. When the first goes,
// just "b" is free; with an empty set, nothing is. When both go, the call for position 1 returns
// that write's own file, "a". In the last case a new version of write 1 is passed, and the queued
// entry with the same number doesn't hold "b" back.
test('removes a file when no pending write uses it', () => {
  const entries = [createWrite(1, 'a', 'b', 'a'), createWrite(2, 'a'), createWrite(3)];
  expect(getAttachmentsToClear(entries, undefined, 0, new Set([0]))).toEqual(['b']);
  expect(getAttachmentsToClear(entries, undefined, 0, new Set())).toEqual([]);
  expect(getAttachmentsToClear(entries, undefined, 1, new Set([0, 1]))).toEqual(['a']);
  expect(getAttachmentsToClear(entries, createWrite(1, 'a', 'b'))).toEqual(['b']);
});

test("removes marked files after five minutes, and doesn't retry a failed removal", async () => {
  // Replaces `Date` alone, so that timers in the asynchronous code keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const store = await getUploadStore();
  for (const name of ['a', 'b', 'c']) await store.upsert(name, undefined, new Blob([jpeg]));
  const mark = (name: string) => markTemporaryAttachmentFilesForDelete([createWrite(1, name)], undefined, 0);
  await mark('a');
  // One millisecond short of five minutes: "a" has to stay now and go at exactly 300,000. "b" is
  // marked here, so it is 1 ms old when "a" goes, and "c" is never marked.
  vi.advanceTimersByTime(299_999);
  await mark('b');
  await removeMarkedAttachmentFiles();
  expect(await store.getAllDocumentIds()).toEqual(['a', 'b', 'c']);
  vi.advanceTimersByTime(1);
  await removeMarkedAttachmentFiles();
  expect(await store.getAllDocumentIds()).toEqual(['b', 'c']);
  vi.advanceTimersByTime(300_000);
  // "b" is due by now, but its removal fails. The second call leaves it in the store as well.
  core.phone.fail('files.remove', new FileError('denied', 'Not now'));
  await removeMarkedAttachmentFiles();
  await removeMarkedAttachmentFiles();
  expect(await store.getAllDocumentIds()).toEqual(['b', 'c']);
});

test('keeps marked files while the database is closed, because a pending write may use them', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const store = await getUploadStore();
  await store.upsert('a', undefined, new Blob([jpeg]));
  await markTemporaryAttachmentFilesForDelete([createWrite(1, 'a')], undefined, 0);
  vi.advanceTimersByTime(300_000);
  // The file is old enough to go, but without the database nobody can tell whether a pending write
  // needs it.
  core.phone.fail('databases.execute', new DatabaseError('in-use', 'Another tab has it'));
  await removeMarkedAttachmentFiles();
  expect(await store.getAllDocumentIds()).toEqual(['a']);
});

test('removes unsaved files a week after the next start, unless a draft or a pending write uses them', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // The files are stored before the restart, because the week counts from the next start.
  for (const name of ['left', 'drafted', 'waiting'])
    await (await getUploadStore()).upsert(name, undefined, new Blob([jpeg]));
  await core.restart();
  const manager = await PersistenceManager.getInstance();
  // A draft is saved as JSON text, so its use of the file has to be found through the link in that
  // text.
  await manager.addDraft('1', JSON.stringify({ FileContents: linkTo('drafted') }));
  const { objectType, modifiedPayload } = createWrite(1, 'waiting');
  await manager.addToPendingTransactionQExclusiveLy(
    Object.assign(new PendingTransactionQDescrip(), { objectType, modifiedPayload }),
  );
  await removeMarkedAttachmentFiles();
  vi.advanceTimersByTime(7 * 24 * 60 * 60_000);
  await removeMarkedAttachmentFiles();
  // "left" was in neither a draft nor a write, so it is the one that goes.
  expect(await (await getUploadStore()).getAllDocumentIds()).toEqual(['drafted', 'waiting']);
});
