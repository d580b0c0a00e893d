import { Constants } from '../../constants/index.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { fetchRecords } from './fetchObjects.ts';
import { joiningPhases } from './listActions.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareOn, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Position of the range's records in the list. */
type RangeMode = 'append' | 'prepend';

/**
 * Adds the records of another date range to a list, which takes over the range's source and `hasMore`. Records that are
 * in both are placed with the new ones.
 */
export function joinRange(
  current: CollectionOfRows | undefined,
  range: CollectionOfRows,
  mode: RangeMode,
  /** Unique keys of the records that an earlier answer added for this range. */
  before: ReadonlySet<string> = new Set(),
): CollectionOfRows {
  if (!current) return range;
  const found = range.getRows();
  const known = new Set([...before, ...found.map((row) => row.getUniqueKey())]);
  const others = current.getRows().filter((row) => !known.has(row.getUniqueKey()));
  const { source, isCachedAnswer, hasMore } = range;
  const joined = Object.assign(current.clone(), { source, isCachedAnswer, hasMore });
  joined.setRows(mode === 'append' ? [...others, ...found] : [...found, ...others]);
  return joined;
}

/**
 * Fetches the appointments of a range of days into a list that has all days fetched so far. Without a mode, the list
 * starts over. The dates must already be part of the request's conditions.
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
    const sent = addRequestNumber(request);
    // Records that the device's answer added for this range. The server's answer replaces them.
    let ofDevice: ReadonlySet<string> = new Set();
    const join = (range: CollectionOfRows) => {
      const existing = getState().list[key]?.data;
      const others = new Set(existing?.getRows().map((row) => row.getUniqueKey()));
      const joined = joinRange(existing, range, mode, ofDevice);
      const found = range.getRows().map((row) => row.getUniqueKey());
      ofDevice = new Set(found.filter((each) => !others.has(each)));
      return joined;
    };
    return dispatch(
      readDeviceThenServer({
        phases: joiningPhases(key, sent, join),
        readLocal: async () => readPage(await resolveListQuery(sent), local),
        prepareRemote: prepareOn(sent, (query) => readPage(query, remote)),
      }),
    );
  };
