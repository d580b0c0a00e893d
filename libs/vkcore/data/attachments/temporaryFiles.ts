import { orElse } from '../../log/attempts.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { findLinkedFiles } from '../../util/attachmentLinks.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { clearTempFiles, getUploadStore } from './uploadedFiles.ts';

/** A file that nobody needs any more, and the time from which it may go. */
type MarkedFile = { readonly filename: string; readonly timestamp: number };

const listKey = 'temporary_attachments_for_delete';
/** Screens may still show the file. */
const delay = 5 * 60_000;
/** Nobody but its form knows a file that is not saved yet, and forms can stay open for long. */
const delayOfUnsaved = 7 * 24 * 60 * 60_000;

/** Marks the files of a write that is done: of the entry, or else of the one at the place, once that one is handled. */
export async function markTemporaryAttachmentFilesForDelete(
  entries: readonly PendingTransactionQDescrip[],
  entry?: PendingTransactionQDescrip,
  place = -1,
  handled?: ReadonlySet<number>,
): Promise<void> {
  await goOn('markTemporaryAttachmentFilesForDelete', () =>
    mark(getAttachmentsToClear(entries, entry, place, handled)),
  );
}

/** Marks the files that the server has got with a save. */
export async function markSentFiles(changes: readonly ChangeTree[]): Promise<void> {
  const names = changes.flatMap(findLinkedFiles);
  if (names.length === 0) return;
  await goOn('markSentFiles', async () => {
    // Where no writes may wait, nobody else ever does it.
    await removeMarkedAttachmentFiles();
    mark(names);
  });
}

/**
 * Removes the marked files whose time has come. One that cannot be removed is not tried again in this run of the app. One
 * that a waiting write or a draft names stays, and is marked again after that: a file may be shared with several records.
 */
export async function removeMarkedAttachmentFiles(): Promise<void> {
  await Runtime.current.get(UnsavedFiles).mark();
  await goOn('removeMarkedAttachmentFiles', async () => {
    const now = Date.now();
    const isDue = ({ timestamp }: MarkedFile) => timestamp <= now;
    const due = readList().filter(isDue);
    if (due.length === 0) return;
    const isUsed = await readUses();
    try {
      await clearTempFiles(due.map(({ filename }) => filename).filter((name) => !isUsed(name)));
    } finally {
      // Others may have been marked meanwhile.
      storeList(readList().filter((file) => !isDue(file)));
    }
  });
}

/** Files that never got to a record: the user gave up a form that had them, or the app ended first. */
class UnsavedFiles {
  #marking: Promise<void> | undefined;

  /** Once in each run of the app. */
  mark(): Promise<void> {
    this.#marking ??= goOn('markUnsavedFiles', async () => {
      const names = await (await getUploadStore()).getAllDocumentIds();
      if (names.length === 0) return;
      const isUsed = await readUses();
      const marked = new Set(readList().map(({ filename }) => filename));
      const unsaved = names.filter((name) => !marked.has(name) && !isUsed(name));
      mark(unsaved, delayOfUnsaved);
    });
    return this.#marking;
  }
}

/** Reads whether waiting writes or drafts name a file. Any may be named in a database that is not open now. */
async function readUses(): Promise<(name: string) => boolean> {
  const manager = await PersistenceManager.getInstance();
  if (!manager.isDBCreated() && !manager.isNonSQL()) return () => true;
  const [waiting, drafts] = await Promise.all([manager.getPendingTransactionQ(), manager.getDrafts()]);
  const names = new Set(waiting.flatMap(findFileNames));
  return (name) => names.has(name) || drafts.some(({ data }) => data.includes(name));
}

/** Marks the files of a write that the user has cancelled. */
export async function clearTempAttachmentsAfterPTQDelete(entry: PendingTransactionQDescrip): Promise<void> {
  await goOn('clearTempAttachmentsAfterPTQDelete', async () => {
    if (findFileNames(entry).length === 0) return;
    const entries = await (await PersistenceManager.getInstance()).getPendingTransactionQ();
    await markTemporaryAttachmentFilesForDelete(entries, entry);
  });
}

/** The files that no other waiting write names. */
export function getAttachmentsToClear(
  entries: readonly PendingTransactionQDescrip[],
  entry?: PendingTransactionQDescrip,
  place = -1,
  handled?: ReadonlySet<number>,
): readonly string[] {
  const done = entry ?? entries[place];
  const names = done && (!handled || handled.has(place)) ? findFileNames(done) : [];
  if (names.length === 0) return [];
  const waiting = entries.filter(({ seqNo }, at) => at !== place && !handled?.has(at) && seqNo !== done?.seqNo);
  const used = new Set(waiting.flatMap(findFileNames));
  return [...new Set(names)].filter((name) => !used.has(name));
}

const findFileNames = (entry: PendingTransactionQDescrip) => findLinkedFiles(entry.getChanges() ?? {});

/** A file that is marked again gets a new time. */
function mark(names: readonly string[], wait = delay): void {
  if (names.length === 0) return;
  const marked = new Set(names);
  const timestamp = Date.now() + wait;
  const others = readList().filter(({ filename }) => !marked.has(filename));
  storeList([...others, ...[...marked].map((filename) => ({ filename, timestamp }))]);
}

function readList(): readonly MarkedFile[] {
  const list = WebStoreFactory.getLocalStore().get(listKey);
  return Array.isArray(list) ? (list as readonly MarkedFile[]) : [];
}

const storeList = (list: readonly MarkedFile[]) => WebStoreFactory.getLocalStore().set(listKey, list);

/** What became of the files changes nothing of the write itself. */
const goOn = (operation: string, work: () => void | Promise<void>) =>
  orElse(`PendingTransactionProcessor ${operation} ERROR: `, undefined, work);
