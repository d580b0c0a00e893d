import { Constants } from '../../constants/index.ts';
import type { StoredListener } from '../../data/writes/sendRows.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { fetchDetailSuccess } from '../records/detailActions.ts';
import { logObjectUsage } from '../usage.ts';
import { showFailure, withHandledRejection } from './failures.ts';
import { commitLoading, commitSuccess } from './rowActions.ts';
import { isUnsaved, runAfterSave, runBeforeSave, type SaveOptions, saveRow } from './scriptedSave.ts';
import { changeShownRows, type ShownPlace } from './shownRows.ts';

/**
 * Updates the record on other screens that the user can return to, which have their own copy of it. They show the saved
 * values immediately, even if it takes long to read the record again. `keys` are the unique keys that the record has
 * had.
 */
const updateOtherScreens =
  (saved: Row, keys: ReadonlySet<string>): FunctionAction<void> =>
  (dispatch, getState) => {
    const { viewType } = saved.getDefinition();
    for (const [stateId, entry] of Object.entries(getState().detail)) {
      const page = entry?.data;
      const existing = page?.rows.find((row) => keys.has(row.getUniqueKey()));
      if (!page || !existing || existing === saved || existing.getDefinition().viewType !== viewType) continue;
      // Keep unsaved changes. They'll be saved from their own screen.
      if (Object.keys(existing.getChanges()).length > 0) continue;
      const updatedRow = saved.copy();
      // Use the snapshot, because the user may have continued editing during the save.
      updatedRow.setCurrentValues(copyValues(saved.getSnapshot() ?? {}));
      updatedRow.setIsFavorite(existing.isFavorite());
      const updatedPage = page.clone();
      updatedPage.setRows(page.rows.map((row) => (row === existing ? updatedRow : row)));
      dispatch(fetchDetailSuccess(stateId, updatedPage));
    }
  };

/** Options of a screen for saving a record. */
export interface CommitRequest extends ShownPlace, SaveOptions {
  /** True to update the record in the place where the screen shows its records. */
  readonly autoRefresh?: boolean | undefined;
  /** True to remove the record from that place. */
  readonly removeRow?: boolean | undefined;
}

/**
 * Saves a record, running the company's scripts before and after, and returns it with the scripts' changes. Rejects if
 * the save fails or a script stops it. `onStored` is called when the device has stored the change, which can be long
 * before the server answers.
 */
export const commitRow = (
  key: string,
  request: CommitRequest,
  row: Row,
  onStored?: StoredListener,
): FunctionAction<Promise<Row>> =>
  withHandledRejection(async (dispatch) => {
    const { objectName, autoRefresh, removeRow } = request;
    const resource = getResourceNameToUse(objectName);
    const eventDetails = { key, row, resource, request };
    const keyBefore = row.getUniqueKey();
    dispatch(commitLoading(key, true));
    try {
      const wasUnsaved = isUnsaved(row);
      await runBeforeSave(eventDetails);
      const { saved, wasNew, wasUnchanged } = await saveRow(row, request, onStored);
      // An earlier tap has already saved the record. Running the scripts again would duplicate the records that they
      // create.
      const isRepeated = wasUnsaved && wasUnchanged;
      const usage = wasNew ? UsageAction.CREATE : UsageAction.UPDATE;
      if (!isRepeated) dispatch(logObjectUsage(resource, Constants.EDIT_VEIW, usage));
      dispatch(commitSuccess(key, saved));
      if (!wasNew) dispatch(updateOtherScreens(saved, new Set([keyBefore, saved.getUniqueKey()])));
      void dispatch(processPendingTransactionQ());

      const final = isRepeated ? saved : await runAfterSave({ ...eventDetails, row: saved });
      // The screen may have received the server's answer in the meantime, with another row for the same record.
      const recordKeys = new Set([keyBefore, ...[row, saved, final].map((each) => each.getUniqueKey())]);
      const replacement = removeRow ? [] : [final];
      if (autoRefresh) {
        const replaceRecord = (rows: readonly Row[]) =>
          rows.flatMap((each) => (recordKeys.has(each.getUniqueKey()) ? replacement : each));
        dispatch(changeShownRows(key, request, replaceRecord, keyBefore));
      }
      return final;
    } catch (error) {
      // If the user has gone back in the meantime, the previous screen shows the rejected values. Restore the last
      // saved ones there.
      if (!row.isNewRow()) dispatch(updateOtherScreens(row, new Set([keyBefore, row.getUniqueKey()])));
      dispatch(showFailure(key, '_commitRow action Error: ', error));
      throw error;
    }
  });
