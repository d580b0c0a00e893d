/*
 * Keeps a counter for each pair of field type and text in the table keywords_store, and reads the
 * texts back by frequency. Lists of texts travel as one JSON parameter that json_each unpacks, so
 * the SQL stays the same for any number of them.
 */
import type { SqlTransaction } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { textOf } from '../db/values.ts';

/** Counts how often texts such as job titles have occurred. This helps to guess what a text is. */
export class Keywords {
  constructor(private readonly database: MobileDatabase) {}

  updateKeyword = async (fieldType: string, values: readonly string[]): Promise<void> => {
    await this.database.transaction('updateKeyword', (tx) => countKeywords(tx, fieldType, values));
  };

  /** Returns the most frequent texts first. */
  getKeywords = async (fieldType: string): Promise<readonly string[]> => {
    // The second sort key gives texts with equal counts a stable order.
    const sql = 'SELECT field_value FROM keywords_store WHERE field_type = ? ORDER BY count DESC, field_value';
    const { rows } = await this.database.execute('getKeywords', sql, [fieldType]);
    return rows.flatMap((row) => textOf(row.field_value) ?? []);
  };

  deleteKeywords = async (fieldType: string, values: readonly string[]): Promise<void> => {
    const sql = 'DELETE FROM keywords_store WHERE field_type = ? AND field_value IN (SELECT value FROM json_each(?))';
    await this.database.execute('deleteKeywords', sql, [fieldType, JSON.stringify(values)]);
  };

  /** Searches the keywords of all fields. Null if the text has never occurred. */
  getCountForFieldValue = async (value: string): Promise<{ readonly value: string; readonly count: number } | null> => {
    const sql = 'SELECT field_value, count FROM keywords_store WHERE field_value = ?';
    const { rows } = await this.database.execute('getKeywordForField', sql, [value]);
    const [row] = rows;
    return row ? { value: textOf(row.field_value) ?? '', count: Number(row.count) } : null;
  };
}

/**
 * Takes the transaction as an argument, so that a caller can count within a larger one. A text
 * that occurs twice in the list counts twice: the first row inserts 1, and the second one
 * conflicts and makes it 2.
 */
export async function countKeywords(tx: SqlTransaction, fieldType: string, values: readonly string[]): Promise<void> {
  if (values.length === 0) return;
  // Without WHERE TRUE, SQLite would read the ON after the SELECT as the start of a join
  // condition.
  await tx.execute(
    `INSERT INTO keywords_store (field_type, field_value, count) SELECT ?, value, 1 FROM json_each(?) WHERE TRUE
      ON CONFLICT (field_type, field_value) DO UPDATE SET count = count + 1`,
    [fieldType, JSON.stringify(values)],
  );
}
