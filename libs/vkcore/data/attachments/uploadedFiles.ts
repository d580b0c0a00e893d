import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';

/** The files that users attached to records, until the server has them. */
export async function getUploadStore() {
  const store = await DocumentStoreRegistry.getAttachmentUploadTempStore();
  if (store) return store;
  throw new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_READ_ERROR, 'Cannot read attachment file!');
}

/** The content as Base64 text. Nothing when there is no such file; fails when it cannot be read. */
export async function getTempAttachmentData(fileName: string): Promise<string | null> {
  const store = await getUploadStore();
  const content = await store.findByKey(fileName);
  if (content === null && (await store.getFilePath(fileName)) !== null) {
    throw new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_READ_ERROR, 'Cannot read attachment file!');
  }
  return content;
}

export async function clearTempFiles(fileNames: readonly string[]): Promise<void> {
  if (fileNames.length === 0) return;
  try {
    await (await getUploadStore()).clearTempFiles(fileNames);
  } catch (error) {
    const code = VKCoreErrorCode.ATTACHMENT_TEMP_FILE_CLEAR_ERROR;
    throw new VKCoreError(code, 'Cannot clear temporary files', error);
  }
}
