import { foldSearchedText, foldText } from './foldText.ts';
import { DatabaseError, type SqlValue } from './index.ts';
import { functionsOf, type Sqlite, type SqliteFunctions } from './sqlite.ts';
import { prepareStatement, type Statement, type StatementResult, statementError } from './statement.ts';

export interface ConnectionOptions {
  readonly path: string;
  readonly key?: string | undefined;
  /** SQLite's name of the file system. Defaults to SQLite's own memory. */
  readonly vfs?: string;
}

const maxCachedStatements = 100;

/**
 * Whether the key is 32 bytes in hexadecimal. Such keys need no derivation, which would take up most of the time of
 * opening a file.
 */
const isRawKey = (key: string) => /^[\da-f]{64}$/i.test(key);

/** One open database file, in the thread that runs SQLite. */
export class SqliteConnection {
  readonly #database: InstanceType<Sqlite['oo1']['DB']>;
  readonly #functions: SqliteFunctions;
  readonly #pointer: number;
  /** By SQL text, least recently used first. */
  readonly #statements = new Map<string, Statement>();
  #inTransaction = false;

  private constructor(
    private readonly sqlite: Sqlite,
    { path, key, vfs }: ConnectionOptions,
  ) {
    this.#functions = functionsOf(sqlite);
    this.#database = new sqlite.oo1.DB({ filename: path, flags: 'c', ...(vfs === undefined ? {} : { vfs }) });
    this.#pointer = Number(this.#database.pointer);
    try {
      if (key !== undefined) this.#setKey(key);
      // Reduces a commit from four flushes of the device to one. Requires that no other connection uses the file.
      this.execute('PRAGMA locking_mode = EXCLUSIVE');
      // In private windows, each file access is a message to another process. Larger pages need fewer of them.
      this.execute('PRAGMA page_size = 16384');
      // This first read of the file fails if the key is wrong.
      this.execute('PRAGMA journal_mode = WAL');
      // Copies the journal into the database after 4 MB. The next start has to read whatever the journal still contains.
      this.execute('PRAGMA wal_autocheckpoint = 250');
      // With a key, SQLite would by default overwrite every page that a delete empties. Its old content is encrypted
      // anyway.
      this.execute('PRAGMA secure_delete = FAST');
      for (const [name, fold] of Object.entries({ fold: foldText, fold_searched: foldSearchedText })) {
        this.#database.createFunction(name, (_context, text) => (text === null ? null : fold(String(text))), {
          arity: 1,
          deterministic: true,
        });
      }
    } catch (error) {
      this.close();
      throw error;
    }
  }

  static open(sqlite: Sqlite, options: ConnectionOptions): SqliteConnection {
    const { key } = options;
    // With an empty key, SQLite would leave the file unencrypted.
    if (key === '') throw new DatabaseError('wrong-key', 'The key is empty');
    if (key === undefined || !isRawKey(key)) return new SqliteConnection(sqlite, options);
    try {
      return new SqliteConnection(sqlite, { ...options, key: `raw:${key}` });
    } catch (error) {
      if (!(error instanceof DatabaseError && error.code === 'wrong-key')) throw error;
      // Earlier releases encrypted files with a key that SQLite derived from this text.
      return new SqliteConnection(sqlite, options);
    }
  }

  get inTransaction(): boolean {
    return this.#inTransaction;
  }

  /** Runs one statement, in the open transaction or in its own. */
  execute(sql: string, params: readonly SqlValue[] = []): StatementResult {
    this.#affirmOpen();
    // SQLite itself rolls back after some failures. Later statements would then be committed one by one.
    if (this.#inTransaction && this.#isOutsideTransaction) {
      throw new DatabaseError('statement', 'The transaction is already over');
    }
    const result = this.#prepare(sql).run(params);
    if (!this.#inTransaction && !this.#isOutsideTransaction) {
      this.#run('ROLLBACK');
      throw new DatabaseError('statement', 'A statement outside a transaction cannot begin one');
    }
    return result;
  }

  begin(): void {
    this.#affirmOpen();
    this.#inTransaction = true;
    this.#run('BEGIN');
  }

  commit(): void {
    this.#affirmOpen();
    this.#run('COMMIT');
    this.#inTransaction = false;
  }

  rollback(): void {
    this.#affirmOpen();
    if (!this.#isOutsideTransaction) this.#run('ROLLBACK');
    this.#inTransaction = false;
  }

  /** Also rolls back an open transaction. */
  close(): void {
    for (const statement of this.#statements.values()) statement.finalize();
    this.#statements.clear();
    this.#database.close();
  }

  get #isOutsideTransaction(): boolean {
    return this.#functions.sqlite3_get_autocommit(this.#pointer) !== 0;
  }

  #affirmOpen(): void {
    if (!this.#database.isOpen()) throw new DatabaseError('closed', 'The database is closed');
  }

  #run(sql: string): void {
    this.#prepare(sql).run([]);
  }

  /** Passes the key through memory, so that no statement, and thus no error message, contains it. */
  #setKey(key: string): void {
    const { wasm } = this.sqlite;
    const bytes = new TextEncoder().encode(key);
    const memory = wasm.alloc(bytes.length);
    try {
      wasm.heap8u().set(bytes, memory);
      const code = this.#functions.sqlite3_key(this.#pointer, memory, bytes.length);
      if (code) throw statementError(this.sqlite, this.#pointer, code);
    } finally {
      wasm.heap8u().fill(0, memory, memory + bytes.length);
      wasm.dealloc(memory);
    }
  }

  #prepare(sql: string): Statement {
    const cached = this.#statements.get(sql);
    if (cached) this.#statements.delete(sql);
    const statement = cached ?? prepareStatement(this.sqlite, this.#pointer, sql);
    this.#statements.set(sql, statement);
    if (this.#statements.size > maxCachedStatements) {
      const [oldest] = this.#statements;
      if (oldest) {
        oldest[1].finalize();
        this.#statements.delete(oldest[0]);
      }
    }
    return statement;
  }
}
