import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { orElse } from '../../log/attempts.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { findLinkedFiles } from '../../util/attachmentLinks.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { clearTempFiles } from './uploadedFiles.ts';

/** A file that the server has, and the time from which it may go. */
type MarkedFile = { readonly filename: string; readonly timestamp: number };

const listKey = 'temporary_attachments_for_delete';
/** Screens may still show the file. */
const delay = 5 * 60_000;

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
 * Removes the marked files whose time has come. One that cannot be removed is not tried again. One that a waiting write names
 * stays, and is marked anew when that is done: a file may be shared with several records.
 */
export async function removeMarkedAttachmentFiles(): Promise<void> {
  await goOn('removeMarkedAttachmentFiles', async () => {
    const now = Date.now();
    const isDue = ({ timestamp }: MarkedFile) => timestamp <= now;
    const due = readList().filter(isDue);
    if (due.length === 0) return;
    const mayWait = await isOfflineReadEnabled();
    const waiting = mayWait ? await (await PersistenceManager.getInstance()).getPendingTransactionQ() : [];
    const used = new Set(waiting.flatMap(findFileNames));
    try {
      await clearTempFiles(due.map(({ filename }) => filename).filter((name) => !used.has(name)));
    } finally {
      // Others may have been marked meanwhile.
      storeList(readList().filter((file) => !isDue(file)));
    }
  });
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

/** A file that is marked again gets its time anew. */
function mark(names: readonly string[]): void {
  if (names.length === 0) return;
  const marked = new Set(names);
  const timestamp = Date.now() + delay;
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
