import type { actions } from 'vkcore';
import type { Sort } from './listSort.ts';

/** The user's selection of records. */
export interface ListChoice {
  /** ID of the saved search. Undefined for object types without saved searches. */
  readonly queryId?: string | undefined;
  readonly searchText?: string | undefined;
  /** Undefined uses the default order of the saved search or the object type. */
  readonly sort?: Sort | undefined;
  /** True if the user has chosen `sort`. It then also applies after a reconnect. */
  readonly isSortChosen?: boolean;
}

/** Calls to log are appointments with their own query, which the search service doesn't know. */
const callsToLog = { useElastic: false, query: { name: ['defaultCTL'] } };

export function requestFor(objectName: string, { queryId, searchText, sort }: ListChoice): actions.RouteDef {
  const elastic = { ...(queryId && { queryId }), ...(searchText && { searchText }), ...(sort && { sort: [sort] }) };
  if (queryId) return { objectName, elastic };
  return { objectName, elastic, ...(objectName === 'callsToLog' ? callsToLog : { useElastic: true }) };
}
