import { log, type model, offline, Runtime, state, util } from 'vkcore';
import { isAppReady } from '../../navigation/arrival.ts';
import { followSent } from '../../shell/followSent.ts';
import { findServerKey, isRecordKey, type RecordKey } from './sentRecords.ts';

const activityTypes: readonly string[] = ['appointments', 'activities'];

/** Whether the record is a series, or was one before the user's changes. */
export const isSeries = (row: model.Row): boolean =>
  [row.get('RecurRecType'), row.getSnapshot(0)?.RecurRecType].includes('S');

/**
 * Reads the appointments of series again after the series were changed or deleted. The server then replaces its
 * appointments, and the device would otherwise show the old ones offline.
 */
class SeriesUpdates {
  /** Keys of series with changes that the server may not know yet. */
  readonly #outdated = new Set<RecordKey>();

  constructor({ ended }: Runtime) {
    const unsubscribe = state.follow(
      ({ ptq }) => ptq.transactions?.data,
      (queue = []) => {
        for (const { objectType, primaryKey, row } of queue)
          if (activityTypes.includes(objectType) && row && isSeries(row) && isRecordKey(primaryKey))
            this.#outdated.add(primaryKey);
      },
    );
    const endSent = followSent(() => void this.#read());
    ended.addEventListener('abort', () => {
      unsubscribe();
      endSent();
    });
  }

  note(series: unknown): void {
    if (!isRecordKey(series)) return;
    this.#outdated.add(series);
    void this.#read();
  }

  async #read(): Promise<void> {
    const queue = state.store.getState().ptq.transactions?.data ?? [];
    for (const key of this.#outdated) {
      if (util.Utility.isOffline() || !isAppReady()) return;
      if (queue.some(({ primaryKey }) => util.isSameKey(primaryKey, key))) continue;
      this.#outdated.delete(key);
      try {
        const serverKey = await findServerKey(key);
        if (serverKey !== undefined) await offline.readMatching('appointments', 'RecurSeriesId', String(serverKey));
      } catch (error) {
        // The next sent change tries again.
        this.#outdated.add(key);
        log.VKCoreLogger.getLogger().warn('Failed to read the appointments of a series: ', error);
        return;
      }
    }
  }
}

/** Starts to follow the changes of series that were pending. */
export const followSeriesUpdates = (): unknown => Runtime.current.get(SeriesUpdates);

/** Call this when the server has changed or deleted a series. */
export const noteSeries = (key: unknown): void => Runtime.current.get(SeriesUpdates).note(key);
