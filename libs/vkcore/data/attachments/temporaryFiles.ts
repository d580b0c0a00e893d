import { orElse } from '../../log/attempts.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { findLinkedFiles } from '../../util/attachmentLinks.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { clearTempFiles, getUploadStore } from './uploadedFiles.ts';

/** A file that is no longer needed, and the time after which it can be removed. */
type MarkedFile = { readonly filename: string; readonly timestamp: number };

const listKey = 'temporary_attachments_for_delete';
/** Delay before a file is removed, in milliseconds. Screens may still be showing it. */
const removalDelay = 5 * 60_000;
/**
 * Delay for files that aren't saved yet, in milliseconds. Only the open form knows them, and forms can stay open for a
 * long time.
 */
const unsavedFileDelay = 7 * 24 * 60 * 60_000;

/**
 * Marks the files of a finished write for removal. The write is `entry`, or the one at `index`. Marks nothing if
 * `handledIndexes` is given without `index`.
 */
export async function markTemporaryAttachmentFilesForDelete(
  entries: readonly PendingTransactionQDescrip[],
  entry?: PendingTransactionQDescrip,
  index = -1,
  handledIndexes?: ReadonlySet<number>,
): Promise<void> {
  await logErrors('markTemporaryAttachmentFilesForDelete', () =>
    mark(getAttachmentsToClear(entries, entry, index, handledIndexes)),
  );
}

/** Marks the files that were sent to the server with a save. */
export async function markSentFiles(changes: readonly ChangeTree[]): Promise<void> {
  const names = changes.flatMap(findLinkedFiles);
  if (names.length === 0) return;
  await logErrors('markSentFiles', async () => {
    // If writes can't be queued, nothing else removes the marked files.
    await removeMarkedAttachmentFiles();
    mark(names);
  });
}

/**
 * Removes marked files that are due, except those that another pending write or a draft still uses. If a removal fails,
 * the next start of the app marks the file again.
 */
export async function removeMarkedAttachmentFiles(): Promise<void> {
  await Runtime.current.get(UnsavedFiles).mark();
  await logErrors('removeMarkedAttachmentFiles', async () => {
    const now = Date.now();
    const isDue = ({ timestamp }: MarkedFile) => timestamp <= now;
    const due = readList().filter(isDue);
    if (due.length === 0) return;
    try {
      await clearTempFiles(await findUnused(due.map(({ filename }) => filename)));
    } finally {
      // More files may have been marked in the meantime.
      storeList(readList().filter((file) => !isDue(file)));
    }
  });
}

/** Finds files that were never saved with a record, because the user discarded the form or the app ended first. */
class UnsavedFiles {
  #marking: Promise<void> | undefined;

  /** Marks these files for removal, once per runtime. */
  mark(): Promise<void> {
    this.#marking ??= logErrors('markUnsavedFiles', async () => {
      const unused = await findUnused(await (await getUploadStore()).getAllDocumentIds());
      const marked = new Set(readList().map(({ filename }) => filename));
      const unsaved = unused.filter((name) => !marked.has(name));
      mark(unsaved, unsavedFileDelay);
    });
    return this.#marking;
  }
}

/**
 * Returns the files that no write and no draft uses. The writes include those of records with a pending deletion, which
 * the user can cancel. While the database is closed, every file counts as used.
 */
async function findUnused(names: readonly string[]): Promise<readonly string[]> {
  const manager = await PersistenceManager.getInstance();
  if (names.length === 0 || (!manager.isDBCreated() && !manager.isNonSQL())) return [];
  const drafts = await manager.getDrafts();
  const areWritten = await Promise.all(names.map((name) => manager.hasWritten('', name)));
  return names.filter((name, index) => !areWritten[index] && !drafts.some(({ data }) => data.includes(name)));
}

/** Marks the files of a write that has left the queue. */
export async function clearTempAttachmentsAfterPTQDelete(entry: PendingTransactionQDescrip): Promise<void> {
  await logErrors('clearTempAttachmentsAfterPTQDelete', async () => {
    if (findFileNames(entry).length === 0) return;
    const entries = await (await PersistenceManager.getInstance()).getPendingTransactionQ();
    await markTemporaryAttachmentFilesForDelete(entries, entry);
  });
}

/** Returns the files of a finished write that no other pending write uses. */
export function getAttachmentsToClear(
  entries: readonly PendingTransactionQDescrip[],
  entry?: PendingTransactionQDescrip,
  index = -1,
  handledIndexes?: ReadonlySet<number>,
): readonly string[] {
  const finishedWrite = entry ?? entries[index];
  const names = finishedWrite && (!handledIndexes || handledIndexes.has(index)) ? findFileNames(finishedWrite) : [];
  if (names.length === 0) return [];
  const otherWrites = entries.filter(
    ({ seqNo }, otherIndex) =>
      otherIndex !== index && !handledIndexes?.has(otherIndex) && seqNo !== finishedWrite?.seqNo,
  );
  const used = new Set(otherWrites.flatMap(findFileNames));
  return [...new Set(names)].filter((name) => !used.has(name));
}

const findFileNames = (entry: PendingTransactionQDescrip) => findLinkedFiles(entry.getChanges() ?? {});

/** Marks files for removal. If a file is already marked, its time is updated. */
function mark(names: readonly string[], wait = removalDelay): void {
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

/** Only logs errors, because problems with these files don't affect the write itself. */
const logErrors = (operation: string, work: () => void | Promise<void>) =>
  orElse(`PendingTransactionProcessor ${operation} ERROR: `, undefined, work);
