import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { findLinkedFiles } from '../../util/attachmentLinks.ts';
import { tables } from '../db/schema.ts';
import { textOf } from '../db/values.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { IndexTable } from '../sql/indexTable.ts';

const pendingCondition = `transaction_status <> '${Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE}'`;

/** Conditions for the rows that are needed to send the pending writes, by table. */
const rowConditions = {
  // Edits of records with a pending deletion are restored if the user cancels the deletion.
  pending_transaction_q: `(${pendingCondition} OR type <> '${Constants.OFFLINE_TRANSACTION_TYPE_DELETE}')`,
  object: `obj_id IN (SELECT obj_id FROM pending_transaction_q WHERE ${pendingCondition})`,
  local_key_map: 'true',
} as const;

type ParkedTable = keyof typeof rowConditions;

const parkedTables = Object.keys(rowConditions) as readonly ParkedTable[];
const columnsOf = (table: ParkedTable) => Object.keys(tables[table].columns);

const jsonLists = parkedTables.map((table) => {
  const fields = columnsOf(table).map((column) => `'${column}', ${column}`);
  return `'${table}', json((SELECT json_group_array(json_object(${fields.join(', ')})) FROM ${table} WHERE ${rowConditions[table]}))`;
});

/** Returns the pending writes and the rows they need as JSON. Undefined if there are none. */
export async function exportPendingWrites(tx: SqlTransaction): Promise<string | undefined> {
  const { rows } = await tx.execute(
    `SELECT json_object(${jsonLists.join(', ')}) AS parcel WHERE EXISTS (SELECT 1 FROM pending_transaction_q WHERE ${pendingCondition})`,
  );
  return textOf(rows[0]?.parcel);
}

function writesIn(parcel: string): readonly { readonly obj_type: string; readonly modified_data: string | null }[] {
  return JSON.parse(parcel).pending_transaction_q;
}

/** Leaves out columns that were added by a later release. They get their defaults. */
function columnsIn(parcel: string, table: ParkedTable): readonly string[] {
  const [row = {}] = JSON.parse(parcel)[table];
  return columnsOf(table).filter((column) => column in row);
}

/** Returns the names of the files that the writes will send. */
export function findReferencedFiles(parcel: string): readonly string[] {
  const names = writesIn(parcel).flatMap(({ modified_data }) => {
    const entry = new PendingTransactionQDescrip();
    entry.modifiedPayloadFromString(modified_data);
    return findLinkedFiles(entry.getChanges() ?? {});
  });
  return [...new Set(names)];
}

/** Puts the writes back into the queue, with their old positions and object ids. */
export async function importPendingWrites(tx: SqlTransaction, parcel: string): Promise<void> {
  const sameRecord = 'FROM object o WHERE o.obj_type = q.obj_type AND o.pri_key = q.pri_key';
  const resources = new Set(writesIn(parcel).map(({ obj_type }) => obj_type));
  await Promise.all([
    ...parkedTables.map(async (table) => {
      const columns = columnsIn(parcel, table);
      if (columns.length === 0) return;
      const values = columns.map((column) => `value ->> '${column}'`);
      await tx.execute(
        `INSERT OR REPLACE INTO ${table} (${columns.join(', ')}) SELECT ${values.join(', ')} FROM json_each(?, '$.${table}')`,
        [parcel],
      );
    }),
    // A list may have cached some of these records under other ids in the meantime, and the user may have changed those
    // copies. The restored records replace the copies, so writes with a copy's id get the id of the restored record.
    tx.execute(
      `UPDATE pending_transaction_q AS q SET obj_id = (SELECT o.obj_id ${sameRecord})
        WHERE obj_id > 0 AND obj_id NOT IN (SELECT obj_id FROM object) AND EXISTS (SELECT 1 ${sameRecord})`,
    ),
    tx.execute('DELETE FROM object_access WHERE obj_id NOT IN (SELECT obj_id FROM object)'),
    tx.execute(
      `INSERT OR IGNORE INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object
        WHERE obj_id IN (SELECT obj_id FROM pending_transaction_q)`,
    ),
    // The next query creates the index tables again, including these records.
    ...[...resources].map((resource) => new IndexTable(resource).drop(tx)),
  ]);
}
