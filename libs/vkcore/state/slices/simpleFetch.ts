/*
 * Keeps the rows of remote fetches per key, using only the remote loading flag. Success clears the
 * error. Failure sets the flag and the error but leaves `data` out, so it doesn't clear earlier
 * rows.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { byKey, type Keyed } from '../change.ts';
import type { Answer, Failure, RemoteLoading, SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

type SimpleFetchEntry = SliceEntry<CollectionOfRows>;

const initial: Keyed<SimpleFetchEntry> = {};
const updateEntry = byKey<SimpleFetchEntry>();

export const simpleFetchReducer = createReducer(initial, {
  SIMPLE_FETCH_REMOTE_LOADING: updateEntry(({ isRemoteLoading }: RemoteLoading) => ({ isRemoteLoading })),
  SIMPLE_FETCH_REMOTE_SUCCESS: updateEntry(({ isRemoteLoading, data }: RemoteLoading & Answer<CollectionOfRows>) => ({
    isRemoteLoading,
    data,
    error: undefined,
  })),
  SIMPLE_FETCH_REMOTE_ERROR: updateEntry(({ isRemoteLoading, error }: RemoteLoading & Failure) => ({
    isRemoteLoading,
    error,
  })),
  // Forgets the entries of all keys. Returning the same `initial` object each time means that a
  // repeated reset changes nothing.
  SIMPLE_FETCH_RESET: () => initial,
});
