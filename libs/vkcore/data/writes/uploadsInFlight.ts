import type { Row } from '../../model/row.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';
import { throwUnanswered } from './serverWrites.ts';

type Entry = PendingTransactionQDescrip;

/** Resolves when a user who leaves has waited long enough for files, or none is on its way any more. */
export const untilUploadTimeout = new Hook((done: AbortSignal) => wait(20_000, done));

/**
 * Saves with files take as long as the line does. They go on when the user has waited long enough, and the queue takes over
 * their answers when their turn comes: on a slow line, no file is sent twice.
 */
export class UploadsInFlight {
  readonly #answers = new Map<number, Promise<Row>>();
  #line = new AbortController();

  static get current(): UploadsInFlight {
    return Runtime.current.getOfUser(UploadsInFlight);
  }

  /** Ends what is on its way when its user leaves. */
  get line(): AbortSignal {
    return this.#line.signal;
  }

  /** Sends what belongs to the entries, whether or not somebody still waits for that. */
  send(
    entries: readonly Entry[],
    signal: AbortSignal | undefined,
    send: (line: AbortSignal) => Promise<readonly Row[]>,
  ): Promise<readonly Row[]> {
    const sending = send(this.line);
    const leave = () => {
      for (const [place, { seqNo }] of entries.entries()) {
        const answer = sending.then(
          (rows) => rows[place] ?? throwUnanswered('The server has answered for fewer records'),
        );
        answer.catch(() => {});
        this.#answers.set(seqNo, answer);
      }
    };
    signal?.addEventListener('abort', leave, { once: true });
    return sending;
  }

  /** Undefined when nothing is on its way for the entry. */
  take({ seqNo }: Entry): Promise<Row> | undefined {
    const answer = this.#answers.get(seqNo);
    this.#answers.delete(seqNo);
    return answer;
  }

  /** For work that waits until nothing is on its way: files are soon given up, and sent when their owner is back. */
  async leave(work: () => Promise<void>): Promise<void> {
    const done = new AbortController();
    void untilUploadTimeout.current(done.signal).then(() => {
      if (!done.signal.aborted) this.#line.abort();
    });
    try {
      await work();
    } finally {
      done.abort();
      if (this.line.aborted) this.#line = new AbortController();
    }
  }
}
