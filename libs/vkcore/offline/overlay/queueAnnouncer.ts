import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { store } from '../../state/store.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { PendingTransactionProcessor } from './pendingTransactionProcessor.ts';

/**
 * Minimum number of milliseconds between two reads of a queue that keeps changing, for example while it's being sent.
 */
const minimumPause = 250;
/**
 * Pause after each read, as a multiple of its duration, so that displaying a long queue doesn't slow down sending it.
 */
const pauseFactor = 5;

/** Keeps the screens up to date with the queue. */
export class QueueAnnouncer {
  readonly #ended: AbortSignal;
  /** Numbers of writes that were in the queue. Removed when a read no longer finds them there. */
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
   * Notifies the screens when these writes have left the queue. Call this before sending them: they may be sent between
   * two reads, so that no read would ever find them.
   */
  watch(entries: readonly PendingTransactionQDescrip[]): void {
    for (const { seqNo } of entries) this.#watched.add(seqNo);
  }

  /** Reads the queue immediately. Combines further calls that follow soon. */
  announce(): void {
    this.#isStale = true;
    if (!this.#isReading && !this.#ended.aborted) void this.#read();
  }

  async #read(): Promise<void> {
    const wait = passTime.current;
    this.#isReading = true;
    while (this.#isStale && !this.#ended.aborted) {
      this.#isStale = false;
      // `Date.now()` would be wrong if the phone changes its clock in the meantime.
      const start = performance.now();
      try {
        await this.#publish();
      } catch (error) {
        // After the end of the app's run, errors are expected.
        if (!this.#ended.aborted) VKCoreLogger.getLogger().error('Failed to publish the pending writes: ', error);
      }
      if (this.#ended.aborted) return;
      // Offline, nothing is being sent, and the user should soon see a new change among the pending ones.
      const pause = isOffline() ? 0 : pauseFactor * (performance.now() - start);
      await wait(Math.max(minimumPause, pause), this.#ended);
    }
    this.#isReading = false;
  }

  async #publish(): Promise<void> {
    store.dispatch({ type: 'PTQ_TRANSACTIONS_LOADING', isLoading: true });
    const processor = PendingTransactionProcessor.getInstance();
    // Writes that are added to this set from now on may be too new for this read.
    const watchedBefore = [...this.#watched];
    const entries = await processor.getPTQEntriesWithRows();
    if (this.#ended.aborted) return;
    store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: entries });
    store.dispatch({ type: 'PTQ_STATE_UPDATE', state: processor._calculateObjectStates(entries) });
    const pendingNumbers = new Set(entries.map(({ seqNo }) => seqNo));
    const removedNumbers = watchedBefore.filter((seqNo) => !pendingNumbers.has(seqNo));
    for (const seqNo of removedNumbers) this.#watched.delete(seqNo);
    this.watch(entries);
    if (removedNumbers.length > 0) store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
  }
}
