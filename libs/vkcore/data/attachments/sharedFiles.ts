import { isAndroid, isIOS } from '../../device/device.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { BinaryFileStore } from '../../stores/binaryFileStore.ts';
import { clearTempFiles, copyAttachmentFile, getUploadStore } from './uploadedFiles.ts';

/** A file or a note that another app has shared with this one. */
export interface SharedFile {
  readonly path: string;
  readonly name?: string;
  /** "notes" for a note. */
  readonly from?: string;
  /** Text of the note, in Base64. */
  readonly text?: string;
  readonly description?: string;
  /** Name of the copy that is uploaded later. */
  tempFileName?: string;
  /** Path under which the device can show the copy. */
  tmpFilePath?: string;
}

/**
 * Copies the files for a later upload: all of them, or none. Returns an empty list if that fails, and undefined
 * otherwise.
 */
export async function copyAttachmentsForSharing(files: readonly SharedFile[]): Promise<readonly [] | undefined> {
  const copies = await Promise.allSettled(files.map(({ path }) => copyAttachmentFile(path)));
  const names = copies.flatMap((copy) => (copy.status === 'fulfilled' ? [copy.value] : []));
  try {
    const failed = copies.find((copy) => copy.status === 'rejected');
    if (failed) throw failed.reason;
    const paths = await Promise.all(names.map(findShownPath));
    files.forEach((file, index) => {
      const [name, path] = [names[index], paths[index]];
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
