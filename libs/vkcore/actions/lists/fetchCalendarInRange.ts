import { Constants } from '../../constants/index.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { mergePage } from '../../state/mergePage.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readInTurn } from '../answers.ts';
import { toSentRequest } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { fetchRecords } from './fetchObjects.ts';
import { joiningPhases } from './listActions.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareOn, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Where the records of a range go among those held. */
type RangeMode = 'append' | 'prepend';

/** The records of both ranges. One that lies in both stands with the new ones. */
export function prependRange(held: CollectionOfRows | undefined, range: CollectionOfRows): CollectionOfRows {
  if (!held) return range;
  const known = new Set(range.getRows().map((row) => row.getUniqueKey()));
  const joined = held.clone();
  joined.setRows([...range.getRows(), ...held.getRows().filter((row) => !known.has(row.getUniqueKey()))]);
  return joined;
}

/**
 * Fetches the appointments of some days into a list that holds all days fetched so far; without a mode it begins anew. The
 * request already has the days among its conditions.
 */
export const fetchCalendarInRange =
  (
    key: string,
    request: RouteDef,
    _from: string,
    _to: string,
    _unit: string,
    mode: RangeMode | null,
  ): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    if (!mode) return dispatch(fetchRecords(key, request));
    const sent = toSentRequest(request);
    const join = mode === 'append' ? mergePage : prependRange;
    return dispatch(
      readInTurn({
        phases: joiningPhases(key, sent, (range) => join(getState().list[key]?.data, range)),
        readLocal: async () => readPage(await resolveListQuery(sent), local),
        prepareRemote: prepareOn(sent, (query) => readPage(query, remote)),
      }),
    );
  };
