import { queueReplay } from '../../offline/hooks.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';

const longest = 600_000;

/** Resolves when writes that got no answer are to be sent again, after so many tries: each time later than before. */
export const untilRetry = new Hook((tries: number, ended: AbortSignal) =>
  wait(Math.min(10_000 * 2 ** tries, longest), ended),
);

/**
 * Sends the queue once more when an answer was lost. The user does so by all that they open, but may have put the phone
 * away after a save, and nothing tells when a server answers again.
 */
class RetryTimer {
  #isPlanned = false;

  constructor(private readonly runtime: Runtime) {}

  async plan(tries: number): Promise<void> {
    if (this.#isPlanned) return;
    this.#isPlanned = true;
    const { runtime } = this;
    await runtime.read(untilRetry)(tries, runtime.ended);
    this.#isPlanned = false;
    const isOver = runtime.ended.aborted || runtime.getOfUser(RetryTimer) !== this;
    if (!isOver) await queueReplay.current.finish();
  }
}

/** Never rejects. Nothing comes of it when the user has left by then. */
export const scheduleRetry = (tries: number): void => void Runtime.current.getOfUser(RetryTimer).plan(tries);
