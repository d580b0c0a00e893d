export type Json = string | number | boolean | null | readonly Json[] | { readonly [key: string]: Json | undefined };

export interface StoredDocument {
  readonly id: string;
  readonly revision: string;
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

/** Documents by id. Only the newest revision of each is kept. */
export interface DocumentDatabase {
  get(id: string): Promise<StoredDocument | undefined>;
  /**
   * Stores a document and gives its new revision. A document that exists needs its current revision, else this rejects
   * with a `DocumentConflictError`.
   */
  put(id: string, value: Json, revision?: string): Promise<string>;
  /** Rejects with a `DocumentConflictError` when `revision` is stale. */
  remove(id: string, revision: string): Promise<void>;
  range(range?: DocumentRange): Promise<readonly StoredDocument[]>;
  /** The document has to exist. Gives its new revision. */
  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string>;
  getAttachment(id: string, name: string): Promise<Blob | undefined>;
  removeAttachment(id: string, name: string, revision: string): Promise<string>;
  close(): Promise<void>;
  /** Deletes the database with all it holds. */
  destroy(): Promise<void>;
}

export interface DocumentDatabases {
  open(name: string): Promise<DocumentDatabase>;
}
