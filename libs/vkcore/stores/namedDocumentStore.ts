/*
 * Adapts the inherited database methods to JsonStore, so that callers can use it in place of a
 * file store. The document's content sits in its data field, and its id is the key.
 */
import type { Json } from 'platform';
import { MetricsLogger } from '../log/metricsLogger.ts';
import { DocumentStore } from './documentStore.ts';
import type { ContentDescription, JsonStore } from './keyedStore.ts';

/** Stores documents of one kind in the document database. */
export class NamedDocumentStore extends DocumentStore implements JsonStore {
  @MetricsLogger()
  initStore(): Promise<void> {
    return this.initDB();
  }

  @MetricsLogger()
  async findByKey(key: string): Promise<Json | undefined> {
    // Undefined means that there is no document. A stored null is returned as null.
    return (await this.getDocument(key))?.data;
  }

  @MetricsLogger({ logArgs: true })
  async getFilePath(key: string): Promise<string | undefined> {
    // Returns the id, not a path that could be opened.
    return (await this.getDocument(key))?._id;
  }

  @MetricsLogger()
  async upsert(key: string, _description: ContentDescription | null | undefined, data: Json): Promise<boolean> {
    return (await this.storeDocument(key, data)).ok;
  }

  @MetricsLogger()
  delete(key: string): Promise<boolean> {
    return this.removeDocument(key);
  }

  async getAllDocumentIds(): Promise<readonly string[]> {
    return (await this.getAllDocumentKeys()).rows.map(({ id }) => id);
  }
}
