import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { tables } from '../db/schema.ts';
import { textOf } from '../db/values.ts';
import { IndexTable } from './indexTable.ts';

const isWaiting = `transaction_status <> '${Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE}'`;

/** The rows without which waiting writes could not be sent. */
const parked = {
  pending_transaction_q: isWaiting,
  object: `obj_id IN (SELECT obj_id FROM pending_transaction_q WHERE ${isWaiting})`,
  local_key_map: `EXISTS (SELECT 1 FROM pending_transaction_q WHERE ${isWaiting})`,
} as const;

type ParkedTable = keyof typeof parked;

const parkedTables = Object.keys(parked) as readonly ParkedTable[];
const columnsOf = (table: ParkedTable) => Object.keys(tables[table].columns);

const waitingRows = parkedTables
  .map((table) => {
    const fields = columnsOf(table).map((column) => `'${column}', ${column}`);
    return `SELECT ?1 AS owner, '${table}' AS table_name, json_object(${fields.join(', ')}) AS data
      FROM ${table} WHERE ?1 <> '' AND ${parked[table]}`;
  })
  .join(' UNION ALL ');

/** The writes of users who signed out before the server had them. They wait here until their owner comes back. */
export class ParkedWrites {
  constructor(private readonly database: MobileDatabase) {}

  /** Puts aside what waits now. Without an owner, nothing is kept. */
  async _park(tx: SqlTransaction, owner: string): Promise<void> {
    await tx.execute(`INSERT INTO parked_rows (owner, table_name, data) ${waitingRows}`, [owner]);
  }

  /** Puts the owner's writes back into the queue, with their old places and object ids. */
  async bringBackWrites(owner: string): Promise<void> {
    await this.database.transaction('bringBackWrites', async (tx) => {
      const { rows } = await tx.execute(
        "SELECT DISTINCT data ->> 'obj_type' AS resource FROM parked_rows WHERE owner = ? AND table_name <> 'local_key_map'",
        [owner],
      );
      if (rows.length === 0) return;
      await Promise.all([
        ...parkedTables.map((table) => {
          const columns = columnsOf(table);
          const values = columns.map((column) => `data ->> '${column}'`);
          return tx.execute(
            `INSERT OR REPLACE INTO ${table} (${columns.join(', ')}) SELECT ${values.join(', ')} FROM parked_rows
              WHERE owner = ? AND table_name = '${table}'`,
            [owner],
          );
        }),
        tx.execute('DELETE FROM parked_rows WHERE owner = ?', [owner]),
        // A list may have brought some of the records already. They were replaced.
        tx.execute('DELETE FROM object_access WHERE obj_id NOT IN (SELECT obj_id FROM object)'),
        tx.execute(
          `INSERT OR IGNORE INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object
            WHERE obj_id IN (SELECT obj_id FROM pending_transaction_q)`,
        ),
        // The next query makes them again, with these records.
        ...rows.map(({ resource }) => new IndexTable(textOf(resource) ?? '').drop(tx)),
      ]);
    });
  }

  /**
   * Reads everybody's writes from a database that has to go, those that wait now as the owner's. Gives the function that
   * puts them into the next one.
   */
  async rescue(owner: string): Promise<() => Promise<void>> {
    const [writes, sequences] = await Promise.all([
      this.database.execute('rescue', `SELECT owner, table_name, data FROM parked_rows UNION ALL ${waitingRows}`, [
        owner,
      ]),
      this.database.execute('rescue', 'SELECT name, seq FROM sqlite_sequence'),
    ]);
    const rows = JSON.stringify(writes.rows.map(({ owner: whose, table_name, data }) => [whose, table_name, data]));
    const ids = JSON.stringify(sequences.rows.map(({ name, seq }) => [name, seq]));
    return () =>
      this.database.transaction('rescue', async (tx) => {
        await Promise.all([
          tx.execute(
            `INSERT INTO parked_rows (owner, table_name, data)
              SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(?)`,
            [rows],
          ),
          // No record may get an id that these writes know.
          tx.execute('INSERT INTO sqlite_sequence (name, seq) SELECT value ->> 0, value ->> 1 FROM json_each(?)', [
            ids,
          ]),
        ]);
      });
  }
}
