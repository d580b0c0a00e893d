import { atKey, byKey, type Keyed, stageIn } from '../change.ts';
import { type Answer, type Failure, type Loading, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

export interface SavedSearch {
  readonly id: string;
  readonly name: string;
  readonly default: boolean;
  readonly sort?: unknown;
}

type SavedSearchEntry = SliceEntry<readonly SavedSearch[]>;

const initial: Keyed<SavedSearchEntry> = {};
const phases = phasesOf<readonly SavedSearch[]>();
const at = byKey<SavedSearchEntry>();
const replaceAt = <Action>(entryOf: (action: Action) => SavedSearchEntry) =>
  atKey('key', (_held: SavedSearchEntry | undefined, action: Action) => ({ ...entryOf(action), ...stageIn(action) }));

export const savedSearchReducer = createReducer(initial, {
  FETCH_SAVED_SEARCHES_LOADING: replaceAt(({ isLoading }: Loading) => ({ isLoading })),
  FETCH_SAVED_SEARCHES_SUCCESS: at(({ isLoading, data }: Loading & Answer<readonly SavedSearch[]>) => ({
    isLoading,
    data,
    error: undefined,
  })),
  FETCH_SAVED_SEARCHES_ERROR: replaceAt(({ isLoading, error }: Loading & Failure) => ({ isLoading, error })),
  FETCH_SAVED_SEARCHES_REMOTE_LOADING: at(phases.remoteLoading),
  FETCH_SAVED_SEARCHES_REMOTE_SUCCESS: at(phases.remoteSuccess),
  FETCH_SAVED_SEARCHES_REMOTE_ERROR: at(phases.remoteFailure),
});
