/*
 * Subscribes to the saved searches of several types in the store, then requests them, and passes
 * the results to a listener. Each usable answer is forwarded under its type, while failures are
 * logged and remembered for the final signal. The caller must pass at least one type, because the
 * end is reported only when a type answers.
 */
import { actions, log, state } from 'vkcore';
import type { SavedSearch } from '../../records/list/savedSearches.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import type { NearbyType } from './locatedRecords.ts';

export interface SavedSearchListener {
  /** Called when the saved searches of a type arrive, and again for newer ones. */
  onSearches(type: NearbyType, searches: readonly SavedSearch[]): void;
  /** Called when all types have answered or failed. */
  onEnd(hasFailed: boolean): void;
}

/** Fetches the saved searches of several types. */
export function fetchSavedSearchLists(
  visit: ScreenVisit,
  available: readonly (readonly [NearbyType, unknown])[],
  { onSearches, onEnd }: SavedSearchListener,
): void {
  const types = available.map(([type]) => type);
  const unansweredTypes = new Set(types);
  let hasFailed = false;
  const keyOf = (type: NearbyType) => `${visit.stateId}-${type}`;
  for (const type of types) {
    visit.follow(
      ({ savedSearch }) => savedSearch[keyOf(type)],
      (entry) => {
        const { data = [], error } = entry ?? {};
        const verdict = verdictOf({ ...entry, data: { rows: data } });
        if (verdict === 'waiting') return;
        if (verdict === 'failed' || verdict === 'unknown') {
          log.VKCoreLogger.getLogger().error(`aroundMe:_savedSearchSubscriptionForObject ${type}: `, error);
          hasFailed = true;
        } else {
          onSearches(type, data);
        }
        // delete returns true only for a type's first answer, so later updates still reach
        // onSearches but can't call onEnd again. With two types, the second one to answer triggers
        // it.
        if (unansweredTypes.delete(type) && unansweredTypes.size === 0) onEnd(hasFailed);
      },
    );
  }
  for (const type of types) {
    void state.store.dispatch(actions.fetchSavedSearches(keyOf(type), { objectName: type }));
  }
}
