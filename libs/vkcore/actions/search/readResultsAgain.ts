import { forgetDeleted } from '../../data/manager/forgetDeleted.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { searchObjectsSuccess } from './searchActions.ts';

/**
 * Reads results from the server that only the device has found. Shows the changes of other users, and removes the
 * records that they have deleted. Never rejects.
 */
export const readResultsAgain =
  (key: string, rows: readonly Row[]): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const deletedKeys = await forgetDeleted(rows);
    const { data, actions, savedSearches } = getState().search[key] ?? {};
    const remaining = data?.rows.filter((row) => !deletedKeys.has(row.getUniqueKey())) ?? [];
    if (!data || remaining.length === data.rows.length) return;
    const page = Object.assign(data.clone(), { rows: remaining });
    if (data.totalResults !== undefined) page.totalResults = data.totalResults - data.rows.length + remaining.length;
    dispatch(searchObjectsSuccess(key, page, actions, savedSearches));
  };
