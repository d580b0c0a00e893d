/*
 * Keeps one entry of rows for each list, under the action's `key`, and passes it through the local
 * and remote phases of a fetch. Successful answers also record the search text that they were
 * fetched for, in the same update as the rows, so the two can't get out of step.
 */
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

interface ListAnswer extends Answer<CollectionOfRows> {
  readonly searchText?: string | undefined;
}

const initial: Keyed<ListEntry> = {};
const phases = phasesOf<CollectionOfRows>();
/**
 * `ignoreOutdated` is applied inside `atKey`, so it compares an answer with its own list's entry,
 * and requests for different lists don't affect each other.
 */
const updateEntry = <Action>(valuesOf: (action: Action) => ListEntry) => atKey('key', ignoreOutdated(patch(valuesOf)));

export const fetchObjectsReducer = createReducer(initial, {
  FETCH_OBJECTS_LOADING: updateEntry(phases.loading),
  FETCH_OBJECTS_SUCCESS: updateEntry((answer: ListAnswer) => ({
    ...phases.success(answer),
    searchText: answer.searchText,
  })),
  FETCH_OBJECTS_ERROR: updateEntry(phases.failureWithoutData),
  FETCH_OBJECTS_REMOTE_LOADING: updateEntry(phases.remoteLoading),
  FETCH_OBJECTS_REMOTE_SUCCESS: updateEntry((answer: ListAnswer & Loading & RemoteLoading) => ({
    ...phases.remoteSuccess(answer),
    searchText: answer.searchText,
  })),
  FETCH_OBJECTS_REMOTE_ERROR: updateEntry(phases.remoteFailure),
});
