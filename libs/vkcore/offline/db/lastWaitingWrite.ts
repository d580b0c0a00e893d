import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { DatabaseLoss } from '../hooks.ts';
import { numberOf } from './values.ts';

const key = 'last_waiting_write';
const store = () => WebStoreFactory.getLocalStore();

/**
 * Stores the highest number of a pending write outside the database. If the end of SQLite's journal is damaged, the
 * database silently returns to an earlier state, in which this number was never assigned. A number that is out of date
 * causes no false alarm: it's too low, or belongs to a write that was already sent.
 */
export function rememberLastPendingWrite(entries: readonly { readonly seqNo: number }[]): void {
  store().set(key, Math.max(0, ...entries.map(({ seqNo }) => seqNo)));
}

/** Call this when the user has been told about the loss, or when pending writes are removed on purpose. */
export function forgetLastPendingWrite(): void {
  store().delete(key);
}

/** Undefined if the database has assigned all numbers up to the stored one. */
export async function findLostWrites(tx: SqlTransaction): Promise<DatabaseLoss | undefined> {
  const storedNumber = Number(store().get(key));
  if (!storedNumber) return undefined;
  const { rows } = await tx.execute(
    `SELECT count(*) AS kept, (SELECT seq FROM sqlite_sequence WHERE name = 'pending_transaction_q') AS last
      FROM pending_transaction_q WHERE transaction_status <> ?`,
    [Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE],
  );
  const [{ kept, last: lastAssigned } = {}] = rows;
  return (numberOf(lastAssigned) ?? 0) < storedNumber
    ? { keptWrites: numberOf(kept) ?? 0, mayHaveLostWrites: true }
    : undefined;
}
