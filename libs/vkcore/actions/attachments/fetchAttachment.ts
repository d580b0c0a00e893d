import type { AttachedTo } from '../../data/attachments/attachmentItems.ts';
import { AttachmentsProvider } from '../../data/attachments/attachmentsProvider.ts';
import { requireServer } from '../../data/remote/serverGuard.ts';
import { isOnDevice } from '../../device/device.ts';
import type { AttachmentDescrip } from '../../offline/descriptors/attachmentDescrip.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from '../answers.ts';
import { phaseAt } from '../phases.ts';

export interface AttachmentRequest {
  readonly objectName: string;
  /** The record that the file is attached to. */
  readonly row: AttachedTo;
}

/** Finds a file on the device, or downloads it. Resolves when it's available or has failed, and never rejects. */
export function fetchAttachment(
  key: string,
  documentId: string | number,
  { objectName, row }: AttachmentRequest,
): FunctionAction<Promise<void>> {
  const phase = phaseAt('FETCH_ATTACHMENT', { key, attachmentKey: String(documentId) });
  const success = (file: AttachmentDescrip) => {
    const path = file.getFilePath();
    // In a browser, the path is the key of the stored content.
    const location = isOnDevice() ? { data: undefined, attachmentLocalUrl: path } : { data: path };
    return { ...phase.success(undefined), ...location, contentType: file.getFileContentType() };
  };
  return readOnce({ ...phase, success }, async () => {
    const provider = await AttachmentsProvider.getInstance();
    const localFile = await provider.getAttachmentFromLocal(documentId, objectName, row);
    if (localFile) return localFile;
    requireServer('getAttachment');
    return provider.getAttachmentFromRemote(objectName, row, documentId);
  });
}
