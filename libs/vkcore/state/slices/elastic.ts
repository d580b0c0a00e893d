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
const member = inMember(initial);
const entities = <Action>(valuesOf: (action: Action) => Entities) => member('entities', patch(valuesOf));

export const elasticReducer = createReducer(initial, {
  ELASTIC_ENTITIES_LOADING: entities(phases.loading),
  ELASTIC_ENTITIES_SUCCESS: entities(phases.success),
  ELASTIC_ENTITIES_ERROR: entities(phases.failure),
  ELASTIC_ENTITIES_RESET: () => initial,
});
