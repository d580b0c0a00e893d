/*
 * Keeps a phone's files as nested maps, in which a folder is a map and a file is a blob with its
 * time of change. Each asynchronous operation first passes the check for requested failures, then
 * walks from the top folder to the entry and reads or replaces it there. The tree belongs to the
 * storage and not to the run, so another run with the same storage finds the same files. Stored
 * files are never modified, only replaced.
 */
import { entryPath, folderPath } from '../files/filePath.ts';
import {
  type FileContent,
  type FileEntry,
  FileError,
  type FilePlace,
  type FileStat,
  type Files,
} from '../files/index.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

interface StoredFile {
  readonly content: Blob;
  readonly modified: number;
}

/**
 * Code tells the two kinds of entry apart with `instanceof Map`, so files must never be maps.
 */
type StoredFolder = Map<string, StoredFile | StoredFolder>;

/** The files of a simulated phone. */
export class FilesStorage {
  readonly top: StoredFolder = new Map();
}

/** Media types that phones derive from file extensions. Contains those that the app uses most. */
const types: Readonly<Record<string, string>> = {
  csv: 'text/csv',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  json: 'application/json',
  pdf: 'application/pdf',
  png: 'image/png',
  txt: 'text/plain',
  zip: 'application/zip',
};

export class SimulatedFiles implements Files {
  constructor(
    private readonly storage: FilesStorage,
    private readonly run: Run,
    private readonly faults: Pick<Faults, 'before' | 'room'>,
  ) {}

  stat(place: FilePlace): Promise<FileStat> {
    return this.#perform('stat', () => {
      const { folder, name } = this.#locate(place);
      const entry = folder.get(name);
      if (!entry) throw notFound(name);
      if (entry instanceof Map) return { name, kind: 'folder', size: 0, modified: 0 };
      return { name, kind: 'file', size: entry.content.size, modified: entry.modified };
    });
  }

  readText(place: FilePlace): Promise<string> {
    return this.#perform('readText', () => this.#file(place).content.text());
  }

  readBlob(place: FilePlace): Promise<Blob> {
    return this.#perform('readBlob', () => this.#blob(place));
  }

  write(place: FilePlace, content: FileContent): Promise<void> {
    return this.#perform('write', () => this.#store(place, [content]));
  }

  append(place: FilePlace, content: FileContent): Promise<void> {
    return this.#perform('append', () => {
      const { folder, name } = this.#locate(place, true);
      // Blobs can't grow, so the file is stored again from its old content followed by the new:
      // "a" and then "b" gives "ab". If the name belongs to a folder, looking up the old content
      // throws.
      this.#store(place, folder.has(name) ? [this.#file(place).content, content] : [content]);
    });
  }

  makeFolder(place: FilePlace): Promise<void> {
    return this.#perform('makeFolder', () => {
      this.#folder(folderPath(place), true);
    });
  }

  rename(from: FilePlace, to: FilePlace): Promise<void> {
    return this.#perform('rename', () => {
      // Looked up first, so that a missing source fails before any target folder is created.
      // Folders are refused here, too.
      const file = this.#file(from);
      const target = this.#locate(to, true);
      // Unlike a copy, a rename never replaces an entry. Renaming a file to its own place fails
      // for the same reason.
      if (target.folder.has(target.name)) throw new FileError('exists', `"${target.name}" already exists`);
      // Moves the same object, so the file keeps its time of change.
      target.folder.set(target.name, file);
      const source = this.#locate(from);
      source.folder.delete(source.name);
    });
  }

  copy(from: FilePlace, to: FilePlace): Promise<void> {
    // Replaces a file that is already at the target, and the copy gets a new time of change.
    return this.#perform('copy', () => this.#store(to, [this.#file(from).content]));
  }

  remove(place: FilePlace): Promise<void> {
    return this.#perform('remove', () => {
      const { folder, name } = this.#locate(place);
      // A folder goes together with everything in it, since its map holds its entries.
      if (!folder.delete(name)) throw notFound(name);
    });
  }

  list(place: FilePlace): Promise<readonly FileEntry[]> {
    return this.#perform('list', () =>
      [...this.#folder(folderPath(place))]
        .map(([name, entry]): FileEntry => ({ name, kind: entry instanceof Map ? 'folder' : 'file' }))
        .sort((a, b) => (a.name < b.name ? -1 : 1)),
    );
  }

  url(place: FilePlace): Promise<string> {
    // The URL shows the content as it is now. Later writes store a new blob and don't change what
    // the URL returns.
    return this.#perform('url', () => URL.createObjectURL(this.#blob(place)));
  }

  releaseUrl(url: string): void {
    URL.revokeObjectURL(url);
  }

  #perform<T>(operation: keyof Files, work: () => T | Promise<T>): Promise<T> {
    return perform(this.run, () => {
      // Operations share private helpers and don't call each other, so each call is checked once,
      // under its own name. A failure requested for "files.write" doesn't affect a copy.
      this.faults.before(`files.${operation}`);
      return work();
    });
  }

  #folder(path: readonly string[], create = false): StoredFolder {
    let folder = this.storage.top;
    for (const [depth, name] of path.entries()) {
      let entry = folder.get(name);
      if (!entry) {
        // The first folder of a path is created even for reading, so only deeper ones can be
        // missing. In empty storage, the path "data", "x" creates "data" and then throws for "x".
        if (!create && depth > 0) throw notFound(name);
        entry = new Map();
        folder.set(name, entry);
      }
      // Reached when a path leads through a file, such as "a.txt/b" where "a.txt" is a file.
      if (!(entry instanceof Map)) throw new FileError('not-a-folder', `"${name}" is a file`);
      folder = entry;
    }
    return folder;
  }

  /**
   * Returns the folder that holds the entry, without checking that the entry itself exists. This
   * lets callers create, replace or delete it.
   */
  #locate(place: FilePlace, create = false): { readonly folder: StoredFolder; readonly name: string } {
    const { folder, name } = entryPath(place);
    return { folder: this.#folder(folder, create), name };
  }

  #file(place: FilePlace): StoredFile {
    const { folder, name } = this.#locate(place);
    const entry = folder.get(name);
    if (!entry) throw notFound(name);
    if (entry instanceof Map) throw new FileError('not-a-file', `"${name}" is a folder`);
    return entry;
  }

  #blob(place: FilePlace): Blob {
    // Takes what follows the last dot, in lower case: "trip/Photo.JPG" gives "jpg" and thus
    // "image/jpeg". An extension that isn't listed gives a blob without a type.
    const extension = place.path.slice(place.path.lastIndexOf('.') + 1).toLowerCase();
    return new Blob([this.#file(place).content], { type: types[extension] ?? '' });
  }

  #store(place: FilePlace, content: readonly FileContent[]): void {
    // Comes first, so that if it throws, this method has neither created folders nor replaced the
    // file.
    this.faults.room.takeForFile();
    const { folder, name } = this.#locate(place, true);
    // Without this check, writing to a folder's name would replace the folder and lose its
    // contents.
    if (folder.get(name) instanceof Map) throw new FileError('not-a-file', `"${name}" is a folder`);
    folder.set(name, { content: new Blob([...content]), modified: Date.now() });
  }
}

function notFound(name: string): FileError {
  return new FileError('not-found', `"${name}" does not exist`);
}
