import { Constants } from '../../constants/index.ts';
import type { Row } from '../../model/row.ts';
import type { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { Avatar } from '../../state/slices/avatars.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { findAttachmentItem, getContentUrl } from './attachmentItems.ts';
import { AttachmentsProvider } from './attachmentsProvider.ts';

export interface PictureRequest {
  readonly objectName: string;
  readonly row?: Row | RecordValues | undefined;
}

interface Pictures {
  /** Returns the picture stored on the device. */
  find(primaryKey: string): Promise<Avatar | undefined>;
  /** Returns the stored picture. Downloads it if it's missing or outdated. */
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

async function findStoredFile(primaryKey: string): Promise<AttachmentDescrip | undefined> {
  const provider = await AttachmentsProvider.getInstance();
  const file = await provider.getAttachmentFromLocal(primaryKey, undefined, undefined, pictureCollection, options);
  return file ?? undefined;
}

/** Whether the stored picture is still the record's current one. */
async function isCurrentPicture(storedFile: AttachmentDescrip, item: RecordValues): Promise<boolean> {
  const manager = await PersistenceManager.getInstance();
  return storedFile.getUrlId() === (await manager.getUrlId(getContentUrl(item), Constants.OBJECT_TYPE_ATTACHMENTS));
}

/** Pictures of records are attachments, stored under the record's key. */
export const recordPictures: Pictures = {
  async find(primaryKey) {
    const storedFile = await findStoredFile(primaryKey);
    return storedFile && toAvatar(storedFile);
  },

  async fetch(primaryKey, attachmentId, { objectName, row }, attachmentType = pictureCollection) {
    const provider = await AttachmentsProvider.getInstance();
    if (isLocalPrimaryKey(attachmentId)) {
      const pendingFile = await provider.getAttachmentFromLocal(attachmentId, objectName, row, attachmentType, options);
      return pendingFile ? toAvatar(pendingFile) : undefined;
    }
    const storedFile = await findStoredFile(primaryKey);
    const storedPicture = storedFile && toAvatar(storedFile);
    const item = row && (await findAttachmentItem(objectName, row, attachmentType, attachmentId));
    // Most records have no picture. That isn't an error.
    if (!row || !item || (storedFile && (await isCurrentPicture(storedFile, item)))) return storedPicture;
    const downloadArgs = [attachmentId, attachmentType, primaryKey, options] as const;
    try {
      return toAvatar(await provider.getAttachmentFromRemote(objectName, row, ...downloadArgs));
    } catch (error) {
      // An outdated picture is better than none.
      if (storedPicture) return storedPicture;
      throw error;
    }
  },
};
