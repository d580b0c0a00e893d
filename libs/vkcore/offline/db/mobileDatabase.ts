import { type Database, DatabaseError, type SqlResult, type SqlTransaction, type SqlValue } from 'platform';
import { isIOS } from '../../device/device.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { type DatabaseLoss, reportDatabaseLoss } from '../hooks.ts';
import { getDatabaseKey } from './databaseKey.ts';
import { findLostWrites, forgetWaitingWrites } from './lastWaitingWrite.ts';
import { readWhatIsLeft, restoreRows, type Salvage } from './salvage.ts';
import { prepareTables } from './schema.ts';
import { textOf } from './values.ts';

const isBroken = (error: unknown) => error instanceof DatabaseError && error.code === 'broken';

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
  #replacing: Promise<void> | undefined;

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

  /** `isReplaced`: a damaged file made room for a new one just now. If that is damaged too, the device is. */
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
      if (loss) this.#tellLoss(loss);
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

  /** Resolves once no new file is taking the place of the old one. Never fails. */
  async settled(): Promise<void> {
    await this.#replacing?.catch(() => {});
  }

  /** Begins with an empty file, for data that has to go and could not be deleted. Waiting writes go with it. */
  recreate(): Promise<void> {
    return this.#whileWaiting(async () => {
      await this.close();
      const { databases } = this.#platform;
      forgetWaitingWrites();
      await Promise.all([databases.remove(this.#place), databases.remove(this.#rescuePlace)]);
      await this.open();
    });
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
    if (this.#replacing) await this.#replacing;
    try {
      if (!this.#database) throw new DatabaseError('closed', 'The local database is not open');
      return await work(this.#database);
    } catch (error) {
      const text = operation.includes(' ') ? operation : `${operation} Transaction ERROR: `;
      VKCoreLogger.getLogger().error(text + toError(error).message);
      const database = this.#database;
      if (isBroken(error) && database) {
        this.#database = undefined;
        await this.#whileWaiting(() => this.#replace(database));
      }
      throw error;
    }
  }

  /** Everybody who needs the database waits until the file is replaced. */
  async #whileWaiting(replace: () => Promise<void>): Promise<void> {
    this.#replacing = replace().finally(() => {
      this.#replacing = undefined;
    });
    await this.#replacing;
  }

  /**
   * Begins with a new file. What can still be read of the waiting writes lies in a database of its own meanwhile, so that it
   * outlasts the end of the app at any moment.
   */
  async #replace(damaged: Database): Promise<void> {
    const { databases } = this.#platform;
    VKCoreLogger.getLogger().error('The database is damaged, and a new one takes its place');
    const salvage = await readWhatIsLeft(damaged);
    await damaged.close();
    await databases.remove(this.#rescuePlace);
    const rescue = await databases.open({ ...this.#rescuePlace, key: (await getDatabaseKey()).key });
    await rescue.execute('CREATE TABLE salvage AS SELECT ? AS data', [JSON.stringify(salvage)]);
    await rescue.close();
    await databases.remove(this.#place);
    await this.open(true);
  }

  /** What a damaged database has left for the new one that takes its place. */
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
    this.#tellLoss({ keptWrites: rows.pending_transaction_q.length, mayLackWrites: isPartial });
    await this.#platform.databases.remove(this.#rescuePlace);
  }

  #tellLoss(loss: DatabaseLoss): void {
    forgetWaitingWrites();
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
      // Its key was lost, as on a phone that was set up from another one's backup, or its beginning is damaged. Nobody can
      // ever read that file.
      await Promise.all([databases.remove(this.#place), databases.remove(this.#rescuePlace)]);
      const database = await databases.open(options);
      if (!isNew) this.#tellLoss({ keptWrites: 0, mayLackWrites: true });
      return database;
    }
  }
}
