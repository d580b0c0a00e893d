import { Constants } from '../../constants/index.ts';
import { DataBroker } from '../../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../../data/broker/dataBrokerRequest.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { searchRecords } from '../../data/recordServices.ts';
import { setElasticServerAvailable } from '../../definition/searchAvailability.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { nameRecord } from '../../offline/deletedRecords.ts';
import { indexLag, type NewRecord } from '../../offline/newRecords.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { groupBy } from '../../util/groupBy.ts';
import { isComplete, readDeviceThenServer } from '../answers.ts';
import { resolveListQuery } from '../lists/listQuery.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { toServerValues } from '../requests/serverValues.ts';
import { logObjectUsage } from '../usage.ts';
import { readResultsAgain } from './readResultsAgain.ts';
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
 * Returns a function that tells whether the search service may not know a record yet, because the user has just created
 * it.
 */
async function findNewRecords(): Promise<(row: Row) => boolean> {
  const created = await withRecordsOr<readonly NewRecord[]>([], (manager) => manager.getCreatedRecords());
  const newRecords = new Set(
    created
      .filter(({ savedAt }) => Date.now() - savedAt < indexLag)
      .map(({ objectType, primaryKey }) => nameRecord(objectType, primaryKey)),
  );
  return (row) => newRecords.has(nameRecord(row._getResourceName(), row.getPrimaryKeyValue()));
}

/**
 * Adds the server's results below the device's results, because the user may be about to tap one of those. Records
 * found by both are replaced in place. Records that the server should have found are removed: other users have deleted
 * them, or changed them so that they no longer match. The answer already contains those with pending changes.
 */
async function addServerResults(stored: CollectionOfRows, found: CollectionOfRows): Promise<CollectionOfRows> {
  const isNew = await findNewRecords();
  const foundRows = new Map(found.rows.map((row) => [row.getUniqueKey(), row]));
  const remaining = stored.rows.filter(
    (row) => foundRows.has(row.getUniqueKey()) || !isComplete(found, row) || isNew(row),
  );
  const rows = [...new Map([...remaining, ...found.rows].map((row) => [row.getUniqueKey(), row])).values()];
  const total = found.hasMore ? (found.totalResults ?? 0) : 0;
  return Object.assign(found.clone(), { rows, totalResults: Math.max(total, rows.length) });
}

/** Maximum number of records of each type that are read again if the server may not have returned them all. */
const readAgainPerType = 5;

/** Returns the best results of each type that are missing in the server's answer. */
function findUncertain(stored: CollectionOfRows, found: CollectionOfRows): readonly Row[] {
  const foundKeys = new Set(found.rows.map((row) => row.getUniqueKey()));
  const groups = groupBy(stored.rows, (row) => row._getResourceName());
  return [...groups.values()].flatMap((rows) =>
    rows.slice(0, readAgainPerType).filter((row) => !foundKeys.has(row.getUniqueKey()) && !isComplete(found, row)),
  );
}

/** Searches records by a text, with the best matches first. Resolves when the device has answered. */
export const searchObjects =
  (
    key: string,
    request: RouteDef | null | undefined,
    { searchText, resourceNames, limit = Constants.FETCH_LIMIT }: SearchOptions,
  ): FunctionAction<Promise<void>> =>
  (dispatch) => {
    setElasticServerAvailable();
    const resources = resourceNames ?? [];
    const [resource] = resources.length === 1 ? resources : [];
    const sentRequest = addRequestNumber({ ...request, objectName: request?.objectName ?? resource ?? '' });
    const getConditions = () => resolveConditions(request ?? undefined, resources);
    const phases = searchPhases(key, sentRequest);
    let stored: CollectionOfRows | undefined;
    const answer = dispatch(
      readDeviceThenServer({
        phases,
        readLocal: async () => {
          const { queryNames, queryValues, orderBy, sort } = (await getConditions()) ?? {};
          const query = { searchText, resources, queryNames, queryValues, orderBy, limit, sort };
          stored = await new DataManager().searchStoredRecords(query);
          return stored;
        },
        only: request?.local ? 'local' : undefined,
        prepareRemote: async () => {
          const { queryNames, queryValues: values, orderBy, sort } = (await getConditions()) ?? {};
          const queryValues = values && (await toServerValues(values));
          if (values && !queryValues) return undefined;
          return async () => {
            const found = await DataBroker.getInstance().searchObjects(
              Object.assign(new DataBrokerRequest(), {
                queryNames,
                queryValues,
                orderBy,
                elasticSort: searchRecords.current ? request?.elastic?.sort : sort,
                useElastic: request?.useElastic ?? true,
                searchDefinition: { searchText, resourceNames: resources, limit },
              }),
            );
            if (!stored) return found;
            const uncertain = findUncertain(stored, found);
            if (uncertain.length > 0) void dispatch(readResultsAgain(key, uncertain));
            return addServerResults(stored, found);
          };
        },
      }),
    );
    const usage = resource ? UsageAction.SEARCH : UsageAction.GLOBAL;
    dispatch(logObjectUsage(resource, Constants.LIST_VIEW, usage));
    return answer;
  };
