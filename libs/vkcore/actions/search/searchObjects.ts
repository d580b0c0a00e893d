import { Constants } from '../../constants/index.ts';
import { DataBroker } from '../../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../../data/broker/dataBrokerRequest.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { searchRecords } from '../../data/recordServices.ts';
import { setElasticServerAvailable } from '../../definition/searchAvailability.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { mergePage } from '../../state/mergePage.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { readDeviceThenServer } from '../answers.ts';
import { resolveListQuery } from '../lists/listQuery.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { toServerValues } from '../requests/serverValues.ts';
import { logObjectUsage } from '../usage.ts';
import { searchPhases } from './searchActions.ts';

export interface SearchOptions {
  readonly searchText: string;
  /** If missing or empty, all types that can be searched together are searched. */
  readonly resourceNames?: readonly string[] | null | undefined;
  readonly limit?: number;
}

/** Resolves the queries in the screen's request that filter the records. Undefined when searching several types. */
async function resolveConditions(request: RouteDef | undefined, resources: readonly string[]) {
  const [objectName, ...others] = resources;
  if (!request || !objectName || others.length > 0) return undefined;
  return resolveListQuery({ ...request, objectName, elastic: { ...request.elastic, searchText: undefined } });
}

/**
 * Adds the server's results below the device's results, because the user may be about to tap one of those. Records
 * found by both are replaced in place.
 */
function addServerResults(shown: CollectionOfRows | undefined, found: CollectionOfRows): CollectionOfRows {
  const { rows, ...properties } = found;
  const merged = Object.assign(mergePage(shown, found).clone(), properties);
  const total = found.hasMore ? (found.totalResults ?? 0) : 0;
  merged.setTotalResults(Math.max(total, merged.rows.length));
  return merged;
}

/** Searches records by a text, with the best matches first. Resolves when the device has answered. */
export const searchObjects =
  (
    key: string,
    request: RouteDef | null | undefined,
    { searchText, resourceNames, limit = Constants.FETCH_LIMIT }: SearchOptions,
  ): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    setElasticServerAvailable();
    const resources = resourceNames ?? [];
    const [resource] = resources.length === 1 ? resources : [];
    const sentRequest = addRequestNumber({ ...request, objectName: request?.objectName ?? resource ?? '' });
    const getConditions = () => resolveConditions(request ?? undefined, resources);
    const phases = searchPhases(key, sentRequest);
    let isShown = false;
    const showServerResults = (found: CollectionOfRows) =>
      phases.remote.success(isShown ? addServerResults(getState().search[key]?.data, found) : found);
    const answer = dispatch(
      readDeviceThenServer({
        phases: { ...phases, remote: { ...phases.remote, success: showServerResults } },
        readLocal: async () => {
          const { queryNames, queryValues, orderBy, sort } = (await getConditions()) ?? {};
          const query = { searchText, resources, queryNames, queryValues, orderBy, limit, sort };
          const found = await new DataManager().searchStoredRecords(query);
          isShown = true;
          return found;
        },
        only: request?.local ? 'local' : undefined,
        prepareRemote: async () => {
          const { queryNames, queryValues: values, orderBy, sort } = (await getConditions()) ?? {};
          const queryValues = values && (await toServerValues(values));
          if (values && !queryValues) return undefined;
          return () =>
            DataBroker.getInstance().searchObjects(
              Object.assign(new DataBrokerRequest(), {
                queryNames,
                queryValues,
                orderBy,
                elasticSort: searchRecords.current ? request?.elastic?.sort : sort,
                useElastic: request?.useElastic ?? true,
                searchDefinition: { searchText, resourceNames: resources, limit },
              }),
            );
        },
      }),
    );
    const usage = resource ? UsageAction.SEARCH : UsageAction.GLOBAL;
    dispatch(logObjectUsage(resource, Constants.LIST_VIEW, usage));
    return answer;
  };
