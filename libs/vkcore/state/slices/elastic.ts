/*
 * Stores the fetch status and the names of the searchable resources in the single member
 * `entities`, which exists from the start, so readers needn't check for it.
 */
import { inMember, patch } from '../change.ts';
import { phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

type Entities = SliceEntry<readonly string[]>;

export interface ElasticState {
  /** Resources that the search service can search. */
  readonly entities: Entities;
}

const initial: ElasticState = { entities: {} };
const phases = phasesOf<readonly string[]>();
const updateMember = inMember(initial);
const updateEntities = <Action>(valuesOf: (action: Action) => Entities) => updateMember('entities', patch(valuesOf));

export const elasticReducer = createReducer(initial, {
  ELASTIC_ENTITIES_LOADING: updateEntities(phases.loading),
  ELASTIC_ENTITIES_SUCCESS: updateEntities(phases.success),
  ELASTIC_ENTITIES_ERROR: updateEntities(phases.failure),
  // Drops names, loading flag and error together by going back to the starting state.
  ELASTIC_ENTITIES_RESET: () => initial,
});
