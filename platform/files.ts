/** Where a file lives. "cache" and "temp" may be emptied by the device, "documents" is what the user sees. */
export type FolderRoot = 'data' | 'documents' | 'cache' | 'external-cache' | 'temp' | 'application';

/** A place on the device: a root and a path below it, parts divided by "/". A path that climbs is refused. */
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
  /** Milliseconds since 1970. */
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

export type FileContent = string | Uint8Array | Blob;

/** Failures reject with a `FileError`. Writers create missing folders on their way. */
export interface Files {
  stat(place: FilePlace): Promise<FileStat>;
  readText(place: FilePlace): Promise<string>;
  readBlob(place: FilePlace): Promise<Blob>;
  /** Replaces what is there: all of the new content, or the old. */
  write(place: FilePlace, content: FileContent): Promise<void>;
  append(place: FilePlace, content: FileContent): Promise<void>;
  makeFolder(place: FilePlace): Promise<void>;
  /** Refuses to replace an existing file. */
  rename(from: FilePlace, to: FilePlace): Promise<void>;
  copy(from: FilePlace, to: FilePlace): Promise<void>;
  /** A folder goes with all it holds. */
  remove(place: FilePlace): Promise<void>;
  list(place: FilePlace): Promise<readonly FileEntry[]>;
  /** An address that the page can show or link to. `releaseUrl` frees it. */
  url(place: FilePlace): Promise<string>;
  releaseUrl(url: string): void;
}
