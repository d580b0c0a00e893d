/*
 * Keeps texts in the `preferences` table; reading a single key goes through the same query as
 * reading several.
 */
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';
import { textOf } from '../db/values.ts';

/** Stores texts by key. */
export class Preferences {
  constructor(private readonly database: MobileDatabase) {}

  addPreference = async (key: string, value: string): Promise<void> => {
    await this.database.execute('addPreference', ...replace('preferences', { key, value }));
  };

  /**
   * Null means that no row has this key. A stored empty text comes back as an empty text.
   */
  getPreference = async (key: string): Promise<string | null> => (await this.getPreferences([key])).get(key) ?? null;

  /** Returns the preferences that exist, by key. */
  getPreferences = async (keys: readonly string[]): Promise<ReadonlyMap<string, string>> => {
    // The keys are bound as one JSON array, so the statement stays the same for 1 or 1,000 keys.
    const sql = 'SELECT key, value FROM preferences WHERE key IN (SELECT value FROM json_each(?))';
    const { rows } = await this.database.execute('getPreferences', sql, [JSON.stringify(keys)]);
    return new Map(rows.map(({ key, value }) => [textOf(key) ?? '', textOf(value) ?? '']));
  };

  clearAllPreferences = async (): Promise<void> => {
    await this.database.execute('clearAllPreferences', 'DELETE FROM preferences');
  };
}
