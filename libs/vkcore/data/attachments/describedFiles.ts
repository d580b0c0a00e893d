import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { isOnDevice } from '../../device/device.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { getFilenameFromAttachmentFileLink, isAttachmentFileLink } from '../../util/attachmentLinks.ts';
import type { RecordValues } from '../../util/values.ts';
import {
  type AttachedTo,
  findAttachmentItem,
  getChildAttachmentNameByObjectName,
  getContentUrl,
} from './attachmentItems.ts';
import { failAs } from './failAs.ts';
import { getContentTypeOfName, getExtensionOfType, isAudioOrVideo } from './fileTypes.ts';
import { addDevicePaths, clearAttachments, type FileOptions, getFileStore, saveFile } from './storedFiles.ts';
import { getUploadStore } from './uploadedFiles.ts';

/** Identifies an attachment by its key and the record that it belongs to. */
interface AttachmentReference {
  readonly documentId: string | number;
  readonly resource: string;
  readonly record: AttachedTo;
  /** Child collection that contains the attachment. By default, the type's own collection for attachments. */
  readonly childName?: string | undefined;
}

async function findItem({
  resource,
  record,
  childName,
  documentId,
}: AttachmentReference): Promise<RecordValues | undefined> {
  const name = childName ?? (await getChildAttachmentNameByObjectName(resource));
  return name ? findAttachmentItem(resource, record, name, documentId) : undefined;
}

const toText = (value: unknown) => (typeof value === 'string' ? value : '');

/** Creates the description of a file from the values of its attachment. */
function describe(documentId: string, resourceName: string, filePath: string, item: RecordValues): AttachmentDescrip {
  return Object.assign(new AttachmentDescrip(), {
    documentId,
    resourceName,
    filePath,
    fileContentType: toText(item.UploadedFileContentType),
    fileName: toText(item.FileName),
    title: toText(item.Title),
  });
}

/** Returns options for sound and video, which only play from a file with the right extension. */
function getPlaybackOptions(item: RecordValues, key: string): FileOptions {
  const type = toText(item.UploadedFileContentType).toLowerCase();
  return { useTmpFile: true, extension: key.includes('.') ? undefined : (getExtensionOfType(type) ?? undefined) };
}

/** Finds a file that the server doesn't have yet. */
export async function findUploadedFile(
  attachment: AttachmentReference,
  options?: FileOptions,
): Promise<AttachmentDescrip | null> {
  const message = `Cannot get attachment description with id ${attachment.documentId}`;
  return failAs(VKCoreErrorCode.ATTACHMENT_DATABASE_READ_ERROR, message, async () => {
    const item = await findItem(attachment);
    if (!item || !isAttachmentFileLink(item.FileContents)) return null;
    const name = getFilenameFromAttachmentFileLink(item.FileContents);
    const store = await getUploadStore();
    const path = await store.getFilePath(name);
    if (!path) return null;
    const description = describe(String(attachment.documentId), attachment.resource, path, item);
    if (isOnDevice()) description.setFileContentType(getContentTypeOfName(name) ?? '');
    await addDevicePaths(description, options, name, store);
    return description;
  });
}

/** Finds a downloaded file. Sound and video can only be played if `attachment` is given. */
export async function findDownloadedFile(
  documentId: string | number,
  resource: string | undefined,
  attachment: AttachmentReference | undefined,
  options?: FileOptions,
): Promise<AttachmentDescrip | null> {
  const key = String(documentId);
  const message = `Cannot get attachment descroption with id ${key}`;
  return failAs(VKCoreErrorCode.ATTACHMENT_DATABASE_READ_ERROR, message, async () => {
    if (!(await isOfflineReadEnabled())) return null;
    const description = await (await PersistenceManager.getInstance()).getAttachment(key, resource);
    const store = await getFileStore();
    // The device may have moved its folders or removed the file since the download.
    const path = description.getDocumentId() && (await store.getFilePath(key));
    if (!path) return null;
    description.setFilePath(path);
    await addPathsOrLog(description, key, async () => {
      const item = isOnDevice() && attachment ? await findItem(attachment) : undefined;
      if (!item || !isAudioOrVideo(item.UploadedFileContentType)) return options;
      return key.includes('.') ? (options ?? {}) : { ...options, ...getPlaybackOptions(item, key) };
    });
    return description;
  });
}

/** Downloads and stores a file. With an avatar key, it becomes the picture of the record with that key. */
export function downloadFile(
  attachment: AttachmentReference,
  avatarKey?: string,
  options?: FileOptions,
): Promise<AttachmentDescrip> {
  const message = 'Cannot fetch attachment from remote!';
  return failAs(VKCoreErrorCode.ATTACHMENT_FETCH_FILE_ERROR, message, async () => {
    const item = await findItem(attachment);
    if (!item) throw new Error('The record has no such attachment');
    const url = getContentUrl(item);
    const handler = await getRequestHandler();
    const { data } = await handler.downloadAttachment(url);
    if (!(data instanceof Blob)) throw new Error('The attachment has no content');
    const key = avatarKey ?? String(attachment.documentId);
    if (avatarKey) await clearAttachments([attachment.documentId]);
    const description = describe(key, attachment.resource, await saveFile(key, data, options), item);
    description.setType(avatarKey ? 'avatar' : 'attachment');
    if (await isOfflineReadEnabled()) {
      const manager = await PersistenceManager.getInstance();
      description.setUrlId(await manager.getUrlId(url, Constants.OBJECT_TYPE_ATTACHMENTS));
      await manager.addAttachment(description);
    }
    const isPlayable = isAudioOrVideo(item.UploadedFileContentType);
    await addPathsOrLog(description, key, async () => (isPlayable ? getPlaybackOptions(item, key) : options));
    return description;
  });
}

/** Adds the device's paths to a description. Only logs a failure, because the file itself is available. */
const addPathsOrLog = (
  description: AttachmentDescrip,
  key: string,
  getOptions: () => Promise<FileOptions | undefined>,
): Promise<void> =>
  orElse('Failed to prepare an attachment for the device: ', undefined, async () =>
    addDevicePaths(description, await getOptions(), key, await getFileStore()),
  );
