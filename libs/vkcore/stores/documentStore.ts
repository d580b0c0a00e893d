import { createTaskQueue, DocumentConflictError, type DocumentDatabase, type Json } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import { undefinedOnFailure } from './undefinedOnFailure.ts';

export interface DocumentKey {
  readonly _id: string;
  readonly _rev: string;
}

export interface Document extends DocumentKey {
  readonly data: Json;
}

export interface WriteResult {
  readonly ok: true;
  readonly id: string;
  readonly rev: string;
}

/** Stores whole documents by key in a document database, which stores only the latest revision of each. */
export class DocumentStore {
  readonly #databases = Runtime.current.platform.documents;
  #database: DocumentDatabase | undefined;
  /** Runs writes one after another. If two wrote the same key at once, the second would fail with a stale revision. */
  readonly #enqueue = createTaskQueue();

  constructor(readonly storeName: string) {}

  async initDB(): Promise<void> {
    this.#database = await this.#databases.open(this.storeName);
  }

  /** Returns undefined if the document is missing or can't be read. */
  getDocument(key: string): Promise<Document | undefined> {
    return undefinedOnFailure(this.storeName, async () => {
      const found = await this.#opened.get(key);
      return found && { _id: found.id, _rev: found.revision, data: found.value };
    });
  }

  /** Returns undefined if the attachment is missing or can't be read. */
  getAttachment(key: string): Promise<Blob | undefined> {
    return undefinedOnFailure(this.storeName, () => this.#opened.getAttachment(key, key));
  }

  storeDocument(key: string, data: Json): Promise<WriteResult> {
    return this.#write(async (database) => {
      const rev = await database.put(key, data, (await database.get(key))?.revision);
      return { ok: true, id: key, rev };
    });
  }

  /** Returns undefined if the attachment can't be stored. */
  storeAttachment(key: string, content: Blob): Promise<WriteResult | undefined> {
    return undefinedOnFailure(this.storeName, () =>
      this.#write(async (database) => {
        const revision = (await database.get(key))?.revision ?? (await database.put(key, null));
        return { ok: true, id: key, rev: await database.putAttachment(key, key, content, revision) };
      }),
    );
  }

  /** Returns false if there is no such document, or if it was changed in the meantime. */
  async removeDocument(key: string): Promise<boolean> {
    try {
      return await this.#write(async (database) => {
        const found = await database.get(key);
        if (found) await database.remove(key, found.revision);
        return found !== undefined;
      });
    } catch (error) {
      if (error instanceof DocumentConflictError) return false;
      throw error;
    }
  }

  removeAttachment(key: string): Promise<boolean> {
    return this.removeDocument(key);
  }

  async getAllDocuments(): Promise<readonly { readonly id: string; readonly doc: Document }[]> {
    return (await this.getRangeDocuments()).map((doc) => ({ id: doc._id, doc }));
  }

  /** Returns the documents between two keys, including both, sorted by key. */
  getRangeDocuments(from?: string, to?: string, withContents?: true): Promise<readonly Document[]>;
  getRangeDocuments(from: string, to: string, withContents: false): Promise<readonly DocumentKey[]>;
  async getRangeDocuments(from = '', to = '\uffff', withContents = true): Promise<readonly DocumentKey[]> {
    if (withContents) {
      const found = await this.#opened.range({ from, to });
      return found.map(({ id, revision, value }) => ({ _id: id, _rev: revision, data: value }));
    }
    return (await this.#opened.entries({ from, to })).map(({ id, revision }) => ({ _id: id, _rev: revision }));
  }

  async getAllDocumentKeys(): Promise<{ readonly total_rows: number; readonly rows: readonly { id: string }[] }> {
    const rows = (await this.#opened.entries()).map(({ id }) => ({ id }));
    return { total_rows: rows.length, rows };
  }

  async clearAll(): Promise<void> {
    await this.#write(async (database) => {
      // Reopens the database even if destroying it fails, because it no longer accepts writes then.
      await database.destroy().finally(() => this.initDB());
    });
  }

  get #opened(): DocumentDatabase {
    if (!this.#database) throw new Error(`The document store "${this.storeName}" is not open`);
    return this.#database;
  }

  #write<T>(work: (database: DocumentDatabase) => Promise<T>): Promise<T> {
    return this.#enqueue(() => work(this.#opened));
  }
}
