import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { runAfterEarlierWrites } from '../../data/writes/writeOrder.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { phaseAt } from '../phases.ts';
import { processPendingTransactionQ } from '../queue.ts';
import { logObjectUsage } from '../usage.ts';
import { describeFailure } from './failures.ts';

export interface CustomMethodRequest {
  readonly objectName: string;
  readonly method: string;
  readonly params?: unknown;
  /** True to read the record again after the server has changed it. */
  readonly autoRefresh?: boolean | undefined;
}

/** Calls a method of the server for a record, now or after earlier pending writes. Never rejects. */
export const invokeCustomMethod =
  (key: string, request: CustomMethodRequest, row: Row): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName, method, params, autoRefresh } = request;
    const phase = phaseAt('CUSTOM_METHOD', { key, methodName: method, row });
    const manager = new DataManager();
    dispatch(phase.loading());
    try {
      await runAfterEarlierWrites([row], () => manager.invokeCustomMethod(row, method, params));
      const resource = getResourceNameToUse(objectName);
      dispatch(logObjectUsage(resource, Constants.DETAIL_VIEW, UsageAction.CUSTOM_METHOD));
      const isPending = await manager.usePTQForCommit([row]);
      dispatch({ ...phase.success(row), isPending });
      // If the call is queued, the record is read again after it was sent.
      if (autoRefresh && !isPending) await manager.backgroundRefreshRow(row);
      void dispatch(processPendingTransactionQ());
    } catch (error) {
      VKCoreLogger.getLogger().error('_invokeCustomMethod action Error: ', error);
      const [message, errorCode] = describeFailure(error);
      dispatch({ ...phase.failure(message), errorCode });
    }
  };
