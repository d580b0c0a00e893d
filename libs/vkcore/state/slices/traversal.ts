/*
 * Tracks the download of each object type in an entry of its own. Loading actions may come without
 * a percentage, which then stays out of the update, so that it can't erase the progress reached.
 * The check is against undefined because 0 is a valid percentage. Success stores the final
 * percentage and clears the error, while failure clears the percentage.
 */
import { atKey, type Keyed, patch } from '../change.ts';
import type { Failure, Loading } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Progress of downloading one object type for offline use. */
export interface TraversalEntry {
  readonly isLoading?: boolean;
  readonly success?: boolean;
  readonly error?: string | undefined;
  /** The part of the whole download that this type has completed, from 0 to 1. */
  readonly percentage?: number | undefined;
}

interface Finished extends Loading {
  readonly success: boolean;
}

const initial: Keyed<TraversalEntry> = {};
/**
 * Finds the entry by the action's `entity`, not by `key` as the other slices do.
 */
const updateEntry = <Action>(valuesOf: (action: Action) => TraversalEntry) => atKey('entity', patch(valuesOf));

export const traversalReducer = createReducer(initial, {
  TRAVERSAL_ENTITY_LOADING: updateEntry(({ isLoading, percentage }: Loading & Pick<TraversalEntry, 'percentage'>) => ({
    isLoading,
    ...(percentage !== undefined && { percentage }),
  })),
  TRAVERSAL_ENTITY_SUCCESS: updateEntry(
    ({ isLoading, success, percentage }: Finished & { readonly percentage: number }) => ({
      isLoading,
      success,
      percentage,
      error: undefined,
    }),
  ),
  TRAVERSAL_ENTITY_ERROR: updateEntry(({ isLoading, success, error }: Finished & Failure) => ({
    isLoading,
    success,
    error,
    percentage: undefined,
  })),
});
