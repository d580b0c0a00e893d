import { Hook } from '../runtime/hook.ts';

/** Sends the queue to the server, and takes writes back that it did not get yet. */
export interface QueueReplay {
  /** Does nothing while the queue is being sent. Never fails: the text says how it went. */
  process(): Promise<string>;
  /** Sends what waits now, after what is being sent. Never fails. */
  finish(): Promise<void>;
  /** The same for a user who leaves, and who does not wait for large files. */
  leave(): Promise<void>;
  retry(seqNo: number): Promise<void>;
  /** All of them, or none when it fails. */
  cancel(seqNos: readonly number[]): Promise<void>;
}

export const queueReplay = new Hook<QueueReplay>({
  process: async () => 'failed',
  finish: async () => {},
  leave: async () => {},
  retry: async () => {},
  cancel: async () => {},
});

/** What became of the writes that waited in a database whose file was damaged. */
export interface DatabaseLoss {
  /** How many are in the new database, and will be sent. */
  readonly keptWrites: number;
  /** Whether others may be gone. */
  readonly mayLackWrites: boolean;
}

/** Is told that the device has begun a new database in the place of a damaged one. Records come again from the server. */
export const reportDatabaseLoss = new Hook<(loss: DatabaseLoss) => void>(() => {});

/** Is told that the browser lets the app keep no records: without a connection there is nothing to read or to change. */
export const reportNoStorage = new Hook<() => void>(() => {});
