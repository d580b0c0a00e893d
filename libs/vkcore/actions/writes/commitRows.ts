/*
 * Saves a batch in three passes: the before-save scripts row by row, one save for all rows, then
 * the success reports and after-save scripts. A failure in the first two passes is shown under the
 * shared `key` and also rejects the returned promise.
 */
import { Constants } from '../../constants/index.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { logObjectUsage } from '../usage.ts';
import { showFailure, withHandledRejection } from './failures.ts';
import { commitLoading, commitSuccess } from './rowActions.ts';
import { runAfterSave, runBeforeSave, saveRows } from './scriptedSave.ts';

/**
 * Saves several records together, running the scripts of each record's type before and after. The state shows the last
 * one.
 */
export const commitRows = (
  key: string,
  request: { readonly objectName: string },
  rows: readonly Row[],
): FunctionAction<Promise<readonly Row[]>> =>
  withHandledRejection(async (dispatch) => {
    const getEventDetails = (row: Row) => ({ key, row, resource: row._getResourceName(), request });
    const resource = getResourceNameToUse(request.objectName);
    // Names the step in the logged message: '_commitRows action Error: ' while scripts run,
    // '_commitRow action Error: ' from the save on.
    let task = '_commitRows';
    try {
      for (const row of rows) {
        // Runs in sequence before anything is saved: if the script for row 2 of 3 rejects, row 3
        // is skipped and no row is saved.
        await runBeforeSave(getEventDetails(row), 'commitRows - Error while running scripts for beforeSave');
        dispatch(commitLoading(key, true));
      }
      task = '_commitRow';
      const saved = await saveRows(rows);
      for (const row of saved) {
        dispatch(logObjectUsage(resource, Constants.EDIT_VEIW, UsageAction.UPDATE));
        dispatch(commitSuccess(key, row));
      }
      void dispatch(processPendingTransactionQ());
      // Not awaited, so callers get the saved rows before these scripts finish.
      for (const row of saved) void runAfterSave(getEventDetails(row));
      return saved;
    } catch (error) {
      dispatch(showFailure(key, `${task} action Error: `, error));
      throw error;
    }
  });
