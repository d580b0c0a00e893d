import type { SqlTransaction } from 'platform';
import type { RecordValues } from '../../util/values.ts';
import { textOf } from '../db/values.ts';
import { decodeValues } from '../descriptors/json.ts';

/**
 * The attributes that the user changed and the server does not know yet, by record key: of these records, or of all that
 * the resource has. Cached records stay as the server sent them, but queries have to find them as the user left them.
 */
export async function readQueuedChanges(
  tx: SqlTransaction,
  objectType: string,
  objectIds?: readonly number[],
): Promise<ReadonlyMap<string, RecordValues>> {
  const ofRecords = objectIds ? 'q.obj_id IN (SELECT value FROM json_each(?)) AND' : '';
  const { rows } = await tx.execute(
    `SELECT o.pri_key, q.modified_data FROM pending_transaction_q q JOIN object o ON o.obj_id = q.obj_id
      WHERE ${ofRecords} o.obj_type = ? ORDER BY q.seq_no`,
    objectIds ? [JSON.stringify(objectIds), objectType] : [objectType],
  );
  const changed = new Map<string, RecordValues>();
  for (const { pri_key, modified_data } of rows) {
    const key = textOf(pri_key) ?? '';
    const values = changed.get(key) ?? {};
    for (const [name, change] of Object.entries(decodeValues(textOf(modified_data)) ?? {})) {
      // Queued calls of server methods hold their parameters instead.
      if (isFieldChange(change)) values[name] = change.value;
    }
    changed.set(key, values);
  }
  return changed;
}

/** A deletion has no value. */
const isFieldChange = (change: unknown): change is { readonly value?: unknown } =>
  typeof change === 'object' && change !== null && 'change' in change;
