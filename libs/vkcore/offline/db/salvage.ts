import type { Database, SqlRow, SqlTransaction, SqlValue } from 'platform';
import { numberOf, textOf } from './values.ts';

/** The rows of an old database that the new one gets. */
export interface Salvage {
  /** By table. */
  readonly rows: { readonly pending_transaction_q: readonly SqlRow[] } & Readonly<Record<string, readonly SqlRow[]>>;
  /** True when a part couldn't be read that may have contained writes. */
  readonly isPartial: boolean;
}

/** Used when the database can't tell how many rows a table has had. */
const assumedRowCount = 100_000;

/**
 * Maximum number of failed queries between the first and the last damage. If everything there is lost, all queries
 * fail, and the user would wait minutes for the new database.
 */
const maxFailures = 200;

const rowsAtOnce = 64;

interface NumberedRow {
  readonly number: number;
  readonly row: SqlRow;
}

/** Reads the rows of a damaged table that can still be read. */
class TableReader {
  isPartial = false;

  constructor(private readonly database: Database) {}

  async read(table: string, key = 'rowid'): Promise<readonly SqlRow[]> {
    try {
      return (await this.#select(table, key, '')).map(({ row }) => row);
    } catch {
      this.isPartial = true;
    }
    // Reads from both ends. In a table that has had many rows, few row numbers still exist, so trying all of them would
    // take too long.
    const low = await this.#readFrom(table, key, 'ASC');
    const high = await this.#readFrom(table, key, 'DESC');
    const first = (low.at(-1)?.number ?? 0) + 1;
    const last = (high.at(-1)?.number ?? (await this.#findEnd(table)) + 1) - 1;
    const found = [...low, ...(await this.#readBetween(table, key, first, last)), ...high];
    return [...new Map(found.map((each) => [each.number, each])).values()]
      .sort((one, other) => one.number - other.number)
      .map(({ row }) => row);
  }

  /** Reads the rows from one end up to the damage. */
  async #readFrom(table: string, key: string, order: 'ASC' | 'DESC'): Promise<readonly NumberedRow[]> {
    const rows: NumberedRow[] = [];
    for (let count = rowsAtOnce; ; ) {
      const [comparison, end] = order === 'ASC' ? ['>', 0] : ['<', Number.MAX_SAFE_INTEGER];
      const condition = `WHERE ${key} ${comparison} ? ORDER BY ${key} ${order} LIMIT ?`;
      try {
        const found = await this.#select(table, key, condition, [rows.at(-1)?.number ?? end, count]);
        if (found.length === 0) return rows;
        rows.push(...found);
      } catch {
        if (count === 1) return rows;
        count = 1;
      }
    }
  }

  async #findEnd(table: string): Promise<number> {
    const sql = 'SELECT seq FROM sqlite_sequence WHERE name = ?';
    const found = await this.database.execute(sql, [table]).catch(() => undefined);
    return numberOf(found?.rows[0]?.seq) ?? assumedRowCount;
  }

  /**
   * Reads wide ranges first. The limit then only skips small ranges next to the damage, never everything on one side of
   * it.
   */
  async #readBetween(table: string, key: string, start: number, end: number): Promise<readonly NumberedRow[]> {
    const rows: NumberedRow[] = [];
    const ranges = start <= end ? [{ first: start, last: end }] : [];
    let failures = 0;
    // The loop adds ranges to this list.
    for (const { first, last } of ranges) {
      if (failures === maxFailures) break;
      try {
        rows.push(...(await this.#select(table, key, `WHERE ${key} BETWEEN ? AND ?`, [first, last])));
      } catch {
        failures++;
        // An unreadable page contains many rows. Querying each of them would take too long.
        if (last - first < 8) continue;
        const middle = Math.floor((first + last) / 2);
        ranges.push({ first, last: middle }, { first: middle + 1, last });
      }
    }
    return rows;
  }

  async #select(
    table: string,
    key: string,
    condition: string,
    params: readonly SqlValue[] = [],
  ): Promise<readonly NumberedRow[]> {
    const sql = `SELECT ${key} AS salvaged_number, * FROM ${table} ${condition}`;
    const { rows } = await this.database.execute(sql, params);
    return rows.map(({ salvaged_number, ...row }) => ({ number: Number(salvaged_number), row }));
  }
}

/**
 * Reads the rows of a damaged database that exist nowhere else: pending writes with their records, parked writes of
 * users who signed out, the server keys of records that were created locally, and drafts.
 */
export async function readSalvage(database: Database): Promise<Salvage> {
  const reader = new TableReader(database);
  const [writes, parked, keys] = [
    await reader.read('pending_transaction_q', 'seq_no'),
    await reader.read('parked_rows', 'parcel_id'),
    await reader.read('local_key_map'),
  ];
  const { isPartial } = reader;
  const ids = await reader.read('sqlite_sequence');
  const drafts = await reader.read('draft');
  const records = await Promise.all(writes.map((write) => readRecord(database, write)));
  return {
    rows: {
      pending_transaction_q: writes,
      parked_rows: parked,
      local_key_map: keys,
      draft: drafts,
      sqlite_sequence: ids,
      object: [...new Map(records.map((record) => [record.obj_id, record])).values()],
    },
    isPartial,
  };
}

/** Reads the record of a write, or creates one from the write's own columns if the record is lost. */
async function readRecord(
  database: Database,
  { obj_id = null, obj_type = null, pri_key = null }: SqlRow,
): Promise<SqlRow> {
  const sql = 'SELECT * FROM object WHERE obj_id = ?';
  const found = await database.execute(sql, [obj_id]).catch(() => undefined);
  return found?.rows[0] ?? { obj_id, obj_type, pri_key, data: '' };
}

/** Inserts the rows into a new database, with their old ids. */
export async function restoreRows(tx: SqlTransaction, { rows }: Salvage): Promise<void> {
  await tx.execute('DELETE FROM sqlite_sequence');
  for (const [table, tableRows] of Object.entries(rows)) {
    for (const row of tableRows) {
      // Writes without a record, such as calls, have no object.
      if (table === 'object' && !(Number(row.obj_id) > 0 && textOf(row.pri_key))) continue;
      const columns = Object.keys(row);
      const placeholders = columns.map(() => '?').join(', ');
      await tx.execute(
        `INSERT OR REPLACE INTO ${table} (${columns.join(', ')}) VALUES (${placeholders})`,
        Object.values(row),
      );
    }
  }
  // A record's writes are only sent if the record has a row in this table.
  await tx.execute(
    'INSERT INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object',
  );
}
