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
  /** iOS plays and shows files from its temporary folder alone. */
  readonly useTmpFile?: boolean;
  /** For a file whose key tells no type. */
  readonly extension?: string | undefined;
  /** Keeps a large picture small. */
  readonly resize?: boolean;
}

const longestSide = 400;

/** The files that were downloaded. */
export async function getFileStore(): Promise<BinaryStore> {
  const store = await DocumentStoreRegistry.getAttachmentStore();
  if (store) return store;
  throw new Error('Downloaded files cannot be kept');
}

/** Keeps a downloaded file under a key, and returns its path. */
export function saveFile(key: string, content: Blob, options?: FileOptions): Promise<string> {
  return failAs(VKCoreErrorCode.ATTACHMENT_FILE_WRITE_ERROR, 'Cannot save attachment file!', async () => {
    const store = await getFileStore();
    const isKept = await store.upsert(key, undefined, options?.resize ? await shrink(content) : content);
    const path = isKept && (await store.getFilePath(key));
    if (path) return path;
    throw new Error('The store did not take the file');
  });
}

async function shrink(picture: Blob): Promise<Blob> {
  try {
    return await resizeImage(picture, longestSide, longestSide);
  } catch (error) {
    VKCoreLogger.getLogger().warn('A picture is kept as large as it came: ', error);
    return picture;
  }
}

/** The content as Base64 text, of a downloaded file or of one that waits for the server. */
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

/** Gives the description of a file the paths under which the device shows and opens it. */
export async function addDevicePaths(
  description: AttachmentDescrip,
  options: FileOptions | undefined,
  key: string,
  store: BinaryStore,
): Promise<void> {
  if (!(store instanceof BinaryFileStore) || !description.getFilePath()) return;
  description.setNativeFilePath((await store.getNativeFilePath(key)) ?? '');
  if (!isIOS() || (options && !options.useTmpFile)) return;
  // A key can hold anything, the folder takes plain names only.
  const name = encodeURIComponent(options?.extension ? `${key}.${options.extension}` : key);
  await store.copyToTmpFolder(key, name);
  description.setFilePath(store.getTmpFilePathUrl(name));
}
