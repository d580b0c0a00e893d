import type { SqlRow, SqlValue } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';
import { numberOf, textOf } from '../db/values.ts';
import { AttachmentDescrip } from '../descriptors/attachmentDescrip.ts';

/** Metadata of downloaded files. The files themselves are in the attachment store. */
export class Attachments {
  constructor(private readonly database: MobileDatabase) {}

  getAttachmentsByUrlId = (urlIds: readonly number[]): Promise<readonly AttachmentDescrip[]> => {
    const condition = 'url_id IN (SELECT value FROM json_each(?))';
    return this.#select('getAttachmentsByUrlId', condition, [JSON.stringify(urlIds)]);
  };

  /**
   * Returns an empty descriptor if there is none. Pass the resource, since documents of different resources may have
   * the same id.
   */
  getAttachment = async (documentId: string | number, resource?: string): Promise<AttachmentDescrip> => {
    const id = String(documentId);
    const [found] = resource
      ? await this.#select('getAttachment', 'document_id = ? AND resource = ?', [id, resource])
      : await this.#select('getAttachment', 'document_id = ?', [id]);
    return found ?? new AttachmentDescrip();
  };

  getAttachmentsByType = (type: string): Promise<readonly AttachmentDescrip[]> =>
    this.#select('getAttachmentsByType', 'type = ?', [type]);

  addAttachment = async (attachment: AttachmentDescrip): Promise<void> => {
    await this.database.execute(
      'addAttachment transaction error: ',
      ...replace('attachment', {
        url_id: attachment.urlId,
        timestamp: Date.now(),
        document_id: String(attachment.documentId),
        type: attachment.type,
        resource: attachment.resourceName,
        file_path: attachment.filePath,
        file_content_type: attachment.fileContentType,
        file_name: attachment.fileName,
        title: attachment.title,
      }),
    );
  };

  deleteAttachmentsByIds = async (documentIds: readonly (string | number)[]): Promise<void> => {
    const sql = 'DELETE FROM attachment WHERE document_id IN (SELECT value FROM json_each(?))';
    await this.database.execute('deleteAttachmentsByIds', sql, [JSON.stringify(documentIds.map(String))]);
  };

  async #select(
    operation: string,
    condition: string,
    params: readonly SqlValue[],
  ): Promise<readonly AttachmentDescrip[]> {
    const { rows } = await this.database.execute(operation, `SELECT * FROM attachment WHERE ${condition}`, params);
    return rows.map(toAttachment);
  }
}

function toAttachment(row: SqlRow): AttachmentDescrip {
  return Object.assign(new AttachmentDescrip(), {
    urlId: numberOf(row.url_id) ?? -1,
    timestamp: numberOf(row.timestamp) ?? 0,
    documentId: textOf(row.document_id) ?? '',
    type: textOf(row.type) ?? '',
    resourceName: textOf(row.resource) ?? '',
    filePath: textOf(row.file_path) ?? '',
    fileContentType: textOf(row.file_content_type) ?? '',
    fileName: textOf(row.file_name) ?? '',
    title: textOf(row.title) ?? '',
  });
}
