/*
 * Keeps binary content as attachments through the inherited database methods, and translates their
 * answers into what BinaryStore promises: null for missing content, and booleans for success.
 * initStore has to finish before the other calls.
 */
import { MetricsLogger } from '../log/metricsLogger.ts';
import { encodeBlob } from './base64.ts';
import { DocumentStore } from './documentStore.ts';
import type { BinaryStore, ContentDescription } from './keyedStore.ts';

/** Stores binary content of one kind in the document database, as attachments of documents without data. */
export class NamedAttachmentStore extends DocumentStore implements BinaryStore {
  @MetricsLogger()
  initStore(): Promise<void> {
    return this.initDB();
  }

  @MetricsLogger()
  async findByKey(key: string): Promise<string | null> {
    const content = await this.getAttachment(key);
    // A Blob without bytes is still truthy, so empty content isn't mistaken for missing content.
    return content ? encodeBlob(content) : null;
  }

  @MetricsLogger({ logArgs: true })
  async getFilePath(key: string): Promise<string | null> {
    // The database has no file paths, so the document's id serves as proof that the key exists.
    return (await this.getDocument(key))?._id ?? null;
  }

  @MetricsLogger()
  async upsert(key: string, _description: ContentDescription | null | undefined, data: Blob): Promise<boolean> {
    return (await this.storeAttachment(key, data)) !== undefined;
  }

  @MetricsLogger()
  delete(key: string): Promise<boolean> {
    return this.removeAttachment(key);
  }

  async getAllDocumentIds(): Promise<readonly string[]> {
    return (await this.getAllDocumentKeys()).rows.map(({ id }) => id);
  }
}
