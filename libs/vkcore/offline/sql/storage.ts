import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';

const key = Constants.OFFLINE_STORAGE_USER_PREFERENCE_KEY;

/** The size of the database, and the limit that the user set for it. */
export class StorageUse {
  constructor(private readonly database: MobileDatabase) {}

  /** Returns the bytes in use. The file itself never shrinks, but its free space is reused. */
  getCurrentDatabaseSize = async (): Promise<number> => {
    const sql = `SELECT (page_count - freelist_count) * page_size AS size
      FROM pragma_page_count, pragma_freelist_count, pragma_page_size`;
    const { rows } = await this.database.execute('getCurrentDatabaseSize', sql);
    return Number(rows[0]?.size);
  };

  setMaximumStorageLimit = async (bytes: number): Promise<void> => {
    const [sql, params] = replace('preferences', { key, value: String(bytes) });
    await this.database.execute('setMaximumStorageLimit', sql, params);
  };

  /** Returns the limit in bytes. Infinity if the user hasn't set one. */
  getMaximumStorageLimit = async (): Promise<number> => {
    const sql = 'SELECT value FROM preferences WHERE key = ?';
    const { rows } = await this.database.execute('getMaximumStorageLimit', sql, [key]);
    return rows[0] ? Number(rows[0].value) : Number.POSITIVE_INFINITY;
  };
}
