import { isAndroid, isIOS } from '../../device/device.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { BinaryFileStore } from '../../stores/binaryFileStore.ts';
import { clearTempFiles, copyAttachmentFile, getUploadStore } from './uploadedFiles.ts';

/** What another app shares with this one: a file, or a text for a note. */
export interface SharedFile {
  readonly path: string;
  readonly name?: string;
  /** "notes" for a note. */
  readonly from?: string;
  /** The note's text, in Base64. */
  readonly text?: string;
  readonly description?: string;
  /** The copy that waits for the server. */
  tempFileName?: string;
  /** Where the device shows the copy. */
  tmpFilePath?: string;
}

/** Takes the files in, all or none: then the answer is an empty list. */
export async function copyAttachmentsForSharing(files: readonly SharedFile[]): Promise<readonly [] | undefined> {
  const copies = await Promise.allSettled(files.map(({ path }) => copyAttachmentFile(path)));
  const names = copies.flatMap((copy) => (copy.status === 'fulfilled' ? [copy.value] : []));
  try {
    const failed = copies.find((copy) => copy.status === 'rejected');
    if (failed) throw failed.reason;
    const paths = await Promise.all(names.map(findShownPath));
    files.forEach((file, place) => {
      const [name, path] = [names[place], paths[place]];
      if (name) file.tempFileName = name;
      if (path) file.tmpFilePath = path;
    });
    return undefined;
  } catch (error) {
    VKCoreLogger.getLogger().error('Error trying to copy temp Attachments while upload: ', error);
    await clearTempFiles(names).catch((reason: unknown) => VKCoreLogger.getLogger().error(reason));
    return [];
  }
}

async function findShownPath(name: string): Promise<string | null> {
  const store = await getUploadStore();
  if (isAndroid()) return store.getFilePath(name);
  if (!isIOS() || !(store instanceof BinaryFileStore)) return null;
  await store.copyToTmpFolder(name, name);
  return store.getTmpFilePathUrl(name);
}
