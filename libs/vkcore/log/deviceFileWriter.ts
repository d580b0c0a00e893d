import { createTaskQueue, type FileEntry, FileError, type FilePlace, type FileStat } from 'platform';
import { Runtime } from '../runtime/runtime.ts';

/** Appends text to a file on the device. Operations run one after another. */
export class DeviceFileWriter {
  readonly #enqueue = createTaskQueue();

  /** Throws in a browser, which has no device files. */
  constructor(
    private readonly folderName: string,
    private readonly fileName: string,
    protected readonly runtime = Runtime.current,
  ) {
    if (runtime.platform.device.platform === 'web') throw new Error('Browsers have no device files');
  }

  write(text: string): Promise<void> {
    return this.#enqueue(() => this.#files.append(this.#place(), text));
  }

  /** Finds the writer's own file, or another one in its folder. */
  getFileEntry(name = this.fileName): Promise<FileStat | undefined> {
    return this.#enqueue(() => this.#find(this.#place(name)));
  }

  readAsTextFile(entry: Pick<FileEntry, 'name'>): Promise<string> {
    return this.#enqueue(() => this.#files.readText(this.#place(entry.name)));
  }

  /** Renames the file, or appends it to an existing file of that name. The next write starts a new file. */
  renameTo(name: string): Promise<FileEntry | undefined> {
    return this.#enqueue(async () => {
      const [from, to] = [this.#place(), this.#place(name)];
      if (!(await this.#find(from))) return undefined;
      if (await this.#find(to)) {
        await this.#files.append(to, await this.#files.readBlob(from));
        await this.#files.remove(from);
      } else {
        await this.#files.rename(from, to);
      }
      return this.#find(to);
    });
  }

  /** Removes a file from the folder, if it exists. */
  remove(name: string): Promise<void> {
    return this.#enqueue(async () => {
      if (await this.#find(this.#place(name))) await this.#files.remove(this.#place(name));
    });
  }

  get #files() {
    return this.runtime.platform.files;
  }

  #place(name = this.fileName): FilePlace {
    return { root: 'data', path: `${this.folderName}/${name}` };
  }

  async #find(place: FilePlace): Promise<FileStat | undefined> {
    try {
      return await this.#files.stat(place);
    } catch (error) {
      if (error instanceof FileError && error.code === 'not-found') return undefined;
      throw error;
    }
  }
}
