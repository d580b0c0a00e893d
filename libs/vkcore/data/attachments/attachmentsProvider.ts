import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import {
  type AttachedTo,
  getChildAttachmentName,
  getChildAttachmentNameByObjectName,
  getChildNoteNameByObjectName,
} from './attachmentItems.ts';
import { downloadFile, findDownloadedFile, findUploadedFile } from './describedFiles.ts';
import { getContentTypeOfName, getExtensionOfType } from './fileTypes.ts';
import { prepareAttachmentsForCommit } from './sharedAttachments.ts';
import { copyAttachmentsForSharing } from './sharedFiles.ts';
import { addDevicePaths, clearAttachments, type FileOptions, getAttachmentData, getFileStore } from './storedFiles.ts';
import {
  clearTempFiles,
  copyAttachmentFile,
  createEmptyTempAudioFile,
  getTempAttachmentData,
  getTextFromTempFileName,
  storeAttachmentBlob,
} from './uploadedFiles.ts';

/** Files of attachments: those that were downloaded, and new ones that are pending. */
export class AttachmentsProvider {
  readonly clearAttachments = clearAttachments;
  readonly clearTempFiles = clearTempFiles;
  readonly copyAttachmentFile = copyAttachmentFile;
  readonly copyAttachmentsForSharing = copyAttachmentsForSharing;
  readonly createEmptyTempAudioFile = createEmptyTempAudioFile;
  readonly getAttachmentData = getAttachmentData;
  readonly getChildAttachmentName = getChildAttachmentName;
  readonly getChildAttachmentNameByObjectName = getChildAttachmentNameByObjectName;
  readonly getChildNoteNameByObjectName = getChildNoteNameByObjectName;
  readonly getExtentionByMimeType = getExtensionOfType;
  readonly getFileContentType = getContentTypeOfName;
  readonly getTempAttachmentData = getTempAttachmentData;
  readonly getTextFromTempFileName = getTextFromTempFileName;
  readonly prepareAttachmentsForCommit = prepareAttachmentsForCommit;
  readonly storeAttachmentBlob = storeAttachmentBlob;

  static async getInstance(): Promise<AttachmentsProvider> {
    return Runtime.current.get(AttachmentsProvider);
  }

  /**
   * Returns null if the device doesn't have the file. For files that the server doesn't have yet, `resource` and
   * `record` are required.
   */
  async getAttachmentFromLocal(
    documentId: string | number,
    resource?: string,
    record?: AttachedTo,
    childName?: string,
    options?: FileOptions,
  ): Promise<AttachmentDescrip | null> {
    if (isLocalPrimaryKey(documentId)) {
      return this.getAttachmentFromUploadTempStore(documentId, resource, record, childName, options);
    }
    const attachment = resource && record ? { documentId, resource, record, childName } : undefined;
    return findDownloadedFile(documentId, resource, attachment, options);
  }

  async getAttachmentFromUploadTempStore(
    documentId: string | number,
    resource?: string,
    record?: AttachedTo,
    childName?: string,
    options?: FileOptions,
  ): Promise<AttachmentDescrip | null> {
    return resource && record ? findUploadedFile({ documentId, resource, record, childName }, options) : null;
  }

  /** Downloads a file. With an avatar key, the device stores it as the picture of the record with that key. */
  getAttachmentFromRemote(
    resource: string,
    record: AttachedTo,
    documentId: string | number,
    childName?: string,
    avatarKey?: string,
    options?: FileOptions,
  ): Promise<AttachmentDescrip> {
    return downloadFile({ documentId, resource, record, childName }, avatarKey, options);
  }

  /** Adds the paths that the device needs to show and open a file to its description. */
  async processAttachmentUrl(
    description: AttachmentDescrip,
    options: FileOptions | undefined,
    key: string,
  ): Promise<void> {
    await addDevicePaths(description, options, key, await getFileStore());
  }

  /** Sets an attachment's creation date, because screens show it before the server has set one. */
  async addCreationDateIfNotExist(resource: string, values: RecordValues, childIndex: number): Promise<void> {
    const childName = (await getChildAttachmentNameByObjectName(resource)) ?? '';
    const type = (await MetadataProvider.getInstance()).findType(resource)?.children.get(childName);
    const collection = values[childName];
    const item = isChildCollection(collection) ? collection.items[childIndex] : undefined;
    if (item && type?.attributes.has('CreationDate')) item.CreationDate ??= new Date().toISOString();
  }
}
