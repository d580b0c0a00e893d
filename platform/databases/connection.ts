import { foldText } from './foldText.ts';
import { DatabaseError, type SqlValue } from './index.ts';
import { functionsOf, type Sqlite, type SqliteFunctions } from './sqlite.ts';
import { prepareStatement, type Statement, type StatementResult, statementError } from './statement.ts';

export interface ConnectionOptions {
  readonly path: string;
  readonly key?: string | undefined;
  /** SQLite's name of the file system, its memory when left out. */
  readonly vfs?: string;
}

const keptStatements = 100;

/** 32 random bytes. They need no derivation, which would take most of the time of an opening. */
const isRawKey = (key: string) => /^[\da-f]{64}$/i.test(key);

/** One open database file, in the thread that SQLite runs in. */
export class SqliteConnection {
  readonly #database: InstanceType<Sqlite['oo1']['DB']>;
  readonly #functions: SqliteFunctions;
  readonly #pointer: number;
  /** By their text, the one used last at the end. */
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
      // A commit then takes one flush of the device instead of four. It needs the file for itself.
      this.execute('PRAGMA locking_mode = EXCLUSIVE');
      // In private windows each access to a file is a message to another process; larger pages take fewer.
      this.execute('PRAGMA page_size = 16384');
      // Only this first read shows whether the key fits.
      this.execute('PRAGMA journal_mode = WAL');
      // After 4 MB the journal is written back. The next start has to read what is left of it.
      this.execute('PRAGMA wal_autocheckpoint = 250');
      // With a key, SQLite would write every page that a delete leaves empty. What lies there is encrypted anyway.
      this.execute('PRAGMA secure_delete = FAST');
      this.#database.createFunction('fold', (_context, text) => (text === null ? null : foldText(String(text))), {
        arity: 1,
        deterministic: true,
      });
    } catch (error) {
      this.close();
      throw error;
    }
  }

  static open(sqlite: Sqlite, options: ConnectionOptions): SqliteConnection {
    const { key } = options;
    // SQLite would leave the file plain.
    if (key === '') throw new DatabaseError('wrong-key', 'The key is empty');
    if (key === undefined || !isRawKey(key)) return new SqliteConnection(sqlite, options);
    try {
      return new SqliteConnection(sqlite, { ...options, key: `raw:${key}` });
    } catch (error) {
      if (!(error instanceof DatabaseError && error.code === 'wrong-key')) throw error;
      // Files of earlier releases were encrypted by what SQLite derived from the key's text.
      return new SqliteConnection(sqlite, options);
    }
  }

  get inTransaction(): boolean {
    return this.#inTransaction;
  }

  /** One statement, in the open transaction or in one of its own. */
  execute(sql: string, params: readonly SqlValue[] = []): StatementResult {
    this.#affirmOpen();
    // SQLite itself rolls back after some failures. What follows would be stored bit by bit.
    if (this.#inTransaction && this.#isOutside) {
      throw new DatabaseError('statement', 'The transaction is over already');
    }
    const result = this.#prepare(sql).run(params);
    if (!this.#inTransaction && !this.#isOutside) {
      this.#run('ROLLBACK');
      throw new DatabaseError('statement', 'A statement of its own cannot begin a transaction');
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
    if (!this.#isOutside) this.#run('ROLLBACK');
    this.#inTransaction = false;
  }

  /** Rolls back what is open. */
  close(): void {
    for (const statement of this.#statements.values()) statement.finalize();
    this.#statements.clear();
    this.#database.close();
  }

  get #isOutside(): boolean {
    return this.#functions.sqlite3_get_autocommit(this.#pointer) !== 0;
  }

  #affirmOpen(): void {
    if (!this.#database.isOpen()) throw new DatabaseError('closed', 'The database is closed');
  }

  #run(sql: string): void {
    this.#prepare(sql).run([]);
  }

  /** Through memory, so that no statement, and thus no message, ever holds the key. */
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
    const known = this.#statements.get(sql);
    if (known) this.#statements.delete(sql);
    const statement = known ?? prepareStatement(this.sqlite, this.#pointer, sql);
    this.#statements.set(sql, statement);
    if (this.#statements.size > keptStatements) {
      const [oldest] = this.#statements;
      if (oldest) {
        oldest[1].finalize();
        this.#statements.delete(oldest[0]);
      }
    }
    return statement;
  }
}
