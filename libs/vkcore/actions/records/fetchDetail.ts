/*
 * Loads one record for a detail view, from the device and from the server. Both reads resolve the
 * query values, ask the broker, run the onFetch scripts on the first row, and only then return the
 * page. The server read has two steps: the first prepares the values and returns a function, which
 * does the actual reading. The main thunk also starts side jobs, such as logging the usage and
 * sending pending writes, and its promise doesn't depend on them.
 */
import { Constants } from '../../constants/index.ts';
import { DataBroker } from '../../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../../data/broker/dataBrokerRequest.ts';
import { runScripts } from '../../data/scripts.ts';
import { getPrimaryKeyValueFromRequest } from '../../definition/requestQueries.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { getDetailShapeDef } from '../../definition/shapes.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import type { QueryValues } from '../../util/values.ts';
import { type PrepareRemote, readDeviceThenServer, readRemote } from '../answers.ts';
import { LovPrefetcher } from '../lov/lovPrefetcher.ts';
import { processPendingTransactionQ } from '../queue.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { getQueryNames, toRecordRequest } from '../requests/selectedQueries.ts';
import { toServerValues } from '../requests/serverValues.ts';
import { logObjectUsage, logRecentItem } from '../usage.ts';
import { detailPhases } from './detailActions.ts';
import { resolveDetailValues } from './detailQuery.ts';

const { DETAIL_VIEW } = Constants;

/**
 * The caller doesn't wait for this, so an error is caught and logged here and can't disturb the
 * fetch.
 */
const logOpened =
  (request: RouteDef): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    try {
      // Types whose definition sets `ignoreSmartAccess` don't appear among the recent items.
      if ((await getDetailShapeDef(request.objectName))?.typeDefinition.ignoreSmartAccess) return;
      const key = await getPrimaryKeyValueFromRequest(toRecordRequest(request));
      await dispatch(logRecentItem(request.objectName, key));
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to add a record to the recently opened ones: ', error);
    }
  };

/** Runs the company's scripts on a record before the user sees it. If they fail, the record stays as it is. */
async function runOnFetch(key: string, page: CollectionOfRows, request: RouteDef, action: string): Promise<void> {
  // Only the first row is given to the scripts. An empty page has none and is left alone.
  const [row] = page.rows;
  if (!row) return;
  const logger = VKCoreLogger.getLogger();
  logger.info(`Executing scripts on after ${action}`);
  try {
    // Replaces the row inside the page, so the caller sees the change without a return value. If
    // the scripts throw, the assignment doesn't take place.
    page.rows[0] = await runScripts.current({ key, event: 'onFetch', row, resource: request.objectName, request });
  } catch (error) {
    logger.error(`Executing scripts on after ${action}`, error);
  }
}

async function readRecord(
  key: string,
  request: RouteDef,
  queryValues: QueryValues,
  isLocalRequest: boolean,
): Promise<CollectionOfRows> {
  const { objectName, orderBy, offset = 0 } = request;
  const page = await DataBroker.getInstance().fetchObjects(
    Object.assign(new DataBrokerRequest(), {
      isLocalRequest,
      useElastic: false,
      resourceName: objectName,
      viewType: DETAIL_VIEW,
      queryNames: getQueryNames(request),
      queryValues,
      orderBy,
      offset,
    }),
  );
  // Must end before the next two lines, so that the prefetch and the caller get the row as the
  // scripts left it.
  await runOnFetch(key, page, request, isLocalRequest ? 'fetchDetail' : 'fetchDetailRemote');
  // Not awaited, so it doesn't delay the record. For an empty page, `row` is undefined.
  void LovPrefetcher.fetchLovDataForShapeType(objectName, DETAIL_VIEW, { objectName, row: page.rows[0] });
  return page;
}

const prepareServerRead =
  (key: string, request: RouteDef): PrepareRemote<CollectionOfRows> =>
  async () => {
    const values = await toServerValues(await resolveDetailValues(key, request));
    // If `toServerValues` yields nothing, the result is undefined instead of a read function, and
    // the broker isn't asked.
    return values && (() => readRecord(key, request, values, false));
  };

const withResourceName = (request: RouteDef): RouteDef => ({
  ...request,
  objectName: getResourceNameToUse(request.objectName),
});

/** Fetches one record with all its fields. Resolves when the device has answered. */
export const fetchDetail =
  (key: string, route: RouteDef): FunctionAction<Promise<void>> =>
  (dispatch) => {
    const request = withResourceName(route);
    const { objectName } = request;
    // Started but not awaited, so the jobs below begin while the record is still being read. The
    // promise is returned at the end.
    const answer = dispatch(
      readDeviceThenServer({
        phases: detailPhases(key, request),
        readLocal: async () => readRecord(key, request, await resolveDetailValues(objectName, request), true),
        prepareRemote: prepareServerRead(key, request),
      }),
    );
    dispatch(logObjectUsage(objectName, DETAIL_VIEW, UsageAction.READ));
    if (!request.isForApp) void dispatch(logOpened(request));
    void dispatch(processPendingTransactionQ());
    // The record isn't known yet, so this first prefetch has no row. `readRecord` repeats it with
    // the row that it found.
    void LovPrefetcher.fetchLovDataForShapeType(objectName, DETAIL_VIEW, { objectName });
    return answer;
  };

/** Reads the record only from the server. Resolves when the answer is shown. */
export const fetchDetailRemote =
  (key: string, route: RouteDef): FunctionAction<Promise<void>> =>
  (dispatch) => {
    const request = withResourceName(route);
    // Unlike `fetchDetail`, this neither logs the usage nor sends pending writes.
    return dispatch(readRemote(detailPhases(key, request), prepareServerRead(key, request)));
  };
