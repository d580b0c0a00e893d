import { createTurns, type FileEntry, FileError, type FilePlace, type FileStat } from 'platform';
import { Runtime } from '../runtime/runtime.ts';

/** Appends to one file in a folder of the device. Its operations wait for each other. */
export class DeviceFileWriter {
  readonly #inTurn = createTurns();

  /** Throws in a browser, which has no files of the device. */
  constructor(
    private readonly folderName: string,
    private readonly fileName: string,
    protected readonly runtime = Runtime.current,
  ) {
    if (runtime.platform.device.platform === 'web') throw new Error('A browser has no files of the device');
  }

  write(text: string): Promise<void> {
    return this.#inTurn(() => this.#files.append(this.#place(), text));
  }

  /** The writer's own file, or another one of its folder. */
  getFileEntry(name = this.fileName): Promise<FileStat | undefined> {
    return this.#inTurn(() => this.#find(this.#place(name)));
  }

  readAsTextFile(entry: Pick<FileEntry, 'name'>): Promise<string> {
    return this.#inTurn(() => this.#files.readText(this.#place(entry.name)));
  }

  /** Moves the file to another name, behind what already stands there. The next write begins a new file. */
  renameTo(name: string): Promise<FileEntry | undefined> {
    return this.#inTurn(async () => {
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

  /** Removes a file of the folder, if it is there. */
  remove(name: string): Promise<void> {
    return this.#inTurn(async () => {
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
