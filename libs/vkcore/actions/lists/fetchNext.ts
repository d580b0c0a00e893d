import { Constants } from '../../constants/index.ts';
import { mergePage } from '../../state/mergePage.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { getNextPage } from '../requests/nextOffset.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { continueRequest } from './lastRequests.ts';
import { joiningPhases } from './listActions.ts';
import { resolveListQuery } from './listQuery.ts';
import { prepareOn, readPage } from './readPage.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/**
 * Fetches the next page of a list, and adds it. Options that the request doesn't set are taken from the list's last
 * request.
 */
export const fetchNext =
  (key: string, request: RouteDef, search?: { readonly searchText?: string }): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    const { searchText } = search ?? {};
    const wanted = searchText ? { ...request, elastic: { ...request.elastic, searchText } } : request;
    const sent = continueRequest(key, addRequestNumber(wanted));
    const pageSize = sent.limit ?? Constants.FETCH_LIMIT;
    const current = getState().list[key]?.data;
    const { offset, keptOffset } = getNextPage(current, pageSize);
    const next = { ...sent, offset };
    return dispatch(
      readDeviceThenServer({
        phases: joiningPhases(key, next, (page) => mergePage(getState().list[key]?.data, page)),
        readLocal: async () => readPage(await resolveListQuery({ ...next, offset: keptOffset }), local, current),
        prepareRemote: prepareOn(next, (query) => readPage(query, remote, current)),
        isNextPage: true,
      }),
    );
  };
