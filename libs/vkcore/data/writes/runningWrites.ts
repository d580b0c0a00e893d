import type { Row } from '../../model/row.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';
import { throwUnanswered } from './serverWrites.ts';

type Entry = PendingTransactionQDescrip;

interface RunningWrite {
  readonly answer: Promise<Row | undefined>;
  /** Aborts the request. */
  readonly controller: AbortController;
}

/** Resolves when a user who signs out has waited long enough for running writes, or when none is left. */
export const untilUploadTimeout = new Hook((done: AbortSignal) => wait(20_000, done));

/**
 * Writes whose requests continue after the user has stopped waiting for them. The queue waits for their answers instead
 * of sending them again, because the server may still be working on them.
 */
export class RunningWrites {
  readonly #writes = new Map<number, RunningWrite>();
  /** Numbers of the writes that the user has changed since they were sent. */
  readonly #changed = new Set<number>();
  #session = new AbortController();

  static get current(): RunningWrites {
    return Runtime.current.getOfUser(RunningWrites);
  }

  /** Aborted when the user signs out. */
  get session(): AbortSignal {
    return this.#session.signal;
  }

  /** Sends the entries. When `timeout` aborts, the request continues, and `take` returns its answer. */
  send(
    entries: readonly Entry[],
    timeout: AbortSignal,
    send: (signal: AbortSignal) => Promise<readonly Row[]>,
  ): Promise<readonly Row[]> {
    const controller = new AbortController();
    const sending = send(AbortSignal.any([this.session, Runtime.current.ended, controller.signal]));
    const detach = () => {
      for (const [index, { seqNo }] of entries.entries()) {
        const answer = sending.then(
          (rows) => rows[index] ?? throwUnanswered('The server has answered for fewer records'),
        );
        answer.catch(() => {});
        this.#writes.set(seqNo, { answer, controller });
      }
    };
    timeout.addEventListener('abort', detach, { once: true });
    return sending.finally(() => timeout.removeEventListener('abort', detach));
  }

  has({ seqNo }: Entry): boolean {
    return this.#writes.has(seqNo);
  }

  /**
   * Call this whenever the user has changed a write that may be running. The queue then waits for the answer, ignores
   * it, and sends the changed write.
   */
  ignoreAnswer({ seqNo }: Entry): void {
    this.#changed.add(seqNo);
  }

  /**
   * Returns the answer to a running write. Undefined if the write isn't running, or must be sent again. Aborting
   * `signal` also aborts the request.
   */
  async take({ seqNo }: Entry, signal?: AbortSignal): Promise<Row | undefined> {
    const running = this.#writes.get(seqNo);
    this.#writes.delete(seqNo);
    signal?.addEventListener('abort', () => running?.controller.abort(), { once: true });
    const ignore = () => undefined;
    return this.#changed.delete(seqNo) ? running?.answer.then(ignore, ignore) : running?.answer;
  }

  /**
   * Does work that waits for running writes while the user signs out. Aborts the writes after a timeout. Their owner's
   * next session then sends them.
   */
  async runWithUploadTimeout(work: () => Promise<void>): Promise<void> {
    const done = new AbortController();
    void untilUploadTimeout.current(done.signal).then(() => {
      if (!done.signal.aborted) this.#session.abort();
    });
    try {
      await work();
    } finally {
      done.abort();
      if (this.session.aborted) this.#session = new AbortController();
    }
  }
}
