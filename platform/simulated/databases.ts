import { type ConnectionOptions, SqliteConnection } from '../databases/connection.ts';
import { DatabaseFiles } from '../databases/files.ts';
import type { Databases, SqlValue } from '../databases/index.ts';
import type { Connection } from '../databases/queue.ts';
import { loadSqlite, removeFile, type Sqlite } from '../databases/sqlite.ts';
import type { StatementResult } from '../databases/statement.ts';
import type { Statements } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/**
 * The database files of a simulated phone. They are stored in the memory of its own SQLite, encrypted as on a real
 * phone.
 */
export class DatabasesStorage {
  #sqlite: Promise<Sqlite> | undefined;

  get sqlite(): Promise<Sqlite> {
    this.#sqlite ??= loadSqlite();
    return this.#sqlite;
  }
}

/**
 * A run can be killed at each statement, and at two points of each commit. If it's killed before the commit takes
 * effect, the next run finds nothing of the transaction. If it's killed after that, the next run finds everything,
 * although the killed one got no answer. A statement outside a transaction has its own commit.
 */
export class SimulatedDatabases extends DatabaseFiles implements Databases {
  constructor(storage: DatabasesStorage, run: Run, statements: Statements) {
    super({
      connect: (path, key) =>
        perform(run, async () => {
          const sqlite = await storage.sqlite;
          run.ended.throwIfAborted();
          return new SimulatedConnection(sqlite, { path, key }, run, statements);
        }),
      remove: (path) => perform(run, async () => removeFile(await storage.sqlite, path)),
    });
  }

  /** Does nothing, since there is no other tab. */
  async takeOver(): Promise<void> {}

  onTakenOver(): () => void {
    return () => {};
  }
}

/**
 * Whether a statement changes data. Must be known in advance, since a statement outside a transaction can't be undone.
 */
const isWrite = (sql: string) => /^\s*(insert|update|delete|replace)\b/i.test(sql);

class SimulatedConnection implements Connection {
  readonly #connection: SqliteConnection;
  #hasWritten = false;
  readonly #end = () => this.#connection.close();

  constructor(
    sqlite: Sqlite,
    options: ConnectionOptions,
    private readonly run: Run,
    private readonly statements: Statements,
  ) {
    this.#connection = SqliteConnection.open(sqlite, options);
    run.ended.addEventListener('abort', this.#end);
  }

  begin(): Promise<void> {
    return perform(this.run, () => {
      this.#hasWritten = false;
      this.#connection.begin();
    });
  }

  commit(): Promise<void> {
    return perform(this.run, () => {
      this.statements.beforeStatement();
      if (this.#hasWritten) this.statements.ensureSpace();
      this.#connection.commit();
      this.statements.beforeStatement();
    });
  }

  rollback(): Promise<void> {
    return perform(this.run, () => this.#connection.rollback());
  }

  execute(sql: string, params: readonly SqlValue[]): Promise<StatementResult> {
    return perform(this.run, () => {
      const { inTransaction } = this.#connection;
      this.statements.beforeStatement();
      if (!inTransaction && isWrite(sql)) this.statements.ensureSpace();
      const result = this.#connection.execute(sql, params);
      const [, rowsAffected] = result;
      this.#hasWritten ||= rowsAffected > 0;
      if (!inTransaction) this.statements.beforeStatement();
      return result;
    });
  }

  close(): Promise<void> {
    return perform(this.run, () => {
      this.run.ended.removeEventListener('abort', this.#end);
      this.#end();
    });
  }
}
