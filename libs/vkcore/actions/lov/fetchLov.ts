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

/** Maximum age of a stored list, in seconds. */
const lifetime = 3600;

/** Maximum number of lists that depend on each other in a chain. */
const longestChain = 5;

/**
 * Fetches a field's list of values, unless the stored list is recent enough. If the list depends on another field, that
 * field's list is fetched first. Resolves when the device has answered, and never rejects.
 */
export const fetchLov =
  (originalRequest: LovRequest, path: string, row?: Row, refreshChildren = false): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const request = { ...originalRequest, id: getNextLovObjectsSeq() };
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
        const storedList = await provider.getLov(objectName, path);
        const items = await provider.transformLovData(objectName, path, storedList?.getData());
        const isFinal = (storedList && isFresh(storedList.getTimestamp(), getState())) || !(await canAskServer());
        // Without any items, the list stays in the loading state, and cards hide the codes.
        if (items || shown || isFinal) dispatch(showList(request, path, items ?? shown, row));
        if (isFinal) {
          if (refreshChildren) void dispatch(refreshDependents(request, path, items, row));
          return;
        }
      }
      void dispatch(fetchLovRemote(request, path, row, refreshChildren));
    } catch (error) {
      logger.error(`Failed to read the list of values for ${objectName}.${path}: `, error);
      dispatch(fetchLovError(objectName, path, toError(error).message, request));
    }
  };

/** Does the server's part of `fetchLov`. Resolves when the answer is shown. */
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

/** Fetches the lists that depend on a field after the user has changed it. */
export const refreshParentLov = (request: LovRequest, path: string): FunctionAction<Promise<void>> =>
  fetchLov(request, path, request.row, true);

/** Fetches the first list in a chain of dependent lists. The others follow. */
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
      logger.error(`Failed to find the list that ${request.objectName}.${path} depends on: `, error);
    }
  };

/**
 * Whether a stored list is recent enough. Lists from before the last sign-in aren't, because the user may be allowed to
 * see other values now.
 */
export function isFresh(timestamp: number, { common }: State): boolean {
  const signInTime = common.user?.lastLoginTimestamp;
  if (signInTime !== undefined && timestamp < signInTime) return false;
  const isOld = Math.abs(Date.now() - timestamp) / 1000 > lifetime;
  VKCoreLogger.getLogger().info(
    isOld ? 'Cache Threshold is reached. Refetch from fetch' : 'Cache Threshold is not reached. skip server fetch.',
  );
  return !isOld;
}
