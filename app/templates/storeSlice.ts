import type { model, state } from 'vkcore';
import { isValues, type Values } from './record.ts';

/** What the store knows of a fetch. */
type Slice = Pick<state.SliceEntry<unknown>, 'stage' | 'data' | 'error'>;

type Loading = 'isLoading' | 'isRemoteLoading';

const hasRows = (data: unknown): data is Pick<model.CollectionOfRows, 'rows'> =>
  isValues(data) && 'rows' in data && Array.isArray(data.rows);

export const getCollectionOfRows = (data: unknown): readonly model.Row[] => (hasRows(data) ? data.rows : []);

/** The recommendation service's answer has its entries deep inside. */
export function findRecommendations(data: unknown): readonly Values[] | undefined {
  const answer = isValues(data) && isValues(data.data) ? data.data.Recommendation : undefined;
  if (!isValues(answer)) return undefined;
  return Array.isArray(answer.nodes) ? answer.nodes : [];
}

/** What a screen can show of a fetch: the rows, or what it waits for. Throws what the fetch failed with. */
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
