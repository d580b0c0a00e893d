import type { SqlTransaction } from 'platform';
import type { RecordValues } from '../../util/values.ts';
import { textOf } from '../db/values.ts';
import { decodeValues } from '../descriptors/json.ts';

/**
 * Returns the new values of attributes that the user changed and the server doesn't know yet, by record key. Without
 * `objectIds`, for all records of the resource. Cached records keep the server's values, but queries must find them by
 * the new ones.
 */
export async function readQueuedChanges(
  tx: SqlTransaction,
  objectType: string,
  objectIds?: readonly number[],
): Promise<ReadonlyMap<string, RecordValues>> {
  const recordCondition = objectIds ? 'q.obj_id IN (SELECT value FROM json_each(?)) AND' : '';
  const { rows } = await tx.execute(
    `SELECT o.pri_key, q.modified_data FROM pending_transaction_q q JOIN object o ON o.obj_id = q.obj_id
      WHERE ${recordCondition} o.obj_type = ? ORDER BY q.seq_no`,
    objectIds ? [JSON.stringify(objectIds), objectType] : [objectType],
  );
  const valuesByKey = new Map<string, RecordValues>();
  for (const { pri_key, modified_data } of rows) {
    const key = textOf(pri_key) ?? '';
    const values = valuesByKey.get(key) ?? {};
    for (const [name, change] of Object.entries(decodeValues(textOf(modified_data)) ?? {})) {
      // Queued calls of server methods contain their parameters instead of changes.
      if (isFieldChange(change)) values[name] = change.value;
    }
    valuesByKey.set(key, values);
  }
  return valuesByKey;
}

/** If the user deleted the attribute's value, `value` is missing. */
const isFieldChange = (change: unknown): change is { readonly value?: unknown } =>
  typeof change === 'object' && change !== null && 'change' in change;
