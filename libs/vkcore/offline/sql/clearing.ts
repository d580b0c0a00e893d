import { DatabaseError, type SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { quoteName } from '../db/names.ts';
import type { TableName } from '../db/schema.ts';
import { textOf } from '../db/values.ts';
import type { ParkedWrites } from '../parking/parkedWrites.ts';
import { IndexTable } from './indexTable.ts';

/** Tables that keep their content when a user's data is removed. */
const permanentTables: readonly TableName[] = ['parked_rows', 'preferences'];

/** Condition that a row belongs to one of the cleared resources, or to one of their child collections. */
const hasClearedType = `EXISTS (SELECT 1 FROM json_each(?) cleared
  WHERE obj_type = cleared.value OR substr(obj_type, 1, length(cleared.value) + 1) = cleared.value || '.')`;

/** Removes cached records and answers: by type, by age, or all data of a user. */
export class Clearing {
  constructor(
    private readonly database: MobileDatabase,
    private readonly parked: ParkedWrites,
  ) {}

  /**
   * Removes the cached data of these resources and their child collections, except records with pending writes. Returns
   * whether it succeeded.
   */
  clearTypes = async (resources: readonly string[]): Promise<boolean> => {
    const params = [JSON.stringify(resources)];
    const clearing = this.database.transaction('clearTypes', (tx) =>
      Promise.all([
        tx.execute(
          `DELETE FROM object WHERE ${hasClearedType}
            AND NOT EXISTS (SELECT 1 FROM pending_transaction_q q WHERE q.obj_id = object.obj_id)`,
          params,
        ),
        tx.execute('DELETE FROM object_access WHERE obj_id NOT IN (SELECT obj_id FROM object)'),
        ...['locations', 'record', 'url'].map((table) =>
          tx.execute(`DELETE FROM ${table} WHERE ${hasClearedType}`, params),
        ),
        tx.execute('DELETE FROM url_nesting WHERE url_id NOT IN (SELECT url_id FROM url)'),
        ...resources.map((resource) => new IndexTable(resource).drop(tx)),
      ]),
    );
    const isCleared = await clearing.then(
      () => true,
      () => false,
    );
    if (isCleared) VKCoreLogger.getLogger().info('clearTypes is success!');
    return isCleared;
  };

  /**
   * Removes answers that were stored more than `URL_RETENTION_DAYS` ago, with their downloaded files. Their records
   * stay.
   */
  clearOldUrls = async (): Promise<boolean> => {
    const maximumTime = [Date.now() - Constants.URL_RETENTION_DAYS * Constants.MS_IN_A_DAY];
    // Answers that are still being stored have the timestamp 0.
    const hasOldUrl = 'url_id IN (SELECT url_id FROM url WHERE timestamp BETWEEN 1 AND ?)';
    const [files] = await this.database.transaction('clearOldUrls', (tx) =>
      Promise.all([
        tx.execute(`DELETE FROM attachment WHERE ${hasOldUrl} RETURNING document_id`, maximumTime),
        ...['record', 'list_of_values', 'url_nesting', 'url'].map((table) =>
          tx.execute(`DELETE FROM ${table} WHERE ${hasOldUrl}`, maximumTime),
        ),
      ]),
    );
    if (files.rows.length > 0) void removeFiles(files.rows.map(({ document_id }) => textOf(document_id) ?? ''));
    return true;
  };

  /** Removes all lists of values. */
  flushLOVData = (): Promise<unknown> =>
    this.database.transaction('flushLOVData', (tx) =>
      Promise.all([
        tx.execute('DELETE FROM url WHERE url_id IN (SELECT url_id FROM list_of_values)'),
        tx.execute('DELETE FROM list_of_values'),
      ]),
    );

  /** Makes screens fetch all lists of values again. Until that works, users continue with the stored ones. */
  expireLists = (): Promise<unknown> => this.database.execute('expireLists', 'UPDATE list_of_values SET timestamp = 0');

  /** Removes the index tables, which local queries use. The next query creates them again. */
  clearIndices = async (): Promise<void> => {
    await this.database.transaction('clearIndices', async (tx) => {
      const resources = await IndexTable.readResources(tx);
      await Promise.all(resources.map((resource) => new IndexTable(resource).drop(tx)));
    });
  };

  /** Removes all tables, including the one with pending writes. Opening the database again creates empty ones. */
  dropAllTables = async (): Promise<void> => {
    await this.database.transaction('dropAllTables', async (tx) => {
      const tables = await readTables(tx);
      await Promise.all(tables.map((table) => tx.execute(`DROP TABLE ${quoteName(table)}`)));
    });
  };

  /**
   * Removes a user's data, and parks the pending writes for `owner`. If `owner` is empty, the writes are discarded.
   * Rejects if the data couldn't be removed, or if writes that should be parked were lost.
   */
  clearAllTables = async (owner: string): Promise<void> => {
    if (!(await this.claim())) return;
    try {
      await this.parked.park(owner, async (tx) => {
        const tables = (await readTables(tx)).filter((table) => !permanentTables.some((name) => name === table));
        await Promise.all(tables.map((table) => tx.execute(`DELETE FROM ${quoteName(table)}`)));
      });
    } catch (error) {
      // The keychain or a file has failed, not the database. The data stays unchanged, and still belongs to its owner.
      if (!isStatementFailure(error)) throw error;
      // A database that can't be emptied, for example on a full device, must not remain for the next user.
      await this.parked.rescue(owner).catch(async (reason: unknown) => {
        if (isStatementFailure(reason)) await this.database.recreate();
        throw reason;
      });
    }
  };

  /** Removes the parked writes of all users, with their files and keys. */
  discardParkedWrites = async (): Promise<void> => {
    await this.claim();
    await this.parked.discard();
  };

  /**
   * Opens the database if that failed when the app started. Returns false if there is no database, or if it had to be
   * replaced with an empty one.
   */
  claim = async (): Promise<boolean> => {
    if (this.database.isOpen) return true;
    try {
      await this.database.open();
      return true;
    } catch (error) {
      const code = error instanceof DatabaseError ? error.code : undefined;
      if (code !== 'unsupported' && code !== 'wrong-key') throw error;
      // Without its key, nobody can read the old file.
      if (code === 'wrong-key') await this.database.recreate();
      return false;
    }
  };
}

const isStatementFailure = (error: unknown) =>
  error instanceof DatabaseError && ['statement', 'no-room'].includes(error.code);

async function readTables(tx: SqlTransaction): Promise<readonly string[]> {
  const { rows } = await tx.execute(
    "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT GLOB 'sqlite_*' AND name NOT GLOB '__*'",
  );
  return rows.map(({ name }) => textOf(name) ?? '');
}

async function removeFiles(documentIds: readonly string[]): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  try {
    const store = await DocumentStoreRegistry.getAttachmentStore();
    await Promise.all(documentIds.map((id) => store?.delete(id)));
  } catch (error) {
    logger.error('Failed to remove old attachments: ', error);
  }
}
