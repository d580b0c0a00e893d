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

const day = 24 * 60 * 60 * 1000;

/** What stays when a user's data goes. */
const lasting: readonly TableName[] = ['parked_rows', 'preferences'];

const ofCleared = `EXISTS (SELECT 1 FROM json_each(?) cleared
  WHERE obj_type = cleared.value OR substr(obj_type, 1, length(cleared.value) + 1) = cleared.value || '.')`;

/** How records and answers of the server go: with their type, with time, or with the user. */
export class Clearing {
  constructor(
    private readonly database: MobileDatabase,
    private readonly parked: ParkedWrites,
  ) {}

  /** Removes what is kept of these resources and their child collections, but no record that has waiting writes. */
  async clearTypes(resources: readonly string[]): Promise<boolean> {
    const names = [JSON.stringify(resources)];
    const clearing = this.database.transaction('clearTypes', (tx) =>
      Promise.all([
        tx.execute(
          `DELETE FROM object WHERE ${ofCleared}
            AND NOT EXISTS (SELECT 1 FROM pending_transaction_q q WHERE q.obj_id = object.obj_id)`,
          names,
        ),
        tx.execute('DELETE FROM object_access WHERE obj_id NOT IN (SELECT obj_id FROM object)'),
        ...['locations', 'record', 'url'].map((table) => tx.execute(`DELETE FROM ${table} WHERE ${ofCleared}`, names)),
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
  }

  /** Removes answers that were last stored long ago, with their downloaded files. The records stay. */
  async clearOldUrls(): Promise<boolean> {
    const oldest = [Date.now() - Constants.URL_RETENTION_DAYS * day];
    // Answers that are just being stored have no time yet.
    const isOld = 'url_id IN (SELECT url_id FROM url WHERE timestamp BETWEEN 1 AND ?)';
    const [files] = await this.database.transaction('clearOldUrls', (tx) =>
      Promise.all([
        tx.execute(`DELETE FROM attachment WHERE ${isOld} RETURNING document_id`, oldest),
        ...['record', 'list_of_values', 'url_nesting', 'url'].map((table) =>
          tx.execute(`DELETE FROM ${table} WHERE ${isOld}`, oldest),
        ),
      ]),
    );
    if (files.rows.length > 0) void removeFiles(files.rows.map(({ document_id }) => textOf(document_id) ?? ''));
    return true;
  }

  /** Removes all lists of values. */
  async flushLOVData(): Promise<void> {
    await this.database.transaction('flushLOVData', (tx) =>
      Promise.all([
        tx.execute('DELETE FROM url WHERE url_id IN (SELECT url_id FROM list_of_values)'),
        tx.execute('DELETE FROM list_of_values'),
      ]),
    );
  }

  /** Removes what local queries go by. The next ones make it again. */
  async clearIndices(): Promise<void> {
    await this.database.transaction('clearIndices', async (tx) => {
      const resources = await IndexTable.readResources(tx);
      await Promise.all(resources.map((resource) => new IndexTable(resource).drop(tx)));
    });
  }

  /** Leaves nothing at all, not even waiting writes. There are no tables until the database is opened again. */
  async dropAllTables(): Promise<void> {
    await this.database.transaction('dropAllTables', async (tx) => {
      const tables = await readTables(tx);
      await Promise.all(tables.map((table) => tx.execute(`DROP TABLE ${quoteName(table)}`)));
    });
  }

  /**
   * Removes a user's data. Waiting writes are put aside for the owner; without one they go as well. It fails when the data
   * is still there, or when writes were lost.
   */
  async clearAllTables(owner: string): Promise<void> {
    if (!(await this.claim())) return;
    try {
      await this.parked.park(owner, async (tx) => {
        const tables = (await readTables(tx)).filter((table) => !lasting.some((name) => name === table));
        await Promise.all(tables.map((table) => tx.execute(`DELETE FROM ${quoteName(table)}`)));
      });
    } catch (error) {
      // Nothing is wrong with the database when the keychain or a file fails: all stays as it is, and its owner's.
      if (!isRefusal(error)) throw error;
      // A database that cannot be emptied, as on a full device, must not be there for the next user.
      await this.parked.rescue(owner).catch(async (reason: unknown) => {
        if (isRefusal(reason)) await this.database.recreate();
        throw reason;
      });
    }
  }

  /** Removes the writes that were put aside, no matter whose they are, with their files and keys. */
  async discardParkedWrites(): Promise<void> {
    await this.claim();
    await this.parked.discard();
  }

  /** Whether there is a database with anything in it. It may not have opened when the app started. */
  async claim(): Promise<boolean> {
    if (this.database.isOpen) return true;
    try {
      await this.database.open();
      return true;
    } catch (error) {
      const code = error instanceof DatabaseError ? error.code : undefined;
      if (code !== 'unsupported' && code !== 'wrong-key') throw error;
      // Nobody can read that file any more.
      if (code === 'wrong-key') await this.database.recreate();
      return false;
    }
  }
}

const isRefusal = (error: unknown) => error instanceof DatabaseError && ['statement', 'no-room'].includes(error.code);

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
    logger.error('Old attachments could not be removed: ', error);
  }
}
