/*
 * Loads the page that follows the current rows of a list and merges it into them. The order of the
 * steps matters: the request gets its number, then the missing options from the list's last
 * request, and only then an offset, which depends on the resulting page size. `fetchRecords` is
 * what remembers that last request.
 */
import { Constants } from '../../constants/index.ts';
import { mergePage } from '../../state/mergePage.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { getNextPage } from '../requests/nextOffset.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { continueRequest } from './lastRequests.ts';
import { mergingPhases } from './listActions.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareServerRead, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/**
 * Fetches the next page of a list, and adds it. Options that the request doesn't set are taken from the list's last
 * request.
 */
export const fetchNext =
  (key: string, request: RouteDef, search?: { readonly searchText?: string }): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    const { searchText } = search ?? {};
    // A separate search text replaces the one in the request, and the other `elastic` options
    // stay. An empty text counts as none.
    const searchRequest = searchText ? { ...request, elastic: { ...request.elastic, searchText } } : request;
    const sentRequest = continueRequest(key, addRequestNumber(searchRequest));
    // Taken from the continued request: if the list was loaded with a limit of 10 and this request
    // sets none, the offsets are computed for pages of 10.
    const pageSize = sentRequest.limit ?? Constants.FETCH_LIMIT;
    // These rows determine the offsets. The merge reads the state again, so it also keeps rows
    // that arrive in the meantime.
    const current = getState().list[key]?.data;
    const { offset, storedOffset } = getNextPage(current, pageSize);
    const nextRequest = { ...sentRequest, offset };
    return dispatch(
      readDeviceThenServer({
        phases: mergingPhases(key, nextRequest, (page) => mergePage(getState().list[key]?.data, page)),
        readLocal: async () =>
          readPage(await resolveListQuery({ ...nextRequest, offset: storedOffset }), local, current),
        prepareRemote: prepareServerRead(nextRequest, (query) => readPage(query, remote, current)),
        isNextPage: true,
      }),
    );
  };
