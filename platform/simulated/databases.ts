import { type ConnectionOptions, SqliteConnection } from '../databases/connection.ts';
import { DatabaseFiles } from '../databases/files.ts';
import type { Databases, SqlValue } from '../databases/index.ts';
import type { Connection } from '../databases/queue.ts';
import { loadSqlite, removeFile, type Sqlite } from '../databases/sqlite.ts';
import type { StatementResult } from '../databases/statement.ts';
import type { Statements } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** The database files of a simulated phone. They lie in the memory of its own SQLite, encrypted like on a real one. */
export class DatabasesStorage {
  #sqlite: Promise<Sqlite> | undefined;

  get sqlite(): Promise<Sqlite> {
    this.#sqlite ??= loadSqlite();
    return this.#sqlite;
  }
}

/**
 * Each statement can be the run's last, and so can each commit, twice: killed before it took effect, the next run finds
 * nothing of the transaction; killed after, it finds all, though this one never heard of it. A statement without a
 * transaction has its own commit.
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

  /** No other tab holds them. */
  async takeOver(): Promise<void> {}

  onTakenOver(): () => void {
    return () => {};
  }
}

/** Recognised by its text, since a statement without a transaction can't be taken back once it is executed. */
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
      if (this.#hasWritten) this.statements.takeRoom();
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
      if (!inTransaction && isWrite(sql)) this.statements.takeRoom();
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
