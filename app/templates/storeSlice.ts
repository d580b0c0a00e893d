import type { model, state } from 'vkcore';
import { isValues, type Values } from './record.ts';

/** State of a fetch in the store. */
type Slice = Pick<state.SliceEntry<unknown>, 'stage' | 'data' | 'error'>;

type Loading = 'isLoading' | 'isRemoteLoading';

const hasRows = (data: unknown): data is Pick<model.CollectionOfRows, 'rows'> =>
  isValues(data) && 'rows' in data && Array.isArray(data.rows);

export const getCollectionOfRows = (data: unknown): readonly model.Row[] => (hasRows(data) ? data.rows : []);

/** Returns the entries that are nested in the recommendation service's response. Undefined for other data. */
export function findRecommendations(data: unknown): readonly Values[] | undefined {
  const answer = isValues(data) && isValues(data.data) ? data.data.Recommendation : undefined;
  if (!isValues(answer)) return undefined;
  return Array.isArray(answer.nodes) ? answer.nodes : [];
}

/** Returns the rows that a screen can show, or its loading state. Throws the error of a failed fetch. */
export function handleStateUpdate(slice: Slice | undefined, kind?: 'collection'): readonly model.Row[] | Loading;
export function handleStateUpdate(slice: Slice | undefined, kind: 'recommendations'): readonly Values[] | Loading;
export function handleStateUpdate(slice: Slice | undefined, kind: 'savedSearches'): unknown;
export function handleStateUpdate(slice: Slice | undefined, kind = 'collection'): unknown {
  const { stage = 'asked', data, error } = slice ?? {};
  if (stage === 'failed') throw error;
  if (stage === 'asked') return 'isLoading';
  if (stage === 'device') return 'isRemoteLoading';
  return kind === 'savedSearches' ? data : (findRecommendations(data) ?? getCollectionOfRows(data));
}
