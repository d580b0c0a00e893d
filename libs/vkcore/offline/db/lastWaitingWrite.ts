import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { DatabaseLoss } from '../hooks.ts';
import { numberOf } from './values.ts';

const key = 'last_waiting_write';
const store = () => WebStoreFactory.getLocalStore();

/**
 * Keeps the highest number of a waiting write outside the database. Where the end of SQLite's journal is damaged, it goes
 * back to an earlier state without a word, and has never given that number then. A number that was kept too late is too low,
 * or that of a write which has been sent: neither of them raises an alarm.
 */
export function noteWaitingWrites(entries: readonly { readonly seqNo: number }[]): void {
  store().set(key, Math.max(0, ...entries.map(({ seqNo }) => seqNo)));
}

/** For when the user knows of the loss, or the writes were to go. */
export function forgetWaitingWrites(): void {
  store().delete(key);
}

/** Undefined when the database has all that the number tells of. */
export async function findLostWrites(tx: SqlTransaction): Promise<DatabaseLoss | undefined> {
  const last = Number(store().get(key));
  if (!last) return undefined;
  const { rows } = await tx.execute(
    `SELECT count(*) AS kept, (SELECT seq FROM sqlite_sequence WHERE name = 'pending_transaction_q') AS last
      FROM pending_transaction_q WHERE transaction_status <> ?`,
    [Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE],
  );
  const [{ kept, last: known } = {}] = rows;
  return (numberOf(known) ?? 0) < last ? { keptWrites: numberOf(kept) ?? 0, mayLackWrites: true } : undefined;
}
