import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { byKey, type Keyed } from '../change.ts';
import type { Answer, Failure, RemoteLoading, SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

type SimpleFetchEntry = SliceEntry<CollectionOfRows>;

const initial: Keyed<SimpleFetchEntry> = {};
const at = byKey<SimpleFetchEntry>();

export const simpleFetchReducer = createReducer(initial, {
  SIMPLE_FETCH_REMOTE_LOADING: at(({ isRemoteLoading }: RemoteLoading) => ({ isRemoteLoading })),
  SIMPLE_FETCH_REMOTE_SUCCESS: at(({ isRemoteLoading, data }: RemoteLoading & Answer<CollectionOfRows>) => ({
    isRemoteLoading,
    data,
    error: undefined,
  })),
  SIMPLE_FETCH_REMOTE_ERROR: at(({ isRemoteLoading, error }: RemoteLoading & Failure) => ({ isRemoteLoading, error })),
  SIMPLE_FETCH_RESET: () => initial,
});
