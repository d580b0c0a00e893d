/*
 * Keeps the rows, actions and saved searches of each search, with its fetch status, per key. Every
 * handler goes through `updateEntry`, which wraps the merge in `ignoreOutdated`. Local and remote
 * success store the same results, and the remote one also marks them as coming from the server. A
 * local failure clears rows and actions, and so does the action that sets `hasSearched`, but
 * neither mentions saved searches.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { atKey, type Keyed, patch } from '../change.ts';
import {
  type Failure,
  ignoreOutdated,
  type Loading,
  phasesOf,
  type RemoteLoading,
  type SliceEntry,
} from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Results of a search: records, actions and saved searches. */
interface SearchResults {
  readonly data: CollectionOfRows;
  readonly actions?: readonly unknown[] | undefined;
  readonly savedSearches?: readonly unknown[] | undefined;
}

/**
 * Leaves out `data` from the results, because it is required there, while an entry can be without
 * rows before an answer or after a failure.
 */
export interface SearchEntry extends SliceEntry<CollectionOfRows>, Omit<SearchResults, 'data'> {
  readonly hasSearched?: boolean;
}

const initial: Keyed<SearchEntry> = {};
const phases = phasesOf<CollectionOfRows>();
const updateEntry = <Action>(valuesOf: (action: Action) => SearchEntry) =>
  atKey('key', ignoreOutdated(patch(valuesOf)));

/**
 * Names the optional members even if the answer lacks them, so undefined overwrites the values of
 * the previous search.
 */
const resultsOf = ({ data, actions, savedSearches }: SearchResults) => ({
  data,
  actions,
  savedSearches,
  error: undefined,
});

export const searchObjectsReducer = createReducer(initial, {
  SEARCH_OBJECTS_LOADING: updateEntry(phases.loading),
  SEARCH_OBJECTS_SUCCESS: updateEntry((action: SearchResults & Loading) => ({
    ...resultsOf(action),
    isLoading: action.isLoading,
  })),
  SEARCH_OBJECTS_ERROR: updateEntry(({ isLoading, error }: Loading & Failure) => ({
    isLoading,
    data: undefined,
    actions: undefined,
    error,
  })),
  SEARCH_OBJECTS_REMOTE_LOADING: updateEntry(phases.remoteLoading),
  SEARCH_OBJECTS_REMOTE_SUCCESS: updateEntry((action: SearchResults & Loading & RemoteLoading) => ({
    ...resultsOf(action),
    isLoading: action.isLoading,
    isRemoteLoading: action.isRemoteLoading,
    isFromServer: true,
  })),
  SEARCH_OBJECTS_REMOTE_ERROR: updateEntry(phases.remoteFailure),
  SEARCH_OBJECTS_HAS_SEARCHED: updateEntry(({ hasSearched }: { readonly hasSearched: boolean }) => ({
    hasSearched,
    data: undefined,
    actions: undefined,
    error: undefined,
  })),
});
