import type { Selector } from '../store/selectors.ts';
import type { SortCriterion } from '../store/sorting.ts';
import { parseCondition } from './conditions.ts';

/** The query of a collection's URL. */
export interface NormalizedQuery {
  /** Undefined if the URL requests all resources. */
  readonly searchCriteria?: Selector | undefined;
  /** True if only the server can evaluate the search. */
  readonly isUnsupported?: boolean;
  readonly sort?: readonly SortCriterion[] | undefined;
  readonly offset: number;
  /** Negative for no limit. */
  readonly limit: number;
}

export interface QueryHandler {
  normalizeQueryParameter(url: string): NormalizedQuery;
}

const nonFilteringParameters = ['offset', 'limit', 'orderBy', 'onlyData', 'fields', 'expand', 'totalResults', 'links'];

const numberOr = (text: string | null, fallback: number) =>
  text && Number.isFinite(Number(text)) ? Number(text) : fallback;

const readOrder = (text: string): SortCriterion[] =>
  text.split(',').map((part) => {
    const [field = '', direction = 'asc'] = part.trim().split(':');
    return { [`value.${field}`]: direction };
  });

/** Supports `q=Name LIKE 'A%' and City='Cork'`, `orderBy`, `offset` and `limit`. */
export const corvaneRestQueryHandler: QueryHandler = {
  normalizeQueryParameter(url) {
    const query = new URL(url, 'http://localhost').searchParams;
    const [condition, order] = [query.get('q'), query.get('orderBy')];
    const isSearch = [...query.keys()].some((name) => !nonFilteringParameters.includes(name));
    const searchCriteria = condition ? parseCondition(condition) : undefined;
    return {
      ...(isSearch && (searchCriteria ? { searchCriteria } : { searchCriteria: { $or: [] }, isUnsupported: true })),
      ...(order && { sort: readOrder(order) }),
      offset: numberOr(query.get('offset'), 0),
      limit: numberOr(query.get('limit'), -1),
    };
  },
};
