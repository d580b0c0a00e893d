import { Hook } from '../runtime/hook.ts';

/** Sends the queue to the server, and takes writes back that it did not get yet. */
export interface QueueReplay {
  /** Does nothing while the queue is being sent. Never fails: the text says how it went. */
  process(): Promise<string>;
  /** Sends what waits now, after what is being sent. Never fails. */
  finish(): Promise<void>;
  retry(seqNo: number): Promise<void>;
  cancel(seqNo: number): Promise<void>;
}

export const queueReplay = new Hook<QueueReplay>({
  process: async () => 'failed',
  finish: async () => {},
  retry: async () => {},
  cancel: async () => {},
});
