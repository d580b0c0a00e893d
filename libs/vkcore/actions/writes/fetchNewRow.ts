/*
 * Creates an unsaved record for a screen. The data manager makes the row, the scripts run on it,
 * and the row they return goes both to the state and to the caller. A failure is shown under the
 * same key, logged, and passed on to the caller.
 */
import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { runScripts } from '../../data/scripts.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { LovPrefetcher } from '../lov/lovPrefetcher.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { withHandledRejection } from './failures.ts';
import { rowError, rowLoading, rowSuccess } from './rowActions.ts';

/** Information for the company's scripts about the screen that creates a record. */
export interface NewRowRequest {
  readonly objectName: string;
  /** Records that the user has navigated through. */
  readonly navigationRowStack?: unknown;
  readonly context?: unknown;
  readonly userEmail?: string | undefined;
}

/** Creates a record with default values, and runs the company's scripts on it. It isn't saved yet. */
export const fetchNewRow = (key: string, request: NewRowRequest): FunctionAction<Promise<Row>> =>
  withHandledRejection(async (dispatch) => {
    // Resolved once, so that creation, scripts and prefetching all use the same name.
    const objectName = getResourceNameToUse(request.objectName);
    const create = async () => {
      const row = await new DataManager().createRow(objectName, Constants.EDIT_VEIW);
      VKCoreLogger.getLogger().info('Executing on create event');
      // The row that the scripts return is used from here on, not the one passed to them.
      return runScripts.current({ key, event: 'onCreate', row, resource: objectName, request });
    };
    dispatch(rowLoading(key, true));
    // Started without waiting, so that the pending queue is processed while the record is being
    // created. The await inside the try still catches its rejection.
    const creation = create();
    void dispatch(processPendingTransactionQ());
    try {
      const row = await creation;
      dispatch(rowSuccess(key, row));
      // Runs in the background: the row is already shown, and the caller doesn't wait for the
      // prefetched data.
      void LovPrefetcher.fetchLovDataForShapeType(objectName, Constants.DETAIL_VIEW, { objectName, row });
      return row;
    } catch (error) {
      dispatch(rowError(key, toError(error).message));
      VKCoreLogger.getLogger().error('_fetchNewRow action Error: ', error);
      throw error;
    }
  });
