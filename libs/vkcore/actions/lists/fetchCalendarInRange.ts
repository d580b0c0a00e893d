import { Constants } from '../../constants/index.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { fetchRecords } from './fetchObjects.ts';
import { mergingPhases } from './listActions.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareServerRead, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Position of the range's records in the list. */
type RangeMode = 'append' | 'prepend';

/**
 * Adds the records of another date range to a list. Records that are in both are placed with the new ones. The list
 * gets the `source` and `hasMore` of the range.
 */
export function joinRange(
  current: CollectionOfRows | undefined,
  range: CollectionOfRows,
  mode: RangeMode,
  /** Unique keys of the records that an earlier answer added for this range. */
  replacedKeys: ReadonlySet<string> = new Set(),
): CollectionOfRows {
  if (!current) return range;
  const rangeRows = range.rows;
  const movedKeys = new Set([...replacedKeys, ...rangeRows.map((row) => row.getUniqueKey())]);
  const others = current.rows.filter((row) => !movedKeys.has(row.getUniqueKey()));
  const { source, isCachedAnswer, hasMore } = range;
  const joined = Object.assign(current.clone(), { source, isCachedAnswer, hasMore });
  joined.setRows(mode === 'append' ? [...others, ...rangeRows] : [...rangeRows, ...others]);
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
    const sentRequest = addRequestNumber(request);
    // Records that the device's answer added for this range. The server's answer replaces them.
    let addedByDevice: ReadonlySet<string> = new Set();
    const join = (range: CollectionOfRows) => {
      const existing = getState().list[key]?.data;
      const existingKeys = new Set(existing?.rows.map((row) => row.getUniqueKey()));
      const joined = joinRange(existing, range, mode, addedByDevice);
      const rangeKeys = range.rows.map((row) => row.getUniqueKey());
      addedByDevice = new Set(rangeKeys.filter((each) => !existingKeys.has(each)));
      return joined;
    };
    return dispatch(
      readDeviceThenServer({
        phases: mergingPhases(key, sentRequest, join),
        readLocal: async () => readPage(await resolveListQuery(sentRequest), local),
        prepareRemote: prepareServerRead(sentRequest, (query) => readPage(query, remote)),
      }),
    );
  };
