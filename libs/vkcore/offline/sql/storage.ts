import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';

const key = Constants.OFFLINE_STORAGE_USER_PREFERENCE_KEY;

/** How much the database takes, and how much the user lets it take. */
export class StorageUse {
  constructor(private readonly database: MobileDatabase) {}

  /** Bytes in use. The file never shrinks: room that was emptied is filled first. */
  async getCurrentDatabaseSize(): Promise<number> {
    const sql = `SELECT (page_count - freelist_count) * page_size AS size
      FROM pragma_page_count, pragma_freelist_count, pragma_page_size`;
    const { rows } = await this.database.execute('getCurrentDatabaseSize', sql);
    return Number(rows[0]?.size);
  }

  async setMaximumStorageLimit(bytes: number): Promise<void> {
    const [sql, params] = replace('preferences', { key, value: String(bytes) });
    await this.database.execute('setMaximumStorageLimit', sql, params);
  }

  /** Bytes; infinite as long as the user set no limit. */
  async getMaximumStorageLimit(): Promise<number> {
    const sql = 'SELECT value FROM preferences WHERE key = ?';
    const { rows } = await this.database.execute('getMaximumStorageLimit', sql, [key]);
    return rows[0] ? Number(rows[0].value) : Number.POSITIVE_INFINITY;
  }
}
