import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { runAfterEarlierWrites } from '../../data/writes/writeOrder.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { logObjectUsage } from '../usage.ts';
import { showFailure } from './failures.ts';
import { commitLoading, commitSuccess } from './rowActions.ts';
import { changeShownRows, type ShownPlace } from './shownRows.ts';

/** Deletes a record, and removes it from the place where the screen shows it. Never rejects. */
export const deleteRow =
  (key: string, request: ShownPlace, row: Row): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    dispatch(commitLoading(key, true));
    try {
      await runAfterEarlierWrites([row], () => new DataManager().deleteRow(row));
      const resource = getResourceNameToUse(request.objectName);
      dispatch(logObjectUsage(resource, Constants.DETAIL_VIEW, UsageAction.DELETE));
      dispatch(commitSuccess(key, row));
      void dispatch(processPendingTransactionQ());
      // The record's own screen is about to close. Without the record, it would show an error until then.
      if (request.type === 'detail' && !request.isRelated) return;
      const deleted = row.getUniqueKey();
      const remove = (rows: readonly Row[]) => rows.filter((each) => each.getUniqueKey() !== deleted);
      dispatch(changeShownRows(key, request, remove, deleted));
    } catch (error) {
      dispatch(showFailure(key, '_deleteRow action Error: ', error));
    }
  };
