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

/** Leaves out the records of colleagues. Ignored for object types without this attribute. */
export const ownRecords = { id: 'RecordSet', operator: 'equals', value: 'RECORDS_RESOURCE' };

/** Calls to log are appointments with their own query, which the search service doesn't know. */
const callsToLog = { useElastic: false, query: { name: ['defaultCTL'] } };

export function requestFor(objectName: string, { queryId, searchText, sort }: ListChoice): actions.RouteDef {
  const elastic = { ...(queryId && { queryId }), ...(searchText && { searchText }), ...(sort && { sort: [sort] }) };
  if (queryId) return { objectName, elastic };
  return { objectName, elastic, ...(objectName === 'callsToLog' ? callsToLog : { useElastic: true }) };
}

/**
 * Returns a request for the phone's own records. The phone can only evaluate some conditions of saved searches, such as
 * a status. As most of these searches are about the user's own records, so is the list, unless the user searches for a
 * text.
 */
export function localRequestFor(objectName: string, { queryId, searchText, sort }: ListChoice): actions.RouteDef {
  const request = requestFor(objectName, { searchText, sort });
  const elastic = { ...request.elastic, ...(queryId && { filterId: queryId }) };
  const query = { name: ['default'], dynamicParams: [ownRecords] };
  return { ...request, elastic, ...(!searchText && !request.query && { query }), useElastic: false, local: true };
}
