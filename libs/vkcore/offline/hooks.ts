import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';
import type { Difference } from '../util/merge.ts';
import type { RecordValues } from '../util/values.ts';

/** Sends the queue to the server, and cancels writes that the server hasn't received yet. */
export interface QueueReplay {
  /** Does nothing while the queue is being sent. Never rejects: the returned text describes the outcome. */
  process(): Promise<string>;
  /** Sends all pending writes, after those that are being sent. Never rejects. */
  finish(): Promise<void>;
  /** Like `finish`, for a user who signs out. Doesn't wait for large files. */
  finishBeforeSignOut(): Promise<void>;
  retry(seqNo: number): Promise<void>;
  /** Removes the conflicting values from a write, and sends the rest. */
  discardConflicts(seqNo: number): Promise<void>;
  /** Cancels all of them, or none if it rejects. */
  cancel(seqNos: readonly number[]): Promise<void>;
}

export const queueReplay = new Hook<QueueReplay>({
  process: async () => 'failed',
  finish: async () => {},
  finishBeforeSignOut: async () => {},
  retry: async () => {},
  discardConflicts: async () => {},
  cancel: async () => {},
});

/**
 * Called when a record in a list or search result differs from the complete record on the device. Either can be
 * outdated, so the record is read again later.
 */
export const checkRecord = new Hook<
  (record: { readonly objectType: string; readonly primaryKey: string }, differences: readonly Difference[]) => void
>(() => {});

/**
 * Called for records that are shown while the server hasn't received all changes. Updates the values that the server
 * will calculate from these, such as totals, and returns whether there are any. `before` is the record without its
 * changes.
 */
export const updateCalculated = new Hook<(row: Row, before: RecordValues) => boolean>(() => false);

/**
 * Called with records that the server has sent while writes were unanswered, before they are stored and shown. Screens
 * add pending writes to some totals, so this subtracts those that the server has received. Never rejects.
 */
export const subtractReceivedWrites = new Hook<(rows: readonly Row[]) => Promise<void>>(async () => {});

/** Outcome for the pending writes after the database file was damaged. */
export interface DatabaseLoss {
  /** Number of writes that are in the new database, and will be sent. */
  readonly keptWrites: number;
  /** True when other writes may be lost. */
  readonly mayHaveLostWrites: boolean;
}

/** Called when a new database has replaced a damaged one. Records are downloaded again. */
export const reportDatabaseLoss = new Hook<(loss: DatabaseLoss) => void>(() => {});

/**
 * Called when the browser doesn't let the app store records. Without a connection, users can't read or change anything.
 */
export const reportNoStorage = new Hook<() => void>(() => {});
