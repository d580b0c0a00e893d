import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { isIOS } from '../../device/device.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { BinaryFileStore } from '../../stores/binaryFileStore.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { BinaryStore } from '../../stores/keyedStore.ts';
import { resizeImage } from '../../util/image.ts';
import { failAs } from './failAs.ts';
import { getTempAttachmentData } from './uploadedFiles.ts';

export interface FileOptions {
  /** True to copy the file to the temporary folder on iOS, which shows and plays files only from there. */
  readonly useTmpFile?: boolean;
  /** File extension, if the key has none. */
  readonly extension?: string | undefined;
  /** True to shrink large pictures. */
  readonly resize?: boolean;
}

const maxSide = 400;

/** Returns the store for downloaded files. */
export async function getFileStore(): Promise<BinaryStore> {
  const store = await DocumentStoreRegistry.getAttachmentStore();
  if (store) return store;
  throw new Error('There is no store for downloaded files');
}

/** Stores a downloaded file under a key, and returns its path. */
export function saveFile(key: string, content: Blob, options?: FileOptions): Promise<string> {
  return failAs(VKCoreErrorCode.ATTACHMENT_FILE_WRITE_ERROR, 'Cannot save attachment file!', async () => {
    const store = await getFileStore();
    const isStored = await store.upsert(key, undefined, options?.resize ? await shrink(content) : content);
    const path = isStored && (await store.getFilePath(key));
    if (path) return path;
    throw new Error('The file could not be stored');
  });
}

async function shrink(picture: Blob): Promise<Blob> {
  try {
    return await resizeImage(picture, maxSide, maxSide);
  } catch (error) {
    VKCoreLogger.getLogger().warn('Failed to shrink a picture, storing the original: ', error);
    return picture;
  }
}

/** Returns the content of a downloaded or pending file as Base64 text. */
export function getAttachmentData(key: string): Promise<string | null> {
  return failAs(
    VKCoreErrorCode.ATTACHMENT_FILE_READ_ERROR,
    'Cannot read attachment file!',
    async () => (await (await getFileStore()).findByKey(key)) ?? getTempAttachmentData(key),
  );
}

export async function clearAttachments(documentIds: readonly (string | number)[]): Promise<void> {
  if (documentIds.length === 0) return;
  await failAs(VKCoreErrorCode.ATTACHMENT_FILE_CLEAR_ERROR, 'Cannot clear files', async () => {
    const store = await getFileStore();
    await Promise.all(documentIds.map((id) => store.delete(String(id))));
    if (await isOfflineReadEnabled())
      await (await PersistenceManager.getInstance()).deleteAttachmentsByIds(documentIds);
  });
}

/** Adds the paths that the device needs to show and open a file to its description. */
export async function addDevicePaths(
  description: AttachmentDescrip,
  options: FileOptions | undefined,
  key: string,
  store: BinaryStore,
): Promise<void> {
  if (!(store instanceof BinaryFileStore) || !description.getFilePath()) return;
  description.setNativeFilePath((await store.getNativeFilePath(key)) ?? '');
  if (!isIOS() || (options && !options.useTmpFile)) return;
  // Keys can contain any characters, but file names can't.
  const name = encodeURIComponent(options?.extension ? `${key}.${options.extension}` : key);
  await store.copyToTmpFolder(key, name);
  description.setFilePath(store.getTmpFilePathUrl(name));
}
