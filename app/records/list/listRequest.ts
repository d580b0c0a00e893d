import type { actions } from 'vkcore';
import type { Sort } from './listSort.ts';

/** What the user has chosen to see. */
export interface ListChoice {
  /** The saved search. Undefined for an object that has none. */
  readonly queryId?: string | undefined;
  readonly searchText?: string | undefined;
  /** Undefined leaves the order to the saved search, or to the object. */
  readonly sort?: Sort | undefined;
}

/** Calls to log are appointments that a query of their own finds, which the search service does not know. */
const callsToLog = { useElastic: false, query: { name: ['defaultCTL'] } };

export function requestFor(objectName: string, { queryId, searchText, sort }: ListChoice): actions.RouteDef {
  const elastic = { ...(queryId && { queryId }), ...(searchText && { searchText }), ...(sort && { sort: [sort] }) };
  if (queryId) return { objectName, elastic };
  return { objectName, elastic, ...(objectName === 'callsToLog' ? callsToLog : { useElastic: true }) };
}
