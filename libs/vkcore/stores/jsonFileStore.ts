/*
 * Keeps each document as JSON text in a file, using the folder and key-to-name mapping of the base
 * class. Reading turns failures into undefined, while writing passes them on to the caller.
 */
import type { Json } from 'platform';
import { MetricsLogger } from '../log/metricsLogger.ts';
import { FileStore, undefinedIfMissing } from './fileStore.ts';
import type { ContentDescription, JsonStore } from './keyedStore.ts';
import { undefinedOnFailure } from './undefinedOnFailure.ts';

/** Stores documents of one kind as JSON files. */
export class JsonFileStore extends FileStore implements JsonStore {
  /** Returns undefined if the document is missing or can't be read. */
  @MetricsLogger()
  findByKey(key: string): Promise<Json | undefined> {
    return undefinedOnFailure(this.dirName, async () => {
      const text = await undefinedIfMissing(this.readTextFile(key));
      // A missing file is sorted out before parsing, so it isn't logged as a failure. Invalid JSON
      // throws here and is. A stored null comes back as null, not undefined.
      return text === undefined ? undefined : JSON.parse(text);
    });
  }

  @MetricsLogger({ logArgs: true })
  getFilePath(key: string): Promise<string | undefined> {
    return this.urlOf(key);
  }

  @MetricsLogger()
  async upsert(key: string, _description: ContentDescription | null | undefined, data: Json): Promise<boolean> {
    // Rejects if the file can't be written, so false is never returned.
    await this.platform.files.write(this.place(key), JSON.stringify(data));
    return true;
  }

  async fileExistsInPath(key: string): Promise<boolean> {
    return (await undefinedIfMissing(this.platform.files.stat(this.place(key)))) !== undefined;
  }

  /**
   * Rejects if the file is missing, which findByKey turns into undefined.
   */
  readTextFile(key: string): Promise<string> {
    return this.platform.files.readText(this.place(key));
  }
}
