import type { Database, SqlRow, SqlTransaction, SqlValue } from 'platform';
import { numberOf, textOf } from './values.ts';

/** What is in no other place: waiting writes, those of users who signed out, and the keys that writes know records by. */
const savedTables = ['pending_transaction_q', 'parked_rows', 'local_key_map'] as const;

type SavedTable = (typeof savedTables)[number];

export interface Salvage {
  readonly rows: Readonly<Record<SavedTable | 'object' | 'sqlite_sequence', readonly SqlRow[]>>;
  /** Whether a part could not be read that may have held writes. */
  readonly isPartial: boolean;
}

/** Enough where the database cannot tell how many rows a table has had. */
const manyRows = 100_000;

/**
 * So many questions about a table may fail. Where its first page is gone they all do, and the user, who waits for the new
 * database, would wait for minutes.
 */
const mostFailures = 200;

/** Reads the rows of a damaged table that can still be read, by halves. */
class TableReader {
  isPartial = false;
  #failures = 0;

  constructor(private readonly database: Database) {}

  async read(table: string, key = 'rowid'): Promise<readonly SqlRow[]> {
    try {
      return await this.#select(table, '');
    } catch {
      this.isPartial = true;
      this.#failures = 0;
      return this.#readBetween(table, key, 1, await this.#findEnd(table));
    }
  }

  async #findEnd(table: string): Promise<number> {
    const sql = 'SELECT seq FROM sqlite_sequence WHERE name = ?';
    const found = await this.database.execute(sql, [table]).catch(() => undefined);
    return numberOf(found?.rows[0]?.seq) ?? manyRows;
  }

  async #readBetween(table: string, key: string, first: number, last: number): Promise<readonly SqlRow[]> {
    if (this.#failures >= mostFailures) return [];
    try {
      return await this.#select(table, `WHERE ${key} BETWEEN ? AND ?`, [first, last]);
    } catch {
      this.#failures++;
      // A page that cannot be read has many rows, and to ask for each of them would take too long.
      if (last - first < 8) return [];
      const middle = Math.floor((first + last) / 2);
      const half = await this.#readBetween(table, key, first, middle);
      return [...half, ...(await this.#readBetween(table, key, middle + 1, last))];
    }
  }

  async #select(table: string, condition: string, params: readonly SqlValue[] = []): Promise<readonly SqlRow[]> {
    return (await this.database.execute(`SELECT * FROM ${table} ${condition}`, params)).rows;
  }
}

/** All that a damaged database still has of what only it has. */
export async function readWhatIsLeft(database: Database): Promise<Salvage> {
  const reader = new TableReader(database);
  const [writes, parked, keys] = [
    await reader.read('pending_transaction_q', 'seq_no'),
    await reader.read('parked_rows', 'parcel_id'),
    await reader.read('local_key_map'),
  ];
  const { isPartial } = reader;
  const ids = await reader.read('sqlite_sequence');
  const records = await Promise.all(writes.map((write) => readRecord(database, write)));
  const rows = { pending_transaction_q: writes, parked_rows: parked, local_key_map: keys, sqlite_sequence: ids };
  return {
    rows: { ...rows, object: [...new Map(records.map((record) => [record.obj_id, record])).values()] },
    isPartial,
  };
}

/** The record of a write, or as much of it as the write itself says. */
async function readRecord(
  database: Database,
  { obj_id = null, obj_type = null, pri_key = null }: SqlRow,
): Promise<SqlRow> {
  const sql = 'SELECT * FROM object WHERE obj_id = ?';
  const found = await database.execute(sql, [obj_id]).catch(() => undefined);
  return found?.rows[0] ?? { obj_id, obj_type, pri_key, data: '' };
}

/** Puts it into a new database, with the ids that it had. */
export async function restoreRows(tx: SqlTransaction, { rows }: Salvage): Promise<void> {
  await tx.execute('DELETE FROM sqlite_sequence');
  for (const [table, ofTable] of Object.entries(rows)) {
    for (const row of ofTable) {
      // Writes of no record, such as calls, have no object.
      if (table === 'object' && !(Number(row.obj_id) > 0 && textOf(row.pri_key))) continue;
      const columns = Object.keys(row);
      const marks = columns.map(() => '?').join(', ');
      await tx.execute(`INSERT OR REPLACE INTO ${table} (${columns.join(', ')}) VALUES (${marks})`, Object.values(row));
    }
  }
}
