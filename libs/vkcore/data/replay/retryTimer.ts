import { queueReplay } from '../../offline/hooks.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';

/** After a long time without an answer, new changes mustn't wait much longer than the connection needs to come back. */
const maxDelay = 60_000;

/** Resolves when unanswered writes should be sent again. The delay grows with the number of attempts. */
export const untilRetry = new Hook((tries: number, ended: AbortSignal) =>
  wait(Math.min(10_000 * 2 ** tries, maxDelay), ended),
);

/**
 * Sends the queue again after an answer was lost. Using the app does that, too, but the user may have put the phone
 * away after saving, and nothing reports when the server responds again.
 */
class RetryTimer {
  #isScheduled = false;

  constructor(private readonly runtime: Runtime) {}

  async schedule(tries: number): Promise<void> {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    const { runtime } = this;
    await runtime.read(untilRetry)(tries, runtime.ended);
    this.#isScheduled = false;
    const isOver = runtime.ended.aborted || runtime.getOfUser(RetryTimer) !== this;
    if (!isOver) await queueReplay.current.finish();
  }
}

/** Never rejects. Does nothing if the user has signed out by then. */
export const scheduleRetry = (tries: number): void => void Runtime.current.getOfUser(RetryTimer).schedule(tries);
