/** Where a file lives. "cache" and "temp" may be emptied by the device, "documents" is what the user sees. */
export type FolderRoot = 'data' | 'documents' | 'cache' | 'external-cache' | 'temp' | 'application';

/**
 * A place on the device: a root and a path below it, names divided by "/". The empty path is the root itself. A path
 * that climbs is refused.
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
  /** Bytes; 0 for folders. */
  readonly size: number;
  /** Milliseconds since 1970; 0 for folders. */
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

/** Failures reject with a `FileError`. Writers create missing folders on their way. */
export interface Files {
  stat(place: FilePlace): Promise<FileStat>;
  readText(place: FilePlace): Promise<string>;
  /** The content as it is now, whatever becomes of the file. Its type follows from the name's extension. */
  readBlob(place: FilePlace): Promise<Blob>;
  /** Replaces what is there: all of the new content, or the old. */
  write(place: FilePlace, content: FileContent): Promise<void>;
  append(place: FilePlace, content: FileContent): Promise<void>;
  /** A folder that exists is left as it is. */
  makeFolder(place: FilePlace): Promise<void>;
  /** Moves a file. Refuses to replace what is there. */
  rename(from: FilePlace, to: FilePlace): Promise<void>;
  /** Copies a file, in place of one that is there. */
  copy(from: FilePlace, to: FilePlace): Promise<void>;
  /** A folder goes with all it holds. */
  remove(place: FilePlace): Promise<void>;
  /** What a folder holds, by name. */
  list(place: FilePlace): Promise<readonly FileEntry[]>;
  /** An address of the content as it is now, for the page to show or link to. `releaseUrl` frees it. */
  url(place: FilePlace): Promise<string>;
  releaseUrl(url: string): void;
}
