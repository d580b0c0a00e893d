/*
 * Reads a page of records for a home page card, from the device and from the server, and gives
 * both results the same shape. `readInTurn` receives a local read and a step that prepares the
 * remote one. Both use a copy of the request with the resolved object name, while the phases keep
 * the name from the caller as their key. After a write, a separate action carries new rows alone,
 * without count or settings.
 */
import { Constants } from '../../../constants/index.ts';
import { getResourceNameToUse } from '../../../definition/resourceNames.ts';
import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import { ActionTypes } from '../../../state/actionTypes.ts';
import type { HomeCardData } from '../../../state/slices/home.ts';
import type { FunctionAction } from '../../../state/store.ts';
import { readInTurn } from '../answers.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareOn, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Gives the rows of a card again after one of them was written. */
export const fetchHomePageCardDataSuccess = (resource: string, data: CollectionOfRows, _request?: RouteDef) =>
  ({ type: ActionTypes.FETCH_HOME_PAGE_CARD_DATA_SUCCESS, key: resource, data }) as const;

/** Fetches the records of a card of the home page. The state keeps them by their type, whichever screen asks. */
export function fetchHomePageCard(
  _key: string,
  request: RouteDef,
  cardSetting: unknown,
): FunctionAction<Promise<void>> {
  // An empty query id counts as no saved search, just like a missing one.
  const savedSearchRun = Boolean(request.elastic?.queryId);
  const toCard = (rows: CollectionOfRows): HomeCardData => ({
    rows,
    totalCount: rows.getRowCount(),
    cardSetting,
    savedSearchRun,
  });
  const named = { ...request, objectName: getResourceNameToUse(request.objectName) };
  const prepare = prepareOn(named, (query) => readPage(query, remote));
  return readInTurn({
    phases: phasesAt('FETCH_HOME_PAGE_CARD', { key: request.objectName }),
    readLocal: async () => toCard(await readPage(await resolveListQuery(named), local)),
    prepareRemote: async () => {
      const read = await prepare();
      // Passes on an empty result of `prepare` as it is, because there is no read to call then.
      return read && (async () => toCard(await read()));
    },
  });
}
