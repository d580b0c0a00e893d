import type { Selector } from '../store/selectors.ts';
import type { SortCriterion } from '../store/sorting.ts';
import { parseCondition } from './conditions.ts';

/** What a URL asks of a collection. */
export interface NormalizedQuery {
  /** None when every resource is asked for. */
  readonly searchCriteria?: Selector | undefined;
  readonly sort?: readonly SortCriterion[] | undefined;
  readonly offset: number;
  /** Below 0 for no limit. */
  readonly limit: number;
}

export interface QueryHandler {
  normalizeQueryParameter(url: string): NormalizedQuery;
}

/** Parameters that don't choose among the resources. */
const harmless = ['offset', 'limit', 'orderBy', 'onlyData', 'fields', 'expand', 'totalResults', 'links'];

const numberOr = (text: string | null, fallback: number) =>
  text && Number.isFinite(Number(text)) ? Number(text) : fallback;

const readOrder = (text: string): SortCriterion[] =>
  text.split(',').map((part) => {
    const [field = '', direction = 'asc'] = part.trim().split(':');
    return { [`value.${field}`]: direction };
  });

/** Understands `q=Name LIKE 'A%' and City='Cork'`, `orderBy`, `offset` and `limit`. */
export const corvaneRestQueryHandler: QueryHandler = {
  normalizeQueryParameter(url) {
    const query = new URL(url, 'http://localhost').searchParams;
    const [condition, order] = [query.get('q'), query.get('orderBy')];
    const isSearch = [...query.keys()].some((name) => !harmless.includes(name));
    // A condition that can't be read counts as a search that nothing answers.
    const searchCriteria = condition ? parseCondition(condition) : undefined;
    return {
      ...(isSearch && { searchCriteria: searchCriteria ?? { $or: [] } }),
      ...(order && { sort: readOrder(order) }),
      offset: numberOr(query.get('offset'), 0),
      limit: numberOr(query.get('limit'), -1),
    };
  },
};
