import { atKey, inMember, type Keyed, patch } from '../change.ts';
import type { Answer, Failure, RemoteLoading, SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

export interface FeedAnswer {
  readonly items: readonly unknown[];
  readonly hasMore?: boolean;
  readonly totalResults?: number;
}

/**
 * Has no `isLoading`, because feeds have only remote phases.
 */
interface Feed extends Omit<SliceEntry<FeedAnswer>, 'isLoading'> {
  /** The last answer without a search filter. Kept if a later request fails. */
  readonly unfiltered?: FeedAnswer;
}

interface FeedSuccess extends Answer<FeedAnswer> {
  readonly isFiltered: boolean;
}

/** Planned and past activities of a record. */
export interface RecordFeeds {
  readonly todo?: Feed;
  readonly history?: Feed;
}

const initial: Keyed<RecordFeeds> = {};

/**
 * Creates the three handlers for one feed. A success always sets `data`, but sets `unfiltered`
 * only if no filter was used: spreading `false` adds no field. After an unfiltered answer with 10
 * items and a filtered one with 2, `data` has the 2 and `unfiltered` still the 10.
 */
function feed(name: keyof RecordFeeds) {
  const updateFeed = <Action>(valuesOf: (action: Action) => Feed) =>
    atKey('key', inMember<RecordFeeds>({})(name, patch(valuesOf)));
  return {
    loading: updateFeed(({ isRemoteLoading }: RemoteLoading) => ({ isRemoteLoading })),
    success: updateFeed(({ data, isFiltered }: FeedSuccess) => ({
      isRemoteLoading: false,
      data,
      error: undefined,
      ...(!isFiltered && { unfiltered: data }),
    })),
    failure: updateFeed(({ error }: Failure) => ({ isRemoteLoading: false, error })),
  };
}

const todo = feed('todo');
const history = feed('history');

export const fetchFeedsReducer = createReducer(initial, {
  FETCH_FEEDS_TODO_REMOTE_LOADING: todo.loading,
  FETCH_FEEDS_TODO_REMOTE_SUCCESS: todo.success,
  FETCH_FEEDS_TODO_REMOTE_ERROR: todo.failure,
  FETCH_FEEDS_HISTORY_REMOTE_LOADING: history.loading,
  FETCH_FEEDS_HISTORY_REMOTE_SUCCESS: history.success,
  FETCH_FEEDS_HISTORY_REMOTE_ERROR: history.failure,
});
