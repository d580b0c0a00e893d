/*
 * Loads the records of one card through `readDeviceThenServer` and wraps them in a card object
 * before they reach the state. Both reads resolve the same request, and both success phases are
 * replaced by versions that call `toCard`, so the state gets the same shape from either source.
 * The loading and failure phases stay as they are.
 */
import { Constants } from '../../constants/index.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareServerRead, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Updates the rows of a card after one of them was written. */
export const fetchHomePageCardDataSuccess = (resource: string, data: CollectionOfRows, _request?: RouteDef) =>
  ({ type: ActionTypes.FETCH_HOME_PAGE_CARD_DATA_SUCCESS, key: resource, data }) as const;

/** Fetches the records of a card on the home page. The state stores them by object type, not by screen. */
export const fetchHomePageCard =
  (_key: string, route: RouteDef, cardSetting: unknown): FunctionAction<Promise<void>> =>
  (dispatch) => {
    // Only the request uses the converted name. The phases below keep `route.objectName`, so the
    // card is found under the name that the caller passed.
    const request = { ...route, objectName: getResourceNameToUse(route.objectName) };
    const savedSearchRun = Boolean(request.elastic?.queryId);
    // `totalCount` counts the rows of this answer, not all matching records: a page of 5 rows
    // gives 5, even if more exist.
    const toCard = (rows: CollectionOfRows) => ({ rows, totalCount: rows.rows.length, cardSetting, savedSearchRun });
    const phases = phasesAt('FETCH_HOME_PAGE_CARD', { key: route.objectName });
    return dispatch(
      readDeviceThenServer({
        phases: {
          local: { ...phases.local, success: (rows) => phases.local.success(toCard(rows)) },
          remote: { ...phases.remote, success: (rows) => phases.remote.success(toCard(rows)) },
        },
        readLocal: async () => readPage(await resolveListQuery(request), local),
        prepareRemote: prepareServerRead(request, (query) => readPage(query, remote)),
      }),
    );
  };
