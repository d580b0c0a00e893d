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
interface Findings {
  readonly data: CollectionOfRows;
  readonly actions?: readonly unknown[] | undefined;
  readonly savedSearches?: readonly unknown[] | undefined;
}

export interface SearchEntry extends SliceEntry<CollectionOfRows>, Omit<Findings, 'data'> {
  readonly hasSearched?: boolean;
}

const initial: Keyed<SearchEntry> = {};
const phases = phasesOf<CollectionOfRows>();
const at = <Action>(valuesOf: (action: Action) => SearchEntry) => atKey('key', ignoreOutdated(patch(valuesOf)));

const findings = ({ data, actions, savedSearches }: Findings) => ({ data, actions, savedSearches, error: undefined });

export const searchObjectsReducer = createReducer(initial, {
  SEARCH_OBJECTS_LOADING: at(phases.loading),
  SEARCH_OBJECTS_SUCCESS: at((found: Findings & Loading) => ({ ...findings(found), isLoading: found.isLoading })),
  SEARCH_OBJECTS_ERROR: at(({ isLoading, error }: Loading & Failure) => ({
    isLoading,
    data: undefined,
    actions: undefined,
    error,
  })),
  SEARCH_OBJECTS_REMOTE_LOADING: at(phases.remoteLoading),
  SEARCH_OBJECTS_REMOTE_SUCCESS: at((found: Findings & Loading & RemoteLoading) => ({
    ...findings(found),
    isLoading: found.isLoading,
    isRemoteLoading: found.isRemoteLoading,
    isFromServer: true,
  })),
  SEARCH_OBJECTS_REMOTE_ERROR: at(phases.remoteFailure),
  SEARCH_OBJECTS_HAS_SEARCHED: at(({ hasSearched }: { readonly hasSearched: boolean }) => ({
    hasSearched,
    data: undefined,
    actions: undefined,
    error: undefined,
  })),
});
