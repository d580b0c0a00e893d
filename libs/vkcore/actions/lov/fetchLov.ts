import { splitPath } from '../../data/lov/fieldPath.ts';
import { isPartial } from '../../data/lov/listItems.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isVNYForecastType } from '../../model/choiceFields.ts';
import type { Row } from '../../model/row.ts';
import type { State } from '../../state/rootReducer.ts';
import type { FunctionAction } from '../../state/store.ts';
import { getNextLovObjectsSeq } from '../requests/requestNumbers.ts';
import { refreshDependents } from './dependentLovs.ts';
import { fetchLovError, fetchLovLoading, type LovRequest } from './lovActions.ts';
import { canAskServer, showList } from './showList.ts';

/** Seconds that a kept list is good for. */
const lifetime = 3600;

/** The most lists that depend on each other in a row. */
const longestChain = 5;

/**
 * Fetches a field's list of values: the kept one, unless it is old. One that depends on another field comes by way of that
 * field's list. Resolves when the device has answered, and never rejects.
 */
export const fetchLov =
  (wanted: LovRequest, path: string, row?: Row, refreshChildren = false): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const request = { ...wanted, id: getNextLovObjectsSeq() };
    const { objectName } = request;
    const logger = VKCoreLogger.getLogger();
    try {
      const provider = LOVDataProvider.getInstance();
      const attribute = await provider.getLovAttribute(objectName, path);
      if (attribute?.lov?.parentLov && !isVNYForecastType(attribute)) {
        void dispatch(fetchFromRoot(request, path, row));
        return;
      }
      const shown = getState().lov[objectName]?.[path]?.data;
      if (shown && !(isPartial(shown) && (await canAskServer()))) {
        if (refreshChildren) void dispatch(refreshDependents(request, path, shown, row));
        return;
      }
      dispatch(fetchLovLoading(objectName, path, true, request));
      if (await isOfflineReadEnabled()) {
        const kept = await provider.getLov(objectName, path);
        const items = await provider.transformLovData(objectName, path, kept?.getData());
        const isFinal = (kept && isFresh(kept.getTimestamp(), getState())) || !(await canAskServer());
        // Without anything to show the wait goes on, and cards leave out the codes.
        if (items || shown || isFinal) dispatch(showList(request, path, items ?? shown, row));
        if (isFinal) {
          if (refreshChildren) void dispatch(refreshDependents(request, path, items, row));
          return;
        }
      }
      void dispatch(fetchLovRemote(request, path, row, refreshChildren));
    } catch (error) {
      logger.error(`The list of ${objectName}.${path} could not be read: `, error);
      dispatch(fetchLovError(objectName, path, toError(error).message, request));
    }
  };

/** The server's part of `fetchLov`. Resolves when its answer is shown. */
export const fetchLovRemote =
  (request: LovRequest, path: string, row?: Row, refreshChildren = false): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName } = request;
    try {
      const provider = LOVDataProvider.getInstance();
      const fetched = await provider.getLovFromRemote(objectName, path, request);
      const items = await provider.transformLovData(objectName, path, fetched);
      dispatch(showList(request, path, items, row));
      if (refreshChildren) await dispatch(refreshDependents(request, path, items, row));
    } catch (error) {
      dispatch(fetchLovError(objectName, path, toError(error).message, request));
    }
  };

/** Fetches the lists that depend on a field, once the user has chosen another value in it. */
export const refreshParentLov = (request: LovRequest, path: string): FunctionAction<Promise<void>> =>
  fetchLov(request, path, request.row, true);

/** Fetches the list at the top of those that depend on each other. The others follow it. */
const fetchFromRoot =
  (request: LovRequest, path: string, row: Row | undefined): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const logger = VKCoreLogger.getLogger();
    const { childName } = splitPath(path);
    try {
      let root = path;
      for (let depth = 0; depth < longestChain; depth++) {
        const attribute = await LOVDataProvider.getInstance().getLovAttribute(request.objectName, root);
        const parent = attribute?.lov?.parentLov;
        if (!parent) {
          await dispatch(fetchLov(request, root, row, true));
          return;
        }
        root = childName === undefined ? parent : `${childName}.${parent}`;
      }
    } catch (error) {
      logger.error(`What ${request.objectName}.${path} depends on could not be found: `, error);
    }
  };

/** Whether a kept list will do: the user may see others since they signed in, and values change. */
export function isFresh(timestamp: number, { common }: State): boolean {
  const signedIn = common.user?.lastLoginTimestamp;
  if (signedIn !== undefined && timestamp < signedIn) return false;
  const isOld = Math.abs(Date.now() - timestamp) / 1000 > lifetime;
  VKCoreLogger.getLogger().info(
    isOld ? 'Cache Threshold is reached. Refetch from fetch' : 'Cache Threshold is not reached. skip server fetch.',
  );
  return !isOld;
}
