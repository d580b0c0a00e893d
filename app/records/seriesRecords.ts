import { log, type model, offline, Runtime, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { debounce } from '../shell/debounce.ts';
import { isRecordKey } from './saving/sentRecords.ts';

/** In milliseconds. Several lists often contain the same series. */
const pause = 1000;

/** Milliseconds after which a series in a list is read again, since another user may have changed its rule. */
const maxAge = 60_000;

/** Times at which the device last requested the records of series, by key. */
class RequestedSeries {
  readonly times = new Map<string, number>();
}

/**
 * Reads the records of series whose appointments are in a list. Only these records contain the rule, without which
 * users can't edit the whole series offline.
 */
class SeriesRecords {
  readonly #outdated = new Set<string>();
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
    const { times } = Runtime.current.getOfUser(RequestedSeries);
    for (const row of answer.rows) {
      const series = row.get('RecurSeriesId');
      const age = performance.now() - (times.get(String(series)) ?? Number.NEGATIVE_INFINITY);
      if (isRecordKey(series) && age > maxAge) this.#outdated.add(String(series));
    }
    if (this.#outdated.size > 0) this.#readSoon();
  }

  async #read(): Promise<void> {
    if (util.Utility.isOffline() || !isAppReady()) return;
    const { times } = Runtime.current.getOfUser(RequestedSeries);
    const outdated = [...this.#outdated];
    this.#outdated.clear();
    for (const key of outdated) times.set(key, performance.now());
    try {
      await offline.readAgain('appointments', outdated);
    } catch (error) {
      for (const key of outdated) times.delete(key);
      // The next list tries again.
      log.VKCoreLogger.getLogger().warn('Failed to read series of appointments: ', error);
    }
  }
}

/** Starts to follow lists of appointments. */
export const followListedSeries = (): unknown => Runtime.current.get(SeriesRecords);
