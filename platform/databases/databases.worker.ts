import { SqliteConnection } from './connection.ts';
import { createDeviceFullError, DatabaseError } from './index.ts';
import { type DatabaseAnswer, type DatabaseRequest, emptyResult, type Failure } from './messages.ts';
import { loadSqlite, removeFile, type Sqlite } from './sqlite.ts';

/** Folder of the files, and SQLite's name for it as a file system. */
const folder = 'databases';
/** The same file system with encryption. SQLite creates it for the first connection. */
const vfs = `multipleciphers-${folder}`;

type Pool = Awaited<ReturnType<Sqlite['installOpfsSAHPoolVfs']>>;

/**
 * Opens the files of all databases, and keeps the library from deleting them. If opening fails, for example because
 * another tab's worker still has them open, the library would delete the folder with all its content.
 */
async function openPool(sqlite: Sqlite): Promise<Pool> {
  const { prototype } = FileSystemDirectoryHandle;
  const { removeEntry } = prototype;
  prototype.removeEntry = function (name, options) {
    return options?.recursive
      ? Promise.reject(new Error('Databases must not be deleted'))
      : removeEntry.call(this, name, options);
  };
  try {
    return await sqlite.installOpfsSAHPoolVfs({ name: folder, directory: folder });
  } finally {
    prototype.removeEntry = removeEntry;
  }
}

interface WritableFile {
  write(data: BufferSource, options?: { readonly at?: number }): number;
}

// The standard types declare it only for workers.
declare const FileSystemSyncAccessHandle: { readonly prototype: WritableFile };

/** Whether the last write failed for lack of space. SQLite only learns that a file can't be written, not why. */
let isFull = false;

function watchForFullDevice(): void {
  const { prototype } = FileSystemSyncAccessHandle;
  const { write } = prototype;
  prototype.write = function (data, options) {
    try {
      const written = write.call(this, data, options);
      // Some browsers return a number that isn't a byte count, instead of throwing.
      isFull = written !== data.byteLength;
      return written;
    } catch (error) {
      isFull = error instanceof Error && error.name === 'QuotaExceededError';
      throw error;
    }
  };
}

function failureOf(error: unknown): Failure {
  // SQLite stopped in the middle of something, so nothing that it would write from now on can be trusted.
  if (error instanceof WebAssembly.RuntimeError) throw error;
  if (error instanceof DatabaseError) {
    const { code, message } = isFull && error.message === 'disk I/O error' ? createDeviceFullError() : error;
    return { code, message };
  }
  return { code: 'statement', message: error instanceof Error ? error.message : String(error) };
}

class DatabaseServer {
  readonly #connections = new Map<number, SqliteConnection>();

  constructor(
    private readonly sqlite: Sqlite,
    private readonly pool: Pool,
  ) {}

  async answer(requests: readonly DatabaseRequest[]): Promise<readonly DatabaseAnswer[]> {
    const answers: DatabaseAnswer[] = [];
    for (const request of requests) {
      try {
        if (request.type === 'execute') this.#execute(request, answers);
        else answers.push(await this.#perform(request));
      } catch (error) {
        answers.push(failureOf(error));
      }
    }
    return answers;
  }

  #execute(
    { connection, sql, params }: Extract<DatabaseRequest, { type: 'execute' }>,
    answers: DatabaseAnswer[],
  ): void {
    for (const values of params) {
      try {
        answers.push(this.#find(connection).execute(sql, values));
      } catch (error) {
        answers.push(failureOf(error));
      }
    }
  }

  async #perform(request: Exclude<DatabaseRequest, { type: 'execute' }>): Promise<DatabaseAnswer> {
    switch (request.type) {
      case 'connect': {
        const { connection, path, key } = request;
        // SQLite can't wait while a file is opened, so enough files are opened in advance. Each database also needs one
        // for its journal.
        await this.pool.reserveMinimumCapacity(2 * (this.pool.getFileCount() + 1));
        this.#connections.set(connection, SqliteConnection.open(this.sqlite, { path, key, vfs }));
        return emptyResult;
      }
      case 'close':
        this.#find(request.connection).close();
        this.#connections.delete(request.connection);
        return emptyResult;
      case 'remove':
        removeFile(this.sqlite, request.path, folder);
        return emptyResult;
      default:
        this.#find(request.connection)[request.type]();
        return emptyResult;
    }
  }

  #find(id: number): SqliteConnection {
    const connection = this.#connections.get(id);
    if (!connection) throw new DatabaseError('closed', 'The database is closed');
    return connection;
  }
}

/** Starts loading immediately, since the page may start this worker long before it opens the files. */
const loading = loadSqlite();
loading.catch(() => {});

async function openFiles(): Promise<DatabaseAnswer> {
  // Without WebAssembly, SQLite can never be loaded.
  let mayLoadLater = typeof WebAssembly !== 'undefined';
  try {
    // Tries again, since the connection may be back.
    const sqlite = await loading.catch(loadSqlite);
    mayLoadLater = false;
    watchForFullDevice();
    const server = new DatabaseServer(sqlite, await openPool(sqlite));
    let lastAnswer: Promise<void> = Promise.resolve();
    addEventListener('message', ({ data }: MessageEvent<readonly DatabaseRequest[]>) => {
      // Reporting the error makes the page end this worker.
      lastAnswer = lastAnswer.then(async () => postMessage(await server.answer(data))).catch(reportError);
    });
    return emptyResult;
  } catch (error) {
    const { message } = failureOf(error);
    // The device may still store databases. With "unsupported", the app would continue without them.
    if (mayLoadLater) return { code: 'closed', message };
    const isInUse = error instanceof DOMException && error.name === 'NoModificationAllowedError';
    return { code: isInUse ? 'in-use' : 'unsupported', message };
  }
}

addEventListener('message', async () => postMessage([await openFiles()]), { once: true });
