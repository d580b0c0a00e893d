import type { Database, SqlRow, SqlTransaction, SqlValue } from 'platform';
import { numberOf, textOf } from './values.ts';

/**
 * What is in no other place: waiting writes, those of users who signed out, the keys that writes know records by, and what
 * was not saved yet.
 */
const savedTables = ['pending_transaction_q', 'parked_rows', 'local_key_map', 'draft'] as const;

type SavedTable = (typeof savedTables)[number];

export interface Salvage {
  readonly rows: Readonly<Record<SavedTable | 'object' | 'sqlite_sequence', readonly SqlRow[]>>;
  /** Whether a part could not be read that may have held writes. */
  readonly isPartial: boolean;
}

/** Enough where the database cannot tell how many rows a table has had. */
const manyRows = 100_000;

/**
 * So many questions about what lies between damaged places may fail. Where all of it is gone they all do, and the user, who
 * waits for the new database, would wait for minutes.
 */
const mostFailures = 200;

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
    // From both ends, since a table that has had many rows is mostly numbers without one.
    const low = await this.#readFrom(table, key, 'ASC');
    const high = await this.#readFrom(table, key, 'DESC');
    const first = (low.at(-1)?.number ?? 0) + 1;
    const last = (high.at(-1)?.number ?? (await this.#findEnd(table)) + 1) - 1;
    const found = [...low, ...(await this.#readBetween(table, key, first, last)), ...high];
    return [...new Map(found.map((each) => [each.number, each])).values()]
      .sort((one, other) => one.number - other.number)
      .map(({ row }) => row);
  }

  /** The rows from one end to the damage. */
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
    return numberOf(found?.rows[0]?.seq) ?? manyRows;
  }

  /** Wide ranges first, so that the limit leaves out small ones next to the damage, and never a whole side of it. */
  async #readBetween(table: string, key: string, start: number, end: number): Promise<readonly NumberedRow[]> {
    const rows: NumberedRow[] = [];
    const ranges = start <= end ? [{ first: start, last: end }] : [];
    let failures = 0;
    // They grow while they are gone through.
    for (const { first, last } of ranges) {
      if (failures === mostFailures) break;
      try {
        rows.push(...(await this.#select(table, key, `WHERE ${key} BETWEEN ? AND ?`, [first, last])));
      } catch {
        failures++;
        // A page that cannot be read has many rows, and to ask for each of them would take too long.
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
  const drafts = await reader.read('draft');
  const records = await Promise.all(writes.map((write) => readRecord(database, write)));
  const saved = { pending_transaction_q: writes, parked_rows: parked, local_key_map: keys, draft: drafts };
  return {
    rows: {
      ...saved,
      sqlite_sequence: ids,
      object: [...new Map(records.map((record) => [record.obj_id, record])).values()],
    },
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
  // Writes are sent of records that have one.
  await tx.execute(
    'INSERT INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object',
  );
}
