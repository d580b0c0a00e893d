export type Json = string | number | boolean | null | readonly Json[] | { readonly [key: string]: Json | undefined };

export interface DocumentEntry {
  readonly id: string;
  readonly revision: string;
}

export interface StoredDocument extends DocumentEntry {
  readonly value: Json;
}

export class DocumentConflictError extends Error {
  override readonly name = 'DocumentConflictError';
  readonly status = 409;
}

export interface DocumentRange {
  /** First ID, inclusive. */
  readonly from?: string;
  /** Last ID, inclusive. */
  readonly to?: string;
  readonly limit?: number;
  readonly descending?: boolean;
}

/**
 * Documents by ID. Only the newest revision of each is stored. Writes that are based on an older one reject with a
 * `DocumentConflictError`.
 */
export interface DocumentDatabase {
  get(id: string): Promise<StoredDocument | undefined>;
  /**
   * Stores a document and returns its new revision. To replace an existing document, pass its current `revision`. Its
   * attachments are deleted.
   */
  put(id: string, value: Json, revision?: string): Promise<string>;
  remove(id: string, revision: string): Promise<void>;
  /** Returns documents in the order of their IDs. */
  range(range?: DocumentRange): Promise<readonly StoredDocument[]>;
  /** Like `range`, without reading the documents. */
  entries(range?: DocumentRange): Promise<readonly DocumentEntry[]>;
  /**
   * Adds an attachment to an existing document, or replaces the one of that name. Returns the document's new revision.
   */
  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string>;
  getAttachment(id: string, name: string): Promise<Blob | undefined>;
  /** Returns the document's new revision. */
  removeAttachment(id: string, name: string, revision: string): Promise<string>;
  /**
   * Deletes the database with all its content. Open it again to continue using it. Others that have it open continue
   * with an empty one.
   */
  destroy(): Promise<void>;
}

export interface DocumentDatabases {
  open(name: string): Promise<DocumentDatabase>;
}
