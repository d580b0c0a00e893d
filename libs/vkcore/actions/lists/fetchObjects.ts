/*
 * Starts lists in three ways: from device and server, only from the business objects, or from the
 * search service with the business objects as a fallback. Each way numbers the request and reports
 * through `listPhases`. `fetchRecords` does the most: it also remembers the request for later
 * pages, logs the usage, prefetches LOV data and starts the queue of pending transactions. Demo
 * mode replaces its device read with a search of the stored records and leaves out the server.
 */
import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { setElasticServerAvailable } from '../../definition/searchAvailability.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { countSavedSearchAccess } from '../../usage/savedSearchUse.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { readDeviceThenServer, readRemote } from '../answers.ts';
import { LovPrefetcher } from '../lov/lovPrefetcher.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { logObjectUsage } from '../usage.ts';
import { rememberRequest } from './lastRequests.ts';
import { listPhases } from './listActions.ts';
import { type ListQuery, resolveListQuery } from './listQuery.ts';
import { prepareServerRead, readBusinessObjects, readByBroker, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, LIST_VIEW, FETCH_LIMIT } = Constants;

/** Finds the records of demo mode. Those that the user created come first. */
async function findInDemo({ objectName, elastic }: RouteDef): Promise<CollectionOfRows> {
  const query = { searchText: elastic?.searchText ?? '', resources: [objectName], limit: FETCH_LIMIT };
  const page = await new DataManager().searchStoredRecords(query);
  const rankOwnRecord = (row: Row) => Number(isLocalPrimaryKey(row.getPrimaryKeyValue()));
  // The rank is 1 for the user's own records and 0 for others. The sort is descending and stable,
  // so each group keeps its order: A, B, C, D with the ranks 0, 1, 0, 1 become B, D, A, C.
  page.setRows(page.rows.toSorted((one, other) => rankOwnRecord(other) - rankOwnRecord(one)));
  return page;
}

/**
 * `void` drops the promise on purpose: no list waits for this data.
 */
const prefetchListLovs = ({ objectName }: RouteDef) =>
  void LovPrefetcher.fetchLovDataForShapeType(objectName, LIST_VIEW, { objectName });

/** Fetches a page of a list or of a saved search. Resolves when the requests have started. */
export const fetchRecords =
  (key: string, route: RouteDef): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    // Numbered once, so that the phases, the remembered request and both reads have the same
    // number.
    const request = addRequestNumber(route);
    setElasticServerAvailable();
    const isDemo = isInDemoMode();
    // The request's own flag wins even if it's false. The one in `elastic` counts only if the
    // first is null or undefined. Demo mode and `request.local` take precedence over both.
    const isDirect = request.directRemote ?? request.elastic?.directRemote;
    // Done before the read starts, so a next page that is requested during loading can already
    // continue this request.
    dispatch(rememberRequest(key, request));
    const answer = dispatch(
      readDeviceThenServer({
        phases: listPhases(key, request),
        readLocal: async () => (isDemo ? findInDemo(request) : readPage(await resolveListQuery(request), local)),
        prepareRemote: prepareServerRead(request, (query) => readPage(query, remote)),
        only: isDemo || request.local ? 'local' : isDirect ? 'remote' : undefined,
      }),
    );
    dispatch(logObjectUsage(request.objectName, LIST_VIEW, UsageAction.READ));
    prefetchListLovs(request);
    // Only in demo mode does the returned promise wait for the records. Otherwise the function
    // goes on and resolves without `answer`.
    if (isDemo) return answer;
    if (request.elastic?.queryId) countSavedSearchAccess(request.objectName, request.elastic.queryId);
    void dispatch(processPendingTransactionQ());
  };

/** Like `fetchRecords`, but always requests the default page size from the search service. */
export const fetchObjects = (key: string, request: RouteDef): FunctionAction<Promise<void>> =>
  fetchRecords(key, request.useElastic ? { ...request, limit: FETCH_LIMIT } : request);

/** Reads a list only from the server, from the business objects. */
export const fetchObjectsRemote =
  (key: string, request: RouteDef): FunctionAction<Promise<void>> =>
  (dispatch) => {
    const sentRequest = addRequestNumber(request);
    // Looks only at the request's own flag, unlike `fetchRecords`, which also considers the one in
    // `elastic`.
    if (sentRequest.directRemote) prefetchListLovs(sentRequest);
    return dispatch(
      readRemote(
        listPhases(key, sentRequest),
        prepareServerRead(sentRequest, (query) => readBusinessObjects(query, remote)),
      ),
    );
  };

/**
 * Reads a list only from the server, from the search service. If that fails, the business objects provide the list, and
 * the returned promise still rejects.
 */
export const fetchElasticObjectsRemote =
  (key: string, request: RouteDef): FunctionAction<Promise<CollectionOfRows | undefined>> =>
  async (dispatch) => {
    // The fixed options come after the spread, so they replace a limit or a `useElastic` that the
    // caller set.
    const sentRequest = addRequestNumber({ ...request, useElastic: true, limit: FETCH_LIMIT });
    // Keeps the promise of the search itself, without the fallback. It stays undefined if `read`
    // is never called, and the action then resolves with undefined.
    let search: Promise<CollectionOfRows> | undefined;
    const read = (query: ListQuery) => {
      search = readByBroker(query, remote);
      // `catch` makes a new promise, which gives the fallback's rows to the state. `search` itself
      // stays rejected, and that is how the failure still reaches the caller at the end.
      return search.catch(() => readBusinessObjects(query, remote));
    };
    await dispatch(readRemote(listPhases(key, sentRequest), prepareServerRead(sentRequest, read)));
    return search;
  };
