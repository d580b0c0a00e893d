/*
 * Keeps saved searches and their fetch status per key. A local fetch starts with a fresh entry,
 * and so does its failure, while success and the remote stages go through `updateEntry`. Success
 * sets `error` to undefined, so that an earlier failure doesn't outlast the new answer.
 */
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
const updateEntry = byKey<SavedSearchEntry>();
/**
 * Builds the entry without looking at the previous one, so earlier data disappears when a local
 * fetch starts or fails. The values of `stageIn` are spread last and win over `entryOf`.
 */
const replaceEntry = <Action>(entryOf: (action: Action) => SavedSearchEntry) =>
  atKey('key', (_previous: SavedSearchEntry | undefined, action: Action) => ({
    ...entryOf(action),
    ...stageIn(action),
  }));

export const savedSearchReducer = createReducer(initial, {
  FETCH_SAVED_SEARCHES_LOADING: replaceEntry(({ isLoading }: Loading) => ({ isLoading })),
  FETCH_SAVED_SEARCHES_SUCCESS: updateEntry(({ isLoading, data }: Loading & Answer<readonly SavedSearch[]>) => ({
    isLoading,
    data,
    error: undefined,
  })),
  FETCH_SAVED_SEARCHES_ERROR: replaceEntry(({ isLoading, error }: Loading & Failure) => ({ isLoading, error })),
  FETCH_SAVED_SEARCHES_REMOTE_LOADING: updateEntry(phases.remoteLoading),
  FETCH_SAVED_SEARCHES_REMOTE_SUCCESS: updateEntry(phases.remoteSuccess),
  FETCH_SAVED_SEARCHES_REMOTE_ERROR: updateEntry(phases.remoteFailure),
});
