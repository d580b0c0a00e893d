import type { Row } from '../../model/row.ts';
import type { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import type { Avatar } from '../../state/slices/avatars.ts';
import type { RecordValues } from '../../util/values.ts';
import { findAttachmentItem } from './attachmentItems.ts';
import { AttachmentsProvider } from './attachmentsProvider.ts';

export interface PictureRequest {
  readonly objectName: string;
  readonly row?: Row | RecordValues | undefined;
}

/** The pictures of records. */
export interface Pictures {
  /** The one that the device has. */
  find(primaryKey: string): Promise<Avatar | undefined>;
  /** The device's, else the server's. */
  fetch(
    primaryKey: string,
    attachmentId: string,
    request: PictureRequest,
    attachmentType: string | undefined,
  ): Promise<Avatar | undefined>;
}

const pictureCollection = 'PictureAttachment';
const options = { useTmpFile: true, resize: true };

const toAvatar = (file: AttachmentDescrip): Avatar => ({
  attachmentLocalUrl: file.getFilePath(),
  attachmentNativeUrl: file.getNativeFilePath(),
  fileName: file.getFileName(),
  contentType: file.getFileContentType(),
  title: file.getTitle(),
});

/** The pictures of records are attachments, kept under the records' keys. */
export const recordPictures: Pictures = {
  async find(primaryKey) {
    const provider = await AttachmentsProvider.getInstance();
    const file = await provider.getAttachmentFromLocal(primaryKey, undefined, undefined, pictureCollection, options);
    return file ? toAvatar(file) : undefined;
  },

  async fetch(primaryKey, attachmentId, { objectName, row }, attachmentType = pictureCollection) {
    const known = await recordPictures.find(primaryKey);
    // Most records have none, which is no failure.
    if (known || !row || !(await findAttachmentItem(objectName, row, attachmentType, attachmentId))) return known;
    const provider = await AttachmentsProvider.getInstance();
    const picture = [attachmentId, attachmentType, primaryKey, options] as const;
    return toAvatar(await provider.getAttachmentFromRemote(objectName, row, ...picture));
  },
};
