import type { SqlTransaction } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { textOf } from '../db/values.ts';

/** How often texts were seen, such as job titles, for code that guesses what a text is. */
export class Keywords {
  constructor(private readonly database: MobileDatabase) {}

  async updateKeyword(fieldType: string, values: readonly string[]): Promise<void> {
    await this.database.transaction('updateKeyword', (tx) => countKeywords(tx, fieldType, values));
  }

  /** Those that were seen most come first. */
  async getKeywords(fieldType: string): Promise<readonly string[]> {
    const sql = 'SELECT field_value FROM keywords_store WHERE field_type = ? ORDER BY count DESC, field_value';
    const { rows } = await this.database.execute('getKeywords', sql, [fieldType]);
    return rows.flatMap((row) => textOf(row.field_value) ?? []);
  }

  async deleteKeywords(fieldType: string, values: readonly string[]): Promise<void> {
    const sql = 'DELETE FROM keywords_store WHERE field_type = ? AND field_value IN (SELECT value FROM json_each(?))';
    await this.database.execute('deleteKeywords', sql, [fieldType, JSON.stringify(values)]);
  }

  /** Whatever the field. Null for a text that was never seen. */
  async getCountForFieldValue(value: string): Promise<{ readonly value: string; readonly count: number } | null> {
    const sql = 'SELECT field_value, count FROM keywords_store WHERE field_value = ?';
    const { rows } = await this.database.execute('getKeywordForField', sql, [value]);
    const [row] = rows;
    return row ? { value: textOf(row.field_value) ?? '', count: Number(row.count) } : null;
  }
}

export async function countKeywords(tx: SqlTransaction, fieldType: string, values: readonly string[]): Promise<void> {
  if (values.length === 0) return;
  await tx.execute(
    `INSERT INTO keywords_store (field_type, field_value, count) SELECT ?, value, 1 FROM json_each(?) WHERE TRUE
      ON CONFLICT (field_type, field_value) DO UPDATE SET count = count + 1`,
    [fieldType, JSON.stringify(values)],
  );
}
