import { FileError, type FilePlace } from 'platform';
import { MetricsLogger } from '../log/metricsLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Converts any key to a valid file name. `toKey` converts it back. */
const toFileName = (key: string) => encodeURIComponent(key).replace(/^\.+$/, (dots) => dots.replaceAll('.', '%2E'));
const toKey = (name: string) => decodeURIComponent(name);

/** Stores content of one kind as files in a folder of its own. The files are named after their keys. */
export abstract class FileStore {
  protected readonly platform = Runtime.current.platform;

  constructor(readonly dirName: string) {}

  /** Folder below the app's data folder. */
  get path(): string {
    return this.dirName;
  }

  @MetricsLogger()
  initStore(): Promise<void> {
    return this.platform.files.makeFolder(this.#folder);
  }

  /** Returns false if there is no such file. */
  @MetricsLogger()
  async delete(key: string): Promise<boolean> {
    return (await undefinedIfMissing(this.platform.files.remove(this.place(key)).then(() => true))) ?? false;
  }

  async getAllDocumentIds(): Promise<readonly string[]> {
    const entries = await this.platform.files.list(this.#folder);
    return entries.map(({ name }) => toKey(name)).sort();
  }

  async clearAll(): Promise<void> {
    await undefinedIfMissing(this.platform.files.remove(this.#folder));
    await this.initStore();
  }

  /** Returns the device's URL of the file with this key. Undefined if there is none. */
  protected async urlOf(key: string): Promise<string | undefined> {
    const place = this.place(key);
    return (await undefinedIfMissing(this.platform.files.stat(place))) && this.platform.fileUrls.of(place);
  }

  protected place(key: string): FilePlace {
    return { root: 'data', path: `${this.dirName}/${toFileName(key)}` };
  }

  get #folder(): FilePlace {
    return { root: 'data', path: this.dirName };
  }
}

export async function undefinedIfMissing<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer;
  } catch (error) {
    if (error instanceof FileError && error.code === 'not-found') return undefined;
    throw error;
  }
}
