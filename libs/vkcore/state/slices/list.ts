import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { atKey, type Keyed, patch } from '../change.ts';
import {
  type Answer,
  ignoreOutdated,
  type Loading,
  phasesOf,
  type RemoteLoading,
  type SliceEntry,
} from '../fetching.ts';
import { createReducer } from '../reducer.ts';

export interface ListEntry extends SliceEntry<CollectionOfRows> {
  /** The search text that `data` belongs to. Screens ignore answers to an earlier text. */
  readonly searchText?: string | undefined;
}

interface Found extends Answer<CollectionOfRows> {
  readonly searchText?: string | undefined;
}

const initial: Keyed<ListEntry> = {};
const phases = phasesOf<CollectionOfRows>();
const at = <Action>(valuesOf: (action: Action) => ListEntry) => atKey('key', ignoreOutdated(patch(valuesOf)));

export const fetchObjectsReducer = createReducer(initial, {
  FETCH_OBJECTS_LOADING: at(phases.loading),
  FETCH_OBJECTS_SUCCESS: at((found: Found) => ({ ...phases.success(found), searchText: found.searchText })),
  FETCH_OBJECTS_ERROR: at(phases.failureWithoutData),
  FETCH_OBJECTS_REMOTE_LOADING: at(phases.remoteLoading),
  FETCH_OBJECTS_REMOTE_SUCCESS: at((found: Found & Loading & RemoteLoading) => ({
    ...phases.remoteSuccess(found),
    searchText: found.searchText,
  })),
  FETCH_OBJECTS_REMOTE_ERROR: at(phases.remoteFailure),
});
