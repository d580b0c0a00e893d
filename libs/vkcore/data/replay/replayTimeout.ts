import { Hook } from '../../runtime/hook.ts';
import { wait } from '../../runtime/wait.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { withTimeout } from '../writes/writeAhead.ts';
import { type Entry, hasFiles } from './waitingWrites.ts';

/** Resolves when an answer to a waiting write has to be there, of which `tries` got none before. */
export const untilReplayTimeout = new Hook((tries: number, done: AbortSignal) => wait((tries + 1) * 30_000, done));

/**
 * Sends waiting writes, and gives them up when no answer comes: the others wait behind them. Each try has more time than
 * the one before, for servers that need it. Files take as long as the line does. Only for writes that can be sent again.
 */
export function withReplayTimeout<Answer>(
  entries: readonly Entry[],
  send: (signal?: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  if (entries.some(hasFiles)) return send(RunningWrites.current.session);
  const tries = Math.max(...entries.map(({ tryCount }) => tryCount));
  const { current: overdue } = untilReplayTimeout;
  return withTimeout((done) => overdue(tries, done), send);
}
