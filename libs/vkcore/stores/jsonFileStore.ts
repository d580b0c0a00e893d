import type { Json } from 'platform';
import { FileStore, unlessMissing } from './fileStore.ts';
import type { ContentDescription, JsonStore } from './keyedStore.ts';

/** Documents of one kind, each a file of JSON. */
export class JsonFileStore extends FileStore implements JsonStore {
  /** Nothing when it is missing, and on any failure. */
  async findByKey(key: string): Promise<Json | undefined> {
    try {
      return JSON.parse(await this.readTextFile(key));
    } catch {
      return undefined;
    }
  }

  getFilePath(key: string): Promise<string | undefined> {
    return this.urlOf(key);
  }

  async upsert(key: string, _description: ContentDescription | null | undefined, data: Json): Promise<boolean> {
    await this.platform.files.write(this.place(key), JSON.stringify(data));
    return true;
  }

  async fileExistsInPath(key: string): Promise<boolean> {
    return (await unlessMissing(this.platform.files.stat(this.place(key)))) !== undefined;
  }

  readTextFile(key: string): Promise<string> {
    return this.platform.files.readText(this.place(key));
  }
}
