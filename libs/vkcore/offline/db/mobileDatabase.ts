import { type Database, DatabaseError, type SqlResult, type SqlTransaction, type SqlValue } from 'platform';
import { isIOS } from '../../device/device.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { type DatabaseLoss, reportDatabaseLoss } from '../hooks.ts';
import { getDatabaseKey } from './databaseKey.ts';
import { findLostWrites, forgetLastPendingWrite } from './lastWaitingWrite.ts';
import { readSalvage, restoreRows, type Salvage } from './salvage.ts';
import { prepareTables } from './schema.ts';
import { textOf } from './values.ts';

const isBroken = (error: unknown) => error instanceof DatabaseError && error.code === 'broken';

/**
 * The database "Mobile.db". Everything that one operation writes belongs in one transaction. Transactions wait for each
 * other, so an operation that is called inside one must use its `tx`: starting another would wait forever.
 *
 * Statements run fastest when all are called before the first is awaited.
 */
export class MobileDatabase {
  readonly #platform;
  readonly #ended;
  #database: Database | undefined;
  #replacement: Promise<void> | undefined;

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

  /** True when the database is open and has all its tables. */
  get isOpen(): boolean {
    return this.#database !== undefined;
  }

  /**
   * `isReplaced` is true when this file has just replaced a damaged one. If it's damaged too, replacing it again won't
   * help.
   */
  async open(isReplaced = false): Promise<void> {
    const database = await this.#openFile();
    try {
      const { salvage, loss } = await database.transaction(async (tx) => {
        const isNew = await prepareTables(tx);
        const rescued = isNew ? await this.#readRescue() : undefined;
        if (!rescued) return { loss: await findLostWrites(tx) };
        await restoreRows(tx, rescued);
        return { salvage: rescued };
      });
      this.#ended.throwIfAborted();
      if (salvage) await this.#endRescue(salvage);
      if (loss) this.#reportLoss(loss);
    } catch (error) {
      if (isBroken(error) && !isReplaced) return this.#replace(database);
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

  /** Resolves when no file is being replaced. Never rejects. */
  async settled(): Promise<void> {
    await this.#replacement?.catch(() => {});
  }

  /**
   * Starts a new file with only these rows, for data that must be removed but couldn't be deleted. Pending writes are
   * removed, too.
   */
  recreate(salvage?: Salvage): Promise<void> {
    forgetLastPendingWrite();
    return this.#blockOthersDuring(() => this.#replaceFile(salvage));
  }

  /**
   * Stores everything that `work` writes, or nothing if it fails. Failures are logged under the operation's name. If
   * `operation` contains a space, it's the text to log instead.
   */
  transaction<T>(operation: string, work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    return this.#attempt(operation, (database) => database.transaction(work));
  }

  /** Runs an operation that is a single statement. */
  execute(operation: string, sql: string, params?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#attempt(operation, (database) => database.execute(sql, params));
  }

  async #attempt<T>(operation: string, work: (database: Database) => Promise<T>): Promise<T> {
    if (this.#replacement) await this.#replacement;
    try {
      if (!this.#database) throw new DatabaseError('closed', 'The local database is not open');
      return await work(this.#database);
    } catch (error) {
      const text = operation.includes(' ') ? operation : `${operation} Transaction ERROR: `;
      VKCoreLogger.getLogger().error(text + toError(error).message);
      const database = this.#database;
      if (isBroken(error) && database) {
        this.#database = undefined;
        await this.#blockOthersDuring(() => this.#replace(database));
      }
      throw error;
    }
  }

  /** Makes all other operations wait until the file is replaced. */
  async #blockOthersDuring(replace: () => Promise<void>): Promise<void> {
    this.#replacement = replace().finally(() => {
      this.#replacement = undefined;
    });
    await this.#replacement;
  }

  /** Starts a new file with the pending writes that can still be read. */
  async #replace(damaged: Database): Promise<void> {
    VKCoreLogger.getLogger().error('The database is damaged and will be replaced');
    const salvage = await readSalvage(damaged);
    await damaged.close();
    await this.#replaceFile(salvage);
  }

  /**
   * Starts a new file. The rows to keep are first copied to a separate database, so that they survive if the app is
   * killed at any moment.
   */
  async #replaceFile(salvage: Salvage | undefined): Promise<void> {
    const { databases } = this.#platform;
    await databases.remove(this.#rescuePlace);
    if (salvage) await this.#writeRescue(salvage);
    await this.close();
    await databases.remove(this.#place);
    await this.open(true);
  }

  async #writeRescue(salvage: Salvage): Promise<void> {
    try {
      const rescue = await this.#platform.databases.open({ ...this.#rescuePlace, key: (await getDatabaseKey()).key });
      await rescue.execute('CREATE TABLE salvage AS SELECT ? AS data', [JSON.stringify(salvage)]);
      await rescue.close();
    } catch (cause) {
      // Not a `DatabaseError`, after which the caller would give up the rows.
      throw new Error('The pending writes could not be copied', { cause });
    }
  }

  /** Reads the rows that were saved from the previous database. */
  async #readRescue(): Promise<Salvage | undefined> {
    const rescue = await this.#platform.databases.open({ ...this.#rescuePlace, key: (await getDatabaseKey()).key });
    const found = await rescue.execute('SELECT data FROM salvage').catch(() => undefined);
    await rescue.close();
    const text = textOf(found?.rows[0]?.data);
    if (text) return JSON.parse(text);
    await this.#platform.databases.remove(this.#rescuePlace);
    return undefined;
  }

  async #endRescue({ rows, isPartial }: Salvage): Promise<void> {
    this.#reportLoss({ keptWrites: rows.pending_transaction_q.length, mayHaveLostWrites: isPartial });
    await this.#platform.databases.remove(this.#rescuePlace);
  }

  #reportLoss(loss: DatabaseLoss): void {
    forgetLastPendingWrite();
    reportDatabaseLoss.current(loss);
  }

  get #place() {
    return { name: 'Mobile.db', ...(isIOS() && { location: 'Documents' }) };
  }

  get #rescuePlace() {
    return { ...this.#place, name: 'Rescue.db' };
  }

  async #openFile(): Promise<Database> {
    const { databases } = this.#platform;
    const { key, isNew } = await getDatabaseKey();
    const options = { ...this.#place, key };
    try {
      return await databases.open(options);
    } catch (error) {
      const isUnreadable = error instanceof DatabaseError && ['wrong-key', 'broken'].includes(error.code);
      if (!isUnreadable) throw error;
      // The key was lost, for example on a phone that was restored from another phone's backup, or the start of the
      // file is damaged. Nobody can ever read that file.
      await Promise.all([databases.remove(this.#place), databases.remove(this.#rescuePlace)]);
      const database = await databases.open(options);
      if (!isNew) this.#reportLoss({ keptWrites: 0, mayHaveLostWrites: true });
      return database;
    }
  }
}
