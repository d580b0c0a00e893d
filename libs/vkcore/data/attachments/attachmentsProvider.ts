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

/** The files behind the attachments of records: those that were downloaded, and those that wait for the server. */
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

  /** Undefined when the device does not have the file. The record is needed for files that the server does not have yet. */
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
    const wanted = resource && record ? { documentId, resource, record, childName } : undefined;
    return findDownloadedFile(documentId, resource, wanted, options);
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

  /** With an avatar key, the file is kept as the picture of the record that has this key. */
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

  /** Gives the description the paths under which the device shows and opens the file. */
  async processAttachmentUrl(
    description: AttachmentDescrip,
    options: FileOptions | undefined,
    key: string,
  ): Promise<void> {
    await addDevicePaths(description, options, key, await getFileStore());
  }

  /** The server notes when an attachment was added, but screens show it before. */
  async addCreationDateIfNotExist(resource: string, values: RecordValues, childIndex: number): Promise<void> {
    const childName = (await getChildAttachmentNameByObjectName(resource)) ?? '';
    const type = (await MetadataProvider.getInstance()).findType(resource)?.children.get(childName);
    const collection = values[childName];
    const item = isChildCollection(collection) ? collection.items[childIndex] : undefined;
    if (item && type?.attributes.has('CreationDate')) item.CreationDate ??= new Date().toISOString();
  }
}
