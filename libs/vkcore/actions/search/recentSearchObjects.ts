/*
 * Fills a search's place in the state with recently opened records from the data manager, then
 * checks them against the server in the background. The request number ties the two steps
 * together.
 */
import { DataManager } from '../../data/manager/dataManager.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { FunctionAction } from '../../state/store.ts';
import { endServerLoading, readOnce } from '../answers.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import { readResultsAgain } from './readResultsAgain.ts';
import { searchObjectsSuccess, searchPhases } from './searchActions.ts';

/**
 * Shows recently opened records, of one type or of all, in place of search results. Then reads them again, because other
 * users may have changed or deleted them.
 */
export const recentSearchObjects =
  (key: string, request?: { readonly objectName: string } | null): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    // An empty name stands for all types and is turned into undefined for the manager below.
    const sentRequest = addRequestNumber({ objectName: request?.objectName ?? '' });
    const phases = searchPhases(key, sentRequest);
    const manager = new DataManager();
    const success = (page: CollectionOfRows) =>
      searchObjectsSuccess(key, page, manager.getRecentAction(), manager.getRecentSavedSearch(), sentRequest);
    const read = async () =>
      (await manager.getRecentSearches(sentRequest.objectName || undefined)) ?? new CollectionOfRows();
    await dispatch(readOnce({ ...phases.local, success }, read));
    // No server answer follows for this request, so the loading state for the server is ended
    // here.
    dispatch(endServerLoading(phases));
    const { data, id } = getState().search[key] ?? {};
    // Another search may have taken over the key during the read. Its number differs, and its rows
    // are then left alone.
    if (data && id === sentRequest.id && !isOffline()) void dispatch(readResultsAgain(key, data.rows));
  };
