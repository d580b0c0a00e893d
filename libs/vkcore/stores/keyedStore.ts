import type { Json } from 'platform';

/** Describes the stored content, such as { type: 'application/json' }. */
export interface ContentDescription {
  readonly type?: string;
}

interface KeyedStore {
  initStore(): Promise<void>;
  /** Returns whether there was anything to delete. */
  delete(key: string): Promise<boolean>;
  /** Returns all keys, sorted. */
  getAllDocumentIds(): Promise<readonly string[]>;
  clearAll(): Promise<void>;
}

/** Stores documents by key, as files or in the document database. */
export interface JsonStore extends KeyedStore {
  findByKey(key: string): Promise<Json | undefined>;
  getFilePath(key: string): Promise<string | undefined>;
  upsert(key: string, description: ContentDescription | null | undefined, data: Json): Promise<boolean>;
}

/** Stores binary content by key, as files or in the document database. */
export interface BinaryStore extends KeyedStore {
  /** Returns the content as Base64 text. */
  findByKey(key: string): Promise<string | null>;
  getFilePath(key: string): Promise<string | null>;
  upsert(key: string, description: ContentDescription | null | undefined, data: Blob): Promise<boolean>;
}
