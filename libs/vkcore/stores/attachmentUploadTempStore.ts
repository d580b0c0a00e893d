import { encodeBlob } from './base64.ts';
import { NamedAttachmentStore } from './namedAttachmentStore.ts';

/** Stores attached files until the record and its attachments reach the server. */
export class AttachmentUploadTempStore extends NamedAttachmentStore {
  constructor() {
    super('attachmentUploadTempStore');
  }

  async clearTempFiles(keys: readonly string[]): Promise<void> {
    await Promise.all(keys.map((key) => this.delete(key)));
  }

  encodeBlob(file: Blob): Promise<string> {
    return encodeBlob(file);
  }
}
