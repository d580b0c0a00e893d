import { entryPath, folderPath } from './filePath.ts';
import {
  type FileContent,
  type FileEntry,
  FileError,
  type FileErrorCode,
  type FilePlace,
  type FileStat,
  type Files,
} from './index.ts';

declare global {
  // Browsers support it for private files, but the standard types don't declare it yet.
  interface FileSystemFileHandle {
    /** Replaces an existing file. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }
}

/**
 * Folder for the app's files in the origin's private files. The encrypted databases have their own folder next to it.
 */
const ownFolder = 'files';

const lockName = 'platform/files';

const codes: Readonly<Record<string, FileErrorCode>> = {
  InvalidModificationError: 'not-a-file',
  NoModificationAllowedError: 'denied',
  NotAllowedError: 'denied',
  NotFoundError: 'not-found',
  NotReadableError: 'denied',
  QuotaExceededError: 'no-room',
  SecurityError: 'denied',
  TypeMismatchError: 'not-a-file',
};

/**
 * Files in the origin's private files. A lock across all tabs gives each writer exclusive access. Without it, only the
 * last of two simultaneous appends would be stored, and replacing a file would interrupt its readers.
 */
export class BrowserFiles implements Files {
  stat(place: FilePlace): Promise<FileStat> {
    return locked('shared', async () => {
      const { folder, name } = await locate(place);
      const entry = await findEntry(folder, name);
      if (!entry) throw new FileError('not-found', `"${name}" does not exist`);
      if (entry.kind === 'directory') return { name, kind: 'folder', size: 0, modified: 0 };
      const { size, lastModified } = await entry.getFile();
      return { name, kind: 'file', size, modified: lastModified };
    });
  }

  readText(place: FilePlace): Promise<string> {
    return locked('shared', async () => (await openFile(place)).text());
  }

  readBlob(place: FilePlace): Promise<Blob> {
    return locked('shared', async () => {
      const file = await openFile(place);
      // Copied, since the file itself becomes unreadable as soon as it changes.
      return new Blob([await file.arrayBuffer()], { type: file.type });
    });
  }

  write(place: FilePlace, content: FileContent): Promise<void> {
    return locked('exclusive', () => replace(place, content));
  }

  append(place: FilePlace, content: FileContent): Promise<void> {
    return locked('exclusive', async () => {
      const { folder, name } = await locate(place, true);
      const handle = await folder.getFileHandle(name, { create: true });
      const { size } = await handle.getFile();
      await store(await handle.createWritable({ keepExistingData: true }), content, size);
    });
  }

  makeFolder(place: FilePlace): Promise<void> {
    return locked('exclusive', async () => {
      await openFolder(folderPath(place), true);
    });
  }

  rename(from: FilePlace, to: FilePlace): Promise<void> {
    return locked('exclusive', async () => {
      const source = await locate(from);
      const handle = await source.folder.getFileHandle(source.name);
      const target = await locate(to, true);
      if (await findEntry(target.folder, target.name)) {
        throw new FileError('exists', `"${target.name}" already exists`);
      }
      await handle.move(target.folder, target.name);
    });
  }

  copy(from: FilePlace, to: FilePlace): Promise<void> {
    return locked('exclusive', async () => replace(to, await openFile(from)));
  }

  remove(place: FilePlace): Promise<void> {
    return locked('exclusive', async () => {
      const { folder, name } = await locate(place);
      await folder.removeEntry(name, { recursive: true });
    });
  }

  list(place: FilePlace): Promise<readonly FileEntry[]> {
    return locked('shared', async () => {
      const entries: FileEntry[] = [];
      for await (const { name, kind } of (await openFolder(folderPath(place))).values()) {
        entries.push({ name, kind: kind === 'file' ? 'file' : 'folder' });
      }
      return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
    });
  }

  async url(place: FilePlace): Promise<string> {
    return URL.createObjectURL(await this.readBlob(place));
  }

  releaseUrl(url: string): void {
    URL.revokeObjectURL(url);
  }
}

async function locked<T>(mode: LockMode, work: () => Promise<T>): Promise<T> {
  try {
    return await navigator.locks.request(lockName, { mode }, work);
  } catch (error) {
    const code = error instanceof DOMException && codes[error.name];
    throw code ? new FileError(code, error.message, { cause: error }) : error;
  }
}

/** Replaces the file only after all content is written. The next attempt overwrites the remains of a failed one. */
async function replace(place: FilePlace, content: FileContent): Promise<void> {
  const { folder, name } = await locate(place, true);
  const unfinished = await (await openFolder([])).getFileHandle('unfinished', { create: true });
  await store(await unfinished.createWritable(), content, 0);
  await unfinished.move(folder, name);
}

/** The file changes when the stream closes, or not at all if writing fails. */
async function store(writable: FileSystemWritableFileStream, data: FileContent, position: number): Promise<void> {
  try {
    await writable.write({ type: 'write', position, data });
  } catch (error) {
    await writable.abort();
    throw error;
  }
  await writable.close();
}

async function openFile(place: FilePlace): Promise<File> {
  const { folder, name } = await locate(place);
  return (await folder.getFileHandle(name)).getFile();
}

async function locate(place: FilePlace, create = false) {
  const { folder, name } = entryPath(place);
  return { folder: await openFolder(folder, create), name };
}

/** Some browsers have no files in private windows: writing fails there, and reading finds nothing. */
async function openPrivateFiles(create: boolean): Promise<FileSystemDirectoryHandle> {
  try {
    return await navigator.storage.getDirectory();
  } catch (error) {
    const isRefused = isNamed(error, 'SecurityError') || isNamed(error, 'NotAllowedError');
    if (create || !isRefused) throw error;
    throw new FileError('not-found', 'The browser does not let the app use files', { cause: error });
  }
}

async function openFolder(path: readonly string[], create = false): Promise<FileSystemDirectoryHandle> {
  const privateFiles = await openPrivateFiles(create);
  let folder = await privateFiles.getDirectoryHandle(ownFolder, { create: true });
  for (const [depth, name] of path.entries()) {
    try {
      folder = await folder.getDirectoryHandle(name, { create: create || depth === 0 });
    } catch (error) {
      if (!isNamed(error, 'TypeMismatchError')) throw error;
      throw new FileError('not-a-folder', `"${name}" is a file`, { cause: error });
    }
  }
  return folder;
}

async function findEntry(
  folder: FileSystemDirectoryHandle,
  name: string,
): Promise<FileSystemFileHandle | FileSystemDirectoryHandle | undefined> {
  try {
    return await folder.getFileHandle(name);
  } catch (error) {
    if (isNamed(error, 'NotFoundError')) return undefined;
    if (isNamed(error, 'TypeMismatchError')) return folder.getDirectoryHandle(name);
    throw error;
  }
}

function isNamed(error: unknown, name: string): boolean {
  return error instanceof DOMException && error.name === name;
}
