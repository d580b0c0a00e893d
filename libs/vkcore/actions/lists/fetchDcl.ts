/*
 * Reads the records that a field offers as choices and puts them into the list with the caller's
 * key, by way of `readDeviceThenServer`. One factory makes both exported actions: its flag decides
 * whether the answer starts the list or is merged into the rows it has. Both sources go through
 * `readChoices`, which picks between the field's own address and the normal list of the object.
 */
import { Constants } from '../../constants/index.ts';
import { type ChoiceField, findChoicesAddress } from '../../data/lov/findChoicesAddress.ts';
import type { DataSource } from '../../data/manager/dataProviderChooser.ts';
import { fetchChoicePage } from '../../data/manager/fetchPage.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { mergePage } from '../../state/mergePage.ts';
import type { FunctionAction } from '../../state/store.ts';
import type { RecordValues } from '../../util/values.ts';
import { readDeviceThenServer } from '../answers.ts';
import { getNextPage } from '../requests/nextOffset.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { listPhases, mergingPhases } from './listActions.ts';
import { type ListQuery, resolveListQuery } from './listQuery.ts';
import { prepareServerRead, readPage, readUntilNewRecords } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, LIST_VIEW, FETCH_LIMIT } = Constants;

/**
 * `shown` has the rows that the list had when the request started, and is undefined for a first
 * page.
 */
async function readChoices(
  query: ListQuery,
  field: ChoiceField,
  source: DataSource,
  shown?: CollectionOfRows,
): Promise<CollectionOfRows> {
  const { resource, queryNames, queryValues } = query;
  const url = await findChoicesAddress(resource, field);
  // Without an address, the normal list page is read with the same query, and `field` has no
  // further influence on the result.
  if (!url) return readPage(query, source, shown);
  // The offset and limit come from `readUntilNewRecords` and not from `query`, so that it can ask
  // for further pages with the same callback.
  return readUntilNewRecords(query, shown, ({ offset, limit }) =>
    fetchChoicePage({ resource, viewType: LIST_VIEW, source, url, queryNames, queryValues, offset, limit }),
  );
}

const fetchChoices =
  (isNextPage: boolean) =>
  (
    key: string,
    { objectName }: Pick<RouteDef, 'objectName'>,
    fieldName: string | undefined,
    row: Row | undefined,
    childRow: RecordValues | undefined,
    searchText: string | undefined,
  ): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    const field = { name: fieldName, row, childRow };
    // A function, because the list can change while a request runs. The merge calls it again to
    // get the rows of that moment, whereas `shown` keeps those from the start.
    const current = () => getState().list[key]?.data;
    const shown = isNextPage ? current() : undefined;
    // The device and the server have separate offsets. `offset` goes into the sent request, and
    // `storedOffset` replaces it only for the read on the device.
    const { offset, storedOffset } = getNextPage(shown, FETCH_LIMIT);
    const sentRequest = { ...addRequestNumber({ objectName, elastic: { searchText } }), offset };
    return dispatch(
      readDeviceThenServer({
        phases: isNextPage
          ? mergingPhases(key, sentRequest, (page) => mergePage(current(), page))
          : listPhases(key, sentRequest),
        readLocal: async () =>
          readChoices(await resolveListQuery({ ...sentRequest, offset: storedOffset }), field, local, shown),
        prepareRemote: prepareServerRead(sentRequest, (query) => readChoices(query, field, remote, shown)),
        isNextPage,
      }),
    );
  };

/** Fetches the records that the user can choose from in a field. They depend on the record that has the field. */
export const fetchDcl = fetchChoices(false);

/** Fetches the next page of these records, and adds it. */
export const fetchNextDcl = fetchChoices(true);
