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
  /** First id, itself included. */
  readonly from?: string;
  /** Last id, itself included. */
  readonly to?: string;
  readonly limit?: number;
  readonly descending?: boolean;
}

/**
 * Documents by id. Only the newest revision of each is kept. A write on a stale one rejects with a
 * `DocumentConflictError`.
 */
export interface DocumentDatabase {
  get(id: string): Promise<StoredDocument | undefined>;
  /**
   * Stores a document and returns its new revision. One that exists needs its current `revision`, and is replaced with
   * its attachments.
   */
  put(id: string, value: Json, revision?: string): Promise<string>;
  remove(id: string, revision: string): Promise<void>;
  /** The documents in the order of their ids. */
  range(range?: DocumentRange): Promise<readonly StoredDocument[]>;
  /** Like `range`, without reading the documents. */
  entries(range?: DocumentRange): Promise<readonly DocumentEntry[]>;
  /** Adds to a document that exists, or replaces its attachment of that name. Returns the new revision. */
  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string>;
  getAttachment(id: string, name: string): Promise<Blob | undefined>;
  /** Returns the document's new revision. */
  removeAttachment(id: string, name: string, revision: string): Promise<string>;
  /**
   * Deletes the database with all it holds. It has to be opened again for further use. Others that have it open go on
   * with an empty one.
   */
  destroy(): Promise<void>;
}

export interface DocumentDatabases {
  open(name: string): Promise<DocumentDatabase>;
}
