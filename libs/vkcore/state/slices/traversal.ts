import { atKey, type Keyed, patch } from '../change.ts';
import type { Failure, Loading } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Progress of downloading one object type for offline use. */
export interface TraversalEntry {
  readonly isLoading?: boolean;
  readonly success?: boolean;
  readonly error?: string | undefined;
  /** The type's part of the whole run, or the finished portion of that part. */
  readonly percentage?: number | undefined;
}

interface Ended extends Loading {
  readonly success: boolean;
}

const initial: Keyed<TraversalEntry> = {};
const at = <Action>(valuesOf: (action: Action) => TraversalEntry) => atKey('entity', patch(valuesOf));

export const traversalReducer = createReducer(initial, {
  TRAVERSAL_ENTITY_LOADING: at(({ isLoading, percentage }: Loading & Pick<TraversalEntry, 'percentage'>) => ({
    isLoading,
    ...(percentage !== undefined && { percentage }),
  })),
  TRAVERSAL_ENTITY_SUCCESS: at(({ isLoading, success, percentage }: Ended & { readonly percentage: number }) => ({
    isLoading,
    success,
    percentage,
    error: undefined,
  })),
  TRAVERSAL_ENTITY_ERROR: at(({ isLoading, success, error }: Ended & Failure) => ({
    isLoading,
    success,
    error,
    percentage: undefined,
  })),
});
