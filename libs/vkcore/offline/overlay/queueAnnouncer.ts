import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { store } from '../../state/store.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { PendingTransactionProcessor } from './pendingTransactionProcessor.ts';

/** Milliseconds between two readings of a queue that goes on changing, as while it is sent. */
const shortestPause = 250;
/** How much longer than a reading the pause after it is, so that a long queue is not sent slower for being shown. */
const restFactor = 5;

/** Lets the screens see the queue as it is. */
export class QueueAnnouncer {
  readonly #ended: AbortSignal;
  /** The numbers of writes that were in the queue, until a reading no longer finds them there. */
  readonly #watched = new Set<number>();
  #isStale = false;
  #isReading = false;

  constructor({ ended }: Runtime) {
    this.#ended = ended;
  }

  static getInstance(): QueueAnnouncer {
    return Runtime.current.get(QueueAnnouncer);
  }

  /**
   * Has the screens hear when these writes have left the queue. To be called before they are sent: that may take less time
   * than the pause between two readings, so that none would ever find them.
   */
  watch(entries: readonly PendingTransactionQDescrip[]): void {
    for (const { seqNo } of entries) this.#watched.add(seqNo);
  }

  /** The first call is answered at once, those soon after it together. */
  announce(): void {
    this.#isStale = true;
    if (!this.#isReading && !this.#ended.aborted) void this.#read();
  }

  async #read(): Promise<void> {
    const wait = passTime.current;
    this.#isReading = true;
    while (this.#isStale && !this.#ended.aborted) {
      this.#isStale = false;
      // The phone may set its clock meanwhile.
      const start = performance.now();
      try {
        await this.#publish();
      } catch (error) {
        // A run that has ended lets nobody finish.
        if (!this.#ended.aborted) VKCoreLogger.getLogger().error('The waiting writes could not be shown: ', error);
      }
      await wait(Math.max(shortestPause, restFactor * (performance.now() - start)), this.#ended);
    }
    this.#isReading = false;
  }

  async #publish(): Promise<void> {
    store.dispatch({ type: 'PTQ_TRANSACTIONS_LOADING', isLoading: true });
    const processor = PendingTransactionProcessor.getInstance();
    // Those that are watched from now on may be too new for this reading.
    const before = [...this.#watched];
    const entries = await processor.getPTQEntriesWithRows();
    if (this.#ended.aborted) return;
    store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: entries });
    store.dispatch({ type: 'PTQ_STATE_UPDATE', state: processor._calculateObjectStates(entries) });
    const waiting = new Set(entries.map(({ seqNo }) => seqNo));
    const gone = before.filter((seqNo) => !waiting.has(seqNo));
    for (const seqNo of gone) this.#watched.delete(seqNo);
    this.watch(entries);
    if (gone.length > 0) store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
  }
}
