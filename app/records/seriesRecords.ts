import { log, type model, offline, Runtime, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { debounce } from '../shell/debounce.ts';
import { isRecordKey } from './saving/sentRecords.ts';

/** In milliseconds. Several lists often contain the same series. */
const pause = 1000;

/** Keys of series whose records the device has requested since the user signed in. */
class RequestedSeries {
  readonly keys = new Set<string>();
}

/**
 * Reads the records of series whose appointments are in a list. Only these records contain the rule, without which
 * users can't edit the whole series offline.
 */
class SeriesRecords {
  readonly #missing = new Set<string>();
  readonly #seenAnswers = new WeakSet<model.CollectionOfRows>();
  readonly #readSoon = debounce(() => void this.#read(), pause);

  constructor({ ended }: Runtime) {
    const unsubscribe = state.follow(
      ({ list }) => list,
      (lists) => {
        for (const entry of Object.values(lists)) if (entry?.data) this.#note(entry.data);
      },
    );
    ended.addEventListener('abort', () => {
      unsubscribe();
      this.#readSoon.cancel();
    });
  }

  #note(answer: model.CollectionOfRows): void {
    if (this.#seenAnswers.has(answer)) return;
    this.#seenAnswers.add(answer);
    const { keys } = Runtime.current.getOfUser(RequestedSeries);
    for (const row of answer.rows) {
      const series = row.get('RecurSeriesId');
      if (isRecordKey(series) && !keys.has(String(series))) this.#missing.add(String(series));
    }
    if (this.#missing.size > 0) this.#readSoon();
  }

  async #read(): Promise<void> {
    if (util.Utility.isOffline() || !isAppReady()) return;
    const { keys } = Runtime.current.getOfUser(RequestedSeries);
    const missing = [...this.#missing];
    this.#missing.clear();
    for (const key of missing) keys.add(key);
    try {
      await offline.readAgain('appointments', missing);
    } catch (error) {
      for (const key of missing) keys.delete(key);
      // The next list tries again.
      log.VKCoreLogger.getLogger().warn('Failed to read series of appointments: ', error);
    }
  }
}

/** Starts to follow lists of appointments. */
export const followListedSeries = (): unknown => Runtime.current.get(SeriesRecords);
