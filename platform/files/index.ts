/** Where a file is stored. The device may empty "cache" and "temp". Users can see "documents". */
export type FolderRoot = 'data' | 'documents' | 'cache' | 'external-cache' | 'temp' | 'application';

/**
 * A place on the device: a root and a path below it, with names separated by "/". The empty path is the root itself.
 * Paths that could lead out of the root are rejected.
 */
export interface FilePlace {
  readonly root: FolderRoot;
  readonly path: string;
}

export interface FileEntry {
  readonly name: string;
  readonly kind: 'file' | 'folder';
}

export interface FileStat extends FileEntry {
  /** Size in bytes. 0 for folders. */
  readonly size: number;
  /** Milliseconds since 1970. 0 for folders. */
  readonly modified: number;
}

export type FileErrorCode =
  'not-found' | 'exists' | 'not-a-file' | 'not-a-folder' | 'invalid-path' | 'denied' | 'no-room';

export class FileError extends Error {
  override readonly name = 'FileError';

  constructor(
    readonly code: FileErrorCode,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

export type FileContent = string | Uint8Array<ArrayBuffer> | Blob;

/** Failures reject with a `FileError`. Methods that write also create missing folders. */
export interface Files {
  stat(place: FilePlace): Promise<FileStat>;
  readText(place: FilePlace): Promise<string>;
  /**
   * Returns the current content, which stays readable when the file changes. Its type depends on the extension of the
   * file's name.
   */
  readBlob(place: FilePlace): Promise<Blob>;
  /** Replaces an existing file, either completely or not at all. */
  write(place: FilePlace, content: FileContent): Promise<void>;
  append(place: FilePlace, content: FileContent): Promise<void>;
  /** Does nothing if the folder exists. */
  makeFolder(place: FilePlace): Promise<void>;
  /** Moves a file. Rejects if the target exists. */
  rename(from: FilePlace, to: FilePlace): Promise<void>;
  /** Copies a file. Replaces the target if it exists. */
  copy(from: FilePlace, to: FilePlace): Promise<void>;
  /** Removes a file, or a folder with all its content. */
  remove(place: FilePlace): Promise<void>;
  /** Returns the entries of a folder, sorted by name. */
  list(place: FilePlace): Promise<readonly FileEntry[]>;
  /** Returns a URL of the current content, which the page can show or link to. Free it with `releaseUrl`. */
  url(place: FilePlace): Promise<string>;
  releaseUrl(url: string): void;
}
