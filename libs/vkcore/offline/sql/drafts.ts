import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';
import { textOf } from '../db/values.ts';

export interface Draft {
  readonly key: string;
  readonly data: string;
}

/** Unsaved input that was stored when the app went to the background. */
export class Drafts {
  constructor(private readonly database: MobileDatabase) {}

  addDraft = async (key: string, data: string): Promise<void> => {
    await this.database.execute('addDraft', ...replace('draft', { key, data }));
  };

  /** Returns the oldest draft first. */
  getDrafts = async (): Promise<readonly Draft[]> => {
    const { rows } = await this.database.execute('getDrafts', 'SELECT key, data FROM draft ORDER BY key');
    return rows.map(({ key, data }) => ({ key: textOf(key) ?? '', data: textOf(data) ?? '' }));
  };

  deleteDraft = async (key: string): Promise<void> => {
    await this.database.execute('deleteDraft', 'DELETE FROM draft WHERE key = ?', [key]);
  };

  /**
   * Whether a record of this type, or one of its items, has this conflict id: in a pending write, or in the cached
   * data.
   */
  hasWritten = async (objectType: string, conflictId: string): Promise<boolean> => {
    const { rows } = await this.database.execute(
      'hasWritten',
      // Items may be stored as separate records, with the type "type.collection".
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM pending_transaction_q WHERE instr(modified_data, ?))
        OR EXISTS (SELECT 1 FROM object WHERE (obj_type = ? OR obj_type BETWEEN ? AND ?) AND instr(data, ?))`,
      [conflictId, objectType, `${objectType}.`, `${objectType}/`, conflictId],
    );
    return rows.length > 0;
  };
}
