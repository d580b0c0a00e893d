import { changeAt, type Keyed } from '../change.ts';
import { createReducer } from '../reducer.ts';

/** How far the offline priming of one type of record is. */
export interface TraversalEntry {
  readonly isLoading?: boolean;
  readonly success?: boolean;
  readonly error?: string;
  /** The type's share of the whole run. */
  readonly percentage?: number;
}

interface OfEntity {
  readonly entity: string;
  readonly isLoading: boolean;
}

const initial: Keyed<TraversalEntry> = {};

export const traversalReducer = createReducer(initial, {
  TRAVERSAL_ENTITY_LOADING: (state, { entity, isLoading }: OfEntity) => changeAt(state, entity, { isLoading }),
  TRAVERSAL_ENTITY_SUCCESS: (
    state,
    { entity, isLoading, success, percentage }: OfEntity & { readonly success: boolean; readonly percentage: number },
  ) => changeAt(state, entity, { isLoading, success, percentage }),
  TRAVERSAL_ENTITY_ERROR: (
    state,
    { entity, isLoading, success, error }: OfEntity & { readonly success: boolean; readonly error: string },
  ) => changeAt(state, entity, { isLoading, success, error }),
});
