import type { Json } from 'platform';

/** Describes what is stored, such as { type: 'application/json' }. */
export interface ContentDescription {
  readonly type?: string;
}

interface KeyedStore {
  initStore(): Promise<void>;
  /** Whether there was something under the key. */
  delete(key: string): Promise<boolean>;
  /** All keys, in their order. */
  getAllDocumentIds(): Promise<readonly string[]>;
  clearAll(): Promise<void>;
}

/** Documents by key, kept as files or in the document database. */
export interface JsonStore extends KeyedStore {
  findByKey(key: string): Promise<Json | undefined>;
  getFilePath(key: string): Promise<string | undefined>;
  upsert(key: string, description: ContentDescription | null | undefined, data: Json): Promise<boolean>;
}

/** Binary contents by key, kept as files or in the document database. */
export interface BinaryStore extends KeyedStore {
  /** The content as Base64 text. */
  findByKey(key: string): Promise<string | null>;
  getFilePath(key: string): Promise<string | null>;
  upsert(key: string, description: ContentDescription | null | undefined, data: Blob): Promise<boolean>;
}
