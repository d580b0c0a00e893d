import { Constants } from '../../constants/index.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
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

/**
 * The held records with those of a further range, what answered for that range, and whether it has more. A record that
 * lies in both stands with the new ones.
 */
export function joinRange(
  held: CollectionOfRows | undefined,
  range: CollectionOfRows,
  mode: RangeMode,
  /** What was shown of the range before, by the unique keys of the records. */
  before: ReadonlySet<string> = new Set(),
): CollectionOfRows {
  if (!held) return range;
  const found = range.getRows();
  const known = new Set([...before, ...found.map((row) => row.getUniqueKey())]);
  const others = held.getRows().filter((row) => !known.has(row.getUniqueKey()));
  const { source, isKeptAnswer, hasMore } = range;
  const joined = Object.assign(held.clone(), { source, isKeptAnswer, hasMore });
  joined.setRows(mode === 'append' ? [...others, ...found] : [...found, ...others]);
  return joined;
}

/**
 * Fetches the appointments of some days into a list that holds all days fetched so far; without a mode it starts over. The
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
    // What the device still had of the range, and the server has no longer, goes with the server's answer.
    let ofDevice: ReadonlySet<string> = new Set();
    const join = (range: CollectionOfRows) => {
      const held = getState().list[key]?.data;
      const others = new Set(held?.getRows().map((row) => row.getUniqueKey()));
      const joined = joinRange(held, range, mode, ofDevice);
      const found = range.getRows().map((row) => row.getUniqueKey());
      ofDevice = new Set(found.filter((each) => !others.has(each)));
      return joined;
    };
    return dispatch(
      readInTurn({
        phases: joiningPhases(key, sent, join),
        readLocal: async () => readPage(await resolveListQuery(sent), local),
        prepareRemote: prepareOn(sent, (query) => readPage(query, remote)),
      }),
    );
  };
