import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';
import { textOf } from '../db/values.ts';

export interface Draft {
  readonly key: string;
  readonly data: string;
}

/** What the user had not saved yet when the app went to the background. */
export class Drafts {
  constructor(private readonly database: MobileDatabase) {}

  async addDraft(key: string, data: string): Promise<void> {
    await this.database.execute('addDraft', ...replace('draft', { key, data }));
  }

  /** The oldest one comes first. */
  async getDrafts(): Promise<readonly Draft[]> {
    const { rows } = await this.database.execute('getDrafts', 'SELECT key, data FROM draft ORDER BY key');
    return rows.map(({ key, data }) => ({ key: textOf(key) ?? '', data: textOf(data) ?? '' }));
  }

  async deleteDraft(key: string): Promise<void> {
    await this.database.execute('deleteDraft', 'DELETE FROM draft WHERE key = ?', [key]);
  }

  /** Whether a record of this type, or an item of one, has the id: in a write that waits, or as the server has it since. */
  async hasWritten(objectType: string, conflictId: string): Promise<boolean> {
    const { rows } = await this.database.execute(
      'hasWritten',
      // Items may be kept as records of their own, under "type.collection".
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM pending_transaction_q WHERE instr(modified_data, ?))
        OR EXISTS (SELECT 1 FROM object WHERE (obj_type = ? OR obj_type BETWEEN ? AND ?) AND instr(data, ?))`,
      [conflictId, objectType, `${objectType}.`, `${objectType}/`, conflictId],
    );
    return rows.length > 0;
  }
}
