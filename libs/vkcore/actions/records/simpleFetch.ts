/*
 * Reads one page of records from the server and reports progress to the store as loading, success
 * or error actions under the caller's key. The thunk first resolves the query values, then logs
 * usage and starts loading lists of values, and only then checks whether the device is online. The
 * page goes both into the success action and back to the caller, and a failure is both dispatched
 * and rethrown.
 */
import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import { type FunctionAction, store } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { LovPrefetcher } from '../lov/lovPrefetcher.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { getQueryNames } from '../requests/selectedQueries.ts';
import { logObjectUsage } from '../usage.ts';
import { resolveDetailValues } from './detailQuery.ts';

export const simpleFetchRemoteLoading = (key: string, isRemoteLoading: boolean, request: RouteDef) =>
  ({ type: ActionTypes.SIMPLE_FETCH_REMOTE_LOADING, key, isRemoteLoading, request }) as const;

export const simpleFetchRemoteSuccess = (
  key: string,
  isRemoteLoading: boolean,
  data: CollectionOfRows,
  request: RouteDef,
) => ({ type: ActionTypes.SIMPLE_FETCH_REMOTE_SUCCESS, key, isRemoteLoading, data, request }) as const;

export const simpleFetchRemoteError = (key: string, isRemoteLoading: boolean, error: string, request: RouteDef) =>
  ({ type: ActionTypes.SIMPLE_FETCH_REMOTE_ERROR, key, isRemoteLoading, error, request }) as const;

export const simpleFetchReset = () => ({ type: ActionTypes.SIMPLE_FETCH_RESET }) as const;

/**
 * Reads records only from the server, into the state and for the caller. Undefined when offline. Rejects if it fails.
 */
export const simpleFetchRemote =
  (key: string, route: RouteDef): FunctionAction<Promise<CollectionOfRows | undefined>> =>
  async (dispatch) => {
    // The resolved name replaces the requested one in a copy, so the query, the usage log and the
    // request inside each dispatched action agree on it.
    const request = { ...route, objectName: getResourceNameToUse(route.objectName) };
    // These defaults replace only undefined, so a limit of 0 is passed on as 0, whereas an empty
    // type also falls back to the detail view below.
    const { objectName, type, orderBy, offset = 0, limit = Constants.FETCH_LIMIT } = request;
    const view = type || Constants.DETAIL_VIEW;
    // Isn't awaited, so the records don't wait for the lists of values. Without a page, or with an
    // empty one, row is undefined.
    const prefetch = (page?: CollectionOfRows) =>
      void LovPrefetcher.fetchLovDataForShapeType(objectName, Constants.DETAIL_VIEW, {
        objectName,
        row: page?.rows[0],
      });
    let task = 'simpleFetch';
    try {
      const values = await resolveDetailValues(key, request);
      dispatch(logObjectUsage(objectName, view, UsageAction.READ));
      prefetch();
      // Returns before the loading action, which would otherwise have no success or error action
      // to end it.
      if (isOffline()) return undefined;
      task = 'simpleFetch (fetchObjects)';
      dispatch(simpleFetchRemoteLoading(key, true, request));
      const page = await fetchPage({
        resource: objectName,
        viewType: view,
        source: Constants.DATA_FETCH_SOURCE_REMOTE,
        queryNames: getQueryNames(request),
        queryValues: values,
        orderBy,
        offset,
        limit,
      });
      dispatch(simpleFetchRemoteSuccess(key, false, page, request));
      prefetch(page);
      return page;
    } catch (error) {
      VKCoreLogger.getLogger().error(`Executing doing ${task}`, error);
      // Also reached if the query values can't be resolved, so an error action may come without a
      // loading action before it.
      dispatch(simpleFetchRemoteError(key, false, toError(error).message, request));
      throw error;
    }
  };

/** Like `simpleFetchRemote`, for callers without access to `dispatch`. */
export const simpleFetchDirect = (key: string, request: RouteDef): Promise<CollectionOfRows | undefined> =>
  store.dispatch(simpleFetchRemote(key, request));
