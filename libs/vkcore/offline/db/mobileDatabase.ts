import { type Database, DatabaseError, type SqlResult, type SqlTransaction, type SqlValue } from 'platform';
import { isIOS } from '../../device/device.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { getDatabaseKey } from './databaseKey.ts';
import { createStatements } from './schema.ts';

/**
 * "Mobile.db", once it is open. All that one operation writes belongs in one transaction. They wait for each other, so an
 * operation that is called inside one gets its `tx`: asking for another would wait for ever.
 *
 * Statements are fastest when all are called before the first is awaited.
 */
export class MobileDatabase {
  readonly #platform;
  readonly #ended;
  #database: Database | undefined;

  constructor({ platform, ended }: Runtime) {
    this.#platform = platform;
    this.#ended = ended;
    const stopListening = platform.databases.onTakenOver(() => {
      this.#database = undefined;
    });
    ended.addEventListener('abort', () => {
      stopListening();
      void this.close();
    });
  }

  /** Whether it is there with all its tables. */
  get isOpen(): boolean {
    return this.#database !== undefined;
  }

  async open(): Promise<void> {
    const database = await this.#openFile();
    try {
      await database.transaction((tx) => Promise.all(createStatements().map((sql) => tx.execute(sql))));
      this.#ended.throwIfAborted();
    } catch (error) {
      await database.close();
      throw error;
    }
    this.#database = database;
  }

  async close(): Promise<void> {
    const database = this.#database;
    this.#database = undefined;
    await database?.close();
  }

  /** Begins with an empty file, for data that has to go and could not be deleted. Waiting writes go with it. */
  async recreate(): Promise<void> {
    await this.close();
    await this.#platform.databases.remove(this.#place);
    await this.open();
  }

  /**
   * Stores all of `work`, or nothing when it fails. A failure is logged under the operation's name, or after the text that
   * stands in its place.
   */
  transaction<T>(operation: string, work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    return this.#attempt(operation, (database) => database.transaction(work));
  }

  /** An operation that is a single statement. */
  execute(operation: string, sql: string, params?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#attempt(operation, (database) => database.execute(sql, params));
  }

  async #attempt<T>(operation: string, work: (database: Database) => Promise<T>): Promise<T> {
    try {
      if (!this.#database) throw new DatabaseError('closed', 'The local database is not open');
      return await work(this.#database);
    } catch (error) {
      const text = operation.includes(' ') ? operation : `${operation} Transaction ERROR: `;
      VKCoreLogger.getLogger().error(text + toError(error).message);
      throw error;
    }
  }

  get #place() {
    return { name: 'Mobile.db', ...(isIOS() && { location: 'Documents' }) };
  }

  async #openFile(): Promise<Database> {
    const { databases } = this.#platform;
    const { key, isNew } = await getDatabaseKey();
    const options = { ...this.#place, key };
    try {
      return await databases.open(options);
    } catch (error) {
      if (!(isNew && error instanceof DatabaseError && error.code === 'wrong-key')) throw error;
      // Its key was lost, as on a phone that was set up from another one's backup. Nobody can ever read that file.
      await databases.remove(this.#place);
      return databases.open(options);
    }
  }
}
