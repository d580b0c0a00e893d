import { DatabaseError, type SqlResult, type SqlRow, type SqlTransaction, type SqlValue } from './index.ts';
import type { StatementResult } from './statement.ts';

/** One open database file, wherever SQLite runs. Calls take effect in order, whether awaited or not. */
export interface Connection {
  begin(): Promise<void>;
  commit(): Promise<void>;
  rollback(): Promise<void>;
  execute(sql: string, params: readonly SqlValue[]): Promise<StatementResult>;
  close(): Promise<void>;
}

function toSqlResult([insertId, rowsAffected, columns = [], values = []]: StatementResult): SqlResult {
  const rows: SqlRow[] = [];
  for (let index = 0; index < values.length; ) {
    const row: Record<string, SqlValue> = {};
    for (const column of columns) row[column] = values[index++] ?? null;
    rows.push(row);
  }
  return { rows, insertId, rowsAffected };
}

/** Runs the transactions of one connection one after another. */
export class TransactionQueue {
  /** Resolves when the last transaction is over. Calls await it in the order in which they were made. */
  #lastTransaction: Promise<unknown> = Promise.resolve();

  constructor(private readonly connection: Connection) {}

  transaction<T>(work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    const result = this.#lastTransaction.then(() => this.#run(work));
    this.#lastTransaction = result.catch(() => {});
    return result;
  }

  /**
   * Waits only for transactions. Single statements don't wait for each other, so that those called at the same time are
   * sent in one message.
   */
  async execute(sql: string, params: readonly SqlValue[] = []): Promise<SqlResult> {
    await this.#lastTransaction;
    return toSqlResult(await this.connection.execute(sql, params));
  }

  /** Resolves when all transactions called so far are over. */
  async idle(): Promise<void> {
    await this.#lastTransaction;
  }

  async #run<T>(work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    const { connection } = this;
    let isOver = false;
    const tx: SqlTransaction = {
      async execute(sql, params = []) {
        if (isOver) throw new DatabaseError('closed', 'The transaction is over');
        return toSqlResult(await connection.execute(sql, params));
      },
    };
    try {
      // Not awaited before `work`, so that its first statements are sent in the same message. If `begin` fails, they
      // fail too.
      const [, result] = await Promise.all([connection.begin(), work(tx)]);
      isOver = true;
      await connection.commit();
      return result;
    } catch (error) {
      isOver = true;
      // The first error says more than that of the rollback, which also fails when the connection is gone.
      await connection.rollback().catch(() => {});
      throw error;
    }
  }
}
