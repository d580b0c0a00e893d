/*
 * Stores a card's photo as an attachment and describes it in a new child row of a record.
 * `addAttachmentChildRow` looks up the child's name, has `storePhoto` save the file, and only then
 * adds the row, so a failed copy leaves no empty child behind. Failures in these steps go to the
 * log, and the caller continues.
 */
import { AttachmentsProvider } from '../data/attachments/attachmentsProvider.ts';
import { isOnDevice } from '../device/device.ts';
import { readBlobFile } from '../device/file.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';
import { generateAttachmentFileLinkFromFilename } from '../util/attachmentLinks.ts';
import type { CardFields } from './cardFields.ts';

/** Copies the photo to the attachments that still have to be uploaded, and returns its file name there. */
async function storePhoto(provider: AttachmentsProvider, url: string): Promise<string> {
  if (isOnDevice()) return provider.copyAttachmentFile(url);
  const photo = await readBlobFile(url);
  // The stored name is the last part of the path: "card.jpg" for "scans/card.jpg". It is empty if
  // `place` returns nothing for the URL.
  const name = Runtime.current.platform.fileUrls.place(url)?.path.split('/').at(-1) ?? '';
  return provider.storeAttachmentBlob(new File([photo], name, { type: photo.type }));
}

/** Attaches the photo of a business card to the record that is created from the card. */
export class BusinessCardAttachmentBuilder {
  static getInstance(): BusinessCardAttachmentBuilder {
    return Runtime.current.get(BusinessCardAttachmentBuilder);
  }

  /** Never rejects: the record matters more than the photo. */
  async addAttachmentChildRow(row: Row, fields: CardFields): Promise<void> {
    // The name may not have been read from the card. Without the default, the title would end in
    // "undefined".
    const [url, name = ''] = [fields.get('Url'), fields.get('Name')];
    if (!url) return;
    try {
      const provider = await AttachmentsProvider.getInstance();
      const resource = row._getResourceName();
      const childName = (await provider.getChildAttachmentNameByObjectName(resource)) ?? '';
      const fileName = await storePhoto(provider, url);
      const index = row.addNewChildRow(childName);
      await provider.addCreationDateIfNotExist(resource, row.currentValues, index);
      // If there is no row at `index`, the values go into a temporary object and are dropped
      // without an error.
      Object.assign(row.getChildRow(childName, index) ?? {}, {
        UploadedFileContentType: provider.getFileContentType(fileName),
        FileContents: generateAttachmentFileLinkFromFilename(fileName),
        FileName: fileName,
        Title: `BusinessCard_${name}`,
        Description: `Scanned business card of ${name}`,
      });
    } catch (error) {
      // The distinction affects only the logged text. Both cases end the same way.
      const isUnknown = error instanceof VKCoreError && error.errorCode === VKCoreErrorCode.ROW_CHILD_DEF_NOT_FOUND;
      const text = isUnknown
        ? 'No attachment child row found for this object'
        : 'Error happens during creating the attachment child row for object';
      VKCoreLogger.getLogger().error(text, error);
    }
  }
}
