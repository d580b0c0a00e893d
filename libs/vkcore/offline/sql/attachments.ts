/*
 * Reads, stores and deletes rows of the `attachment` table. The column map links descriptor fields
 * to columns in both directions: `addAttachment` uses it to build a row, and the shared `#select`
 * uses it to fill descriptors. The public operations are arrow functions in fields, so spreading
 * an instance copies them, while `#select` stays private.
 */
import type { SqlValue } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { type FieldColumns, readFields, replace, toColumns } from '../db/statements.ts';
import { AttachmentDescrip } from '../descriptors/attachmentDescrip.ts';

const columns = {
  urlId: 'url_id',
  timestamp: 'timestamp',
  documentId: 'document_id',
  type: 'type',
  resourceName: 'resource',
  filePath: 'file_path',
  fileContentType: 'file_content_type',
  fileName: 'file_name',
  title: 'title',
} as const satisfies FieldColumns<AttachmentDescrip, 'attachment'>;

/** Metadata of downloaded files. The files themselves are in the attachment store. */
export class Attachments {
  constructor(private readonly database: MobileDatabase) {}

  /**
   * The ids travel as one JSON parameter, so the statement is the same for any number of them. An
   * empty list finds nothing.
   */
  getAttachmentsByUrlId = (urlIds: readonly number[]): Promise<readonly AttachmentDescrip[]> => {
    const condition = 'url_id IN (SELECT value FROM json_each(?))';
    return this.#select('getAttachmentsByUrlId', condition, [JSON.stringify(urlIds)]);
  };

  /**
   * Returns an empty descriptor if there is none. Pass the resource, since documents of different resources may have
   * the same id.
   */
  getAttachment = async (documentId: string | number, resource?: string): Promise<AttachmentDescrip> => {
    // Ids are compared as text, so 12 and '12' find the same document.
    const id = String(documentId);
    // An empty resource counts as not given. Without a resource, the first row found is used, and
    // the query sets no order.
    const [found] = resource
      ? await this.#select('getAttachment', 'document_id = ? AND resource = ?', [id, resource])
      : await this.#select('getAttachment', 'document_id = ?', [id]);
    return found ?? new AttachmentDescrip();
  };

  getAttachmentsByType = (type: string): Promise<readonly AttachmentDescrip[]> =>
    this.#select('getAttachmentsByType', 'type = ?', [type]);

  addAttachment = async (attachment: AttachmentDescrip): Promise<void> => {
    // The timestamp comes last so that the time of storing overrides the one in the descriptor.
    const row = { ...toColumns(attachment, columns), timestamp: Date.now() };
    await this.database.execute('addAttachment transaction error: ', ...replace('attachment', row));
  };

  /**
   * Deletes the rows with these ids whatever their resource. Numbers become text before they go
   * into the JSON list, as in `getAttachment`.
   */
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
    return rows.map((row) => readFields(new AttachmentDescrip(), row, columns));
  }
}
