import { Constants } from '../../constants/index.ts';
import type { KeptListener } from '../../data/writes/sendRows.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { fetchDetailSuccess } from '../records/detailActions.ts';
import { logObjectUsage } from '../usage.ts';
import { mayBeDropped, showFailure } from './failures.ts';
import { commitLoading, commitSuccess } from './rowActions.ts';
import { isUnsaved, runAfterSave, runBeforeSave, type SaveOptions, saveRow } from './scriptedSave.ts';
import { changeShownRows, type ShownPlace } from './shownRows.ts';

/**
 * A page that the user can go back to holds the record as it was read for it. It shows at once what was saved, however long
 * it takes to read the record again. `keys` are the unique keys that the record has had.
 */
const renewHeldRecord =
  (saved: Row, keys: ReadonlySet<string>): FunctionAction<void> =>
  (dispatch, getState) => {
    const { viewType } = saved.getDefinition();
    for (const [stateId, entry] of Object.entries(getState().detail)) {
      const page = entry?.data;
      const held = page?.rows.find((row) => keys.has(row.getUniqueKey()));
      if (!page || !held || held === saved || held.getDefinition().viewType !== viewType) continue;
      // What is being changed on its page has a save of its own.
      if (Object.keys(held.getChanges()).length > 0) continue;
      const renewed = saved.copy();
      // The form may have been changed further while the save was on its way.
      renewed.setCurrentValues(copyValues(saved.getSnapshot() ?? {}));
      renewed.setIsFavorite(held.isFavorite());
      const next = page.clone();
      next.setRows(page.rows.map((row) => (row === held ? renewed : row)));
      dispatch(fetchDetailSuccess(stateId, next));
    }
  };

/** What a screen says of a save. */
export interface CommitRequest extends ShownPlace, SaveOptions {
  /** Shows the saved record where the screen shows its records. */
  readonly autoRefresh?: boolean | undefined;
  /** Takes it out there. */
  readonly removeRow?: boolean | undefined;
}

/**
 * Saves a record between the company's scripts, and returns it as they leave it. Rejects when the save fails, or a script
 * stops it. `onKept` is called when the device has the change, should the server take longer.
 */
export const commitRow = (
  key: string,
  request: CommitRequest,
  row: Row,
  onKept?: KeptListener,
): FunctionAction<Promise<Row>> =>
  mayBeDropped(async (dispatch) => {
    const { objectName, autoRefresh, removeRow } = request;
    const resource = getResourceNameToUse(objectName);
    const moment = { key, row, resource, request };
    const keyBefore = row.getUniqueKey();
    dispatch(commitLoading(key, true));
    try {
      const wasUnsaved = isUnsaved(row);
      await runBeforeSave(moment);
      const { saved, wasNew, wasUnchanged } = await saveRow(row, request, onKept);
      // A press before this one has saved it: what the scripts make after a save would be made twice.
      const isRepeated = wasUnsaved && wasUnchanged;
      const usage = wasNew ? UsageAction.CREATE : UsageAction.UPDATE;
      if (!isRepeated) dispatch(logObjectUsage(resource, Constants.EDIT_VEIW, usage));
      dispatch(commitSuccess(key, saved));
      if (!wasNew) dispatch(renewHeldRecord(saved, new Set([keyBefore, saved.getUniqueKey()])));
      void dispatch(processPendingTransactionQ());

      const final = isRepeated ? saved : await runAfterSave({ ...moment, row: saved });
      // The screen may have got the server's answer meanwhile, with a row of its own for the record.
      const versions = new Set([keyBefore, ...[row, saved, final].map((each) => each.getUniqueKey())]);
      const current = removeRow ? [] : [final];
      if (autoRefresh) {
        const renew = (rows: readonly Row[]) =>
          rows.flatMap((each) => (versions.has(each.getUniqueKey()) ? current : each));
        dispatch(changeShownRows(key, request, renew, keyBefore));
      }
      return final;
    } catch (error) {
      // A page that the user went back to meanwhile shows what they wanted to save.
      if (!row.isNewRow()) dispatch(renewHeldRecord(row, new Set([keyBefore, row.getUniqueKey()])));
      dispatch(showFailure(key, '_commitRow action Error: ', error));
      throw error;
    }
  });
