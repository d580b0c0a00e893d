/*
 * Shares one connection per database file among all callers that open it, and closes it when the
 * last of them is done. Opening looks up the file by its path or connects through the driver, then
 * hands out a separate `OpenDatabase`. These objects pass their statements to the file's common
 * `TransactionQueue`, so the transactions of different callers never overlap. Closing one waits
 * for that queue first, and then gives up its share of the file.
 */
import { createTaskQueue } from '../taskQueue.ts';
import {
  type Database,
  DatabaseError,
  type DatabaseOptions,
  type Databases,
  type SqlResult,
  type SqlTransaction,
  type SqlValue,
} from './index.ts';
import { type Connection, TransactionQueue } from './queue.ts';

/** Runs SQLite and stores its files. */
export interface DatabaseDriver {
  connect(path: string, key: string | undefined): Promise<Connection>;
  remove(path: string): Promise<void>;
}

interface OpenFile {
  readonly connection: Connection;
  readonly queue: TransactionQueue;
  readonly key: string | undefined;
  openCount: number;
}

/**
 * Returns a unique path for the database. Its parts are encoded, so that a name such as "../a?b" can't lead elsewhere.
 */
const pathOf = ({ name, location = 'default' }: Pick<DatabaseOptions, 'name' | 'location'>) =>
  `/${encodeURIComponent(location)}@${encodeURIComponent(name)}`;

/**
 * The open files of one driver. Each has a single connection, however often it's opened: two connections would mix
 * their changes.
 */
export class DatabaseFiles implements Pick<Databases, 'open' | 'remove'> {
  readonly #files = new Map<string, OpenFile>();
  /** Runs opening, closing and removing one after another. */
  readonly #enqueue = createTaskQueue();

  constructor(private readonly driver: DatabaseDriver) {}

  open(options: DatabaseOptions): Promise<Database> {
    const { key } = options;
    const path = pathOf(options);
    return this.#enqueue(async () => {
      const file = this.#files.get(path) ?? (await this.#connect(path, key));
      // Can't fail for a file connected just now, so a rejected `open` leaves no file with a count
      // of 0 behind. Keys are compared as given, and undefined differs from any text.
      if (file.key !== key) throw new DatabaseError('wrong-key', 'The database is open with another key');
      file.openCount++;
      return new OpenDatabase(file.queue, () => this.#release(path, file));
    });
  }

  remove(options: Pick<DatabaseOptions, 'name' | 'location'>): Promise<void> {
    const path = pathOf(options);
    return this.#enqueue(async () => {
      // A `close` that isn't awaited may release the file only after this check, which then
      // rejects.
      if (this.#files.has(path)) throw new DatabaseError('open', 'The database is open');
      await this.driver.remove(path);
    });
  }

  async #connect(path: string, key: string | undefined): Promise<OpenFile> {
    const connection = await this.driver.connect(path, key);
    const file = { connection, queue: new TransactionQueue(connection), key, openCount: 0 };
    // Runs only after connecting succeeded, so after a failure the next `open` tries again.
    this.#files.set(path, file);
    return file;
  }

  #release(path: string, file: OpenFile): Promise<void> {
    return this.#enqueue(async () => {
      // After two calls of `open`, the first release lowers the count from 2 to 1 and stops here.
      // The second reaches 0 and closes the connection.
      if (--file.openCount > 0) return;
      this.#files.delete(path);
      await file.connection.close();
    });
  }
}

/** The database that one caller of `open` gets. */
class OpenDatabase implements Database {
  #isClosed = false;

  constructor(
    private readonly queue: TransactionQueue,
    private readonly release: () => Promise<void>,
  ) {}

  async transaction<T>(work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    this.#affirmOpen();
    return this.queue.transaction(work);
  }

  async execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult> {
    this.#affirmOpen();
    return this.queue.execute(sql, params);
  }

  async size(): Promise<number> {
    const { rows } = await this.execute(
      'SELECT page_count * page_size AS size FROM pragma_page_count, pragma_page_size',
    );
    return Number(rows[0]?.size);
  }

  async close(): Promise<void> {
    if (this.#isClosed) return;
    // Set before waiting, so that a second call can't lower the count again and close the file
    // under another caller.
    this.#isClosed = true;
    await this.queue.idle();
    await this.release();
  }

  #affirmOpen(): void {
    if (this.#isClosed) throw new DatabaseError('closed', 'The database is closed');
  }
}
