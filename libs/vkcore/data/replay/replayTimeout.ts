import { Hook } from '../../runtime/hook.ts';
import { wait } from '../../runtime/wait.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { withTimeout } from '../writes/writeAhead.ts';
import { type Entry, hasFiles } from './waitingWrites.ts';

/**
 * Resolves when a queued write has been unanswered for too long. `tries` is the number of earlier unanswered attempts.
 */
export const untilReplayTimeout = new Hook((tries: number, done: AbortSignal) => wait((tries + 1) * 30_000, done));

/**
 * Sends queued writes with a timeout, because other writes wait for them. Each attempt gets more time than the one
 * before, for slow servers. Files have no timeout. Only for writes that can be sent again.
 */
export function withReplayTimeout<Answer>(
  entries: readonly Entry[],
  send: (signal?: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  if (entries.some(hasFiles)) return send(RunningWrites.current.session);
  const attempts = Math.max(...entries.map(({ tryCount }) => tryCount));
  const { current: untilTimeout } = untilReplayTimeout;
  return withTimeout((done) => untilTimeout(attempts, done), send);
}
