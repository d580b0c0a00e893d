/*
 * Loads the lists of values that depend on the selection in another list, and works its way down
 * the chain. `refreshDependents` picks the parent's value, `refreshLov` starts one `fetchChildLov`
 * for each dependent field, and that shows a list from the state, the device or the server before
 * it calls `refreshDependents` for its own path. The recursion ends at a field that isn't a parent
 * or has no value. Failed reads are logged or put in the state, so callers needn't await the
 * promises.
 */
import { isPartial } from '../../data/lov/listItems.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import type { FunctionAction } from '../../state/store.ts';
import { getNextLovObjectsSeq } from '../requests/requestNumbers.ts';
import { fetchLovError, fetchLovLoading, type LovRequest } from './lovActions.ts';
import { canAskServer, showList } from './showList.ts';

type Items = readonly LovItem[] | undefined;

/**
 * Fetches the lists that depend on a loaded list, for the value that the record has selected in that list, or for the
 * default value.
 */
export const refreshDependents =
  (originalRequest: LovRequest, path: string, items: Items, row: Row | undefined): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const logger = VKCoreLogger.getLogger();
    const { objectName } = originalRequest;
    try {
      if (!(await MetadataProvider.getInstance()).findType(objectName)?.isParentLov(path)) return;
      // Keeps the `id` of the request that started the chain, so the lists further down carry the
      // same one. A new number is drawn only if the caller gave none.
      const request = { ...originalRequest, id: originalRequest.id ?? getNextLovObjectsSeq() };
      const provider = LOVDataProvider.getInstance();
      const value = await provider.getDefaultValueFromLovData(objectName, path, items, row, request);
      // Only `undefined` counts as having no value. `null`, 0 or an empty string still leads to
      // `refreshLov`.
      if (value !== undefined) await dispatch(refreshLov(request, path, value, row, items));
      else logger.info(`_fireRefreshLov :: ${path} doesn't have value to fetch child`);
    } catch (error) {
      logger.error(`Failed to fetch the lists that depend on ${objectName}.${path}: `, error);
    }
  };

/** Fetches all lists that depend on the value of a field. */
export const refreshLov =
  (
    request: LovRequest,
    parentPath: string,
    parentValue: unknown,
    row: Row | undefined,
    parentItems: Items,
  ): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const logger = VKCoreLogger.getLogger();
    const { objectName } = request;
    try {
      const type = (await MetadataProvider.getInstance()).findType(objectName);
      const children = type?.getChildLovAtttributes(parentPath) ?? [];
      if (children.length === 0) return;
      // If the parent list itself depends on a value, its key in the state ends with "_" and that value.
      const isShown = (path: string) => path === parentPath || path.startsWith(`${parentPath}_`);
      // With the parent path "Country", the keys "Country" and "Country_EU" match, but
      // "CountryCode" doesn't.
      if (!Object.keys(getState().lov[objectName] ?? {}).some(isShown)) {
        logger.info(`Lov attribute data is missing for ${objectName}.${parentPath}`);
        return;
      }
      const source = await LOVDataProvider.getInstance().getLovSourceAttribute(objectName, parentPath);
      for (const path of children) {
        // Not awaited, so the sibling lists load side by side and this action resolves before they
        // are done.
        void dispatch(fetchChildLov(request, path, source, parentValue, parentItems, row, parentPath));
      }
    } catch (error) {
      logger.error(`Failed to find the lists that depend on ${objectName}.${parentPath}: `, error);
    }
  };

/** Fetches a dependent list for one value of its parent, and then the lists that depend on it. */
export const fetchChildLov =
  (
    request: LovRequest,
    path: string,
    parentSource: string | undefined,
    parentValue: unknown,
    parentItems: Items,
    row: Row | undefined,
    parentPath: string,
  ): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const logger = VKCoreLogger.getLogger();
    const { objectName } = request;
    const show = (items: Items) => {
      // `refreshLov` looks for the parent list in the state, so this list is dispatched before its
      // dependents. `parentValue` belongs to this list's own entry; the dependents get a value
      // chosen from `items`.
      dispatch(showList(request, path, items, row, parentValue));
      return dispatch(refreshDependents(request, path, items, row));
    };
    // Starts the loading state even if the list turns out to be in the state already. Each way out
    // of the code below therefore has to end in `showList` or `fetchLovError`.
    dispatch(fetchLovLoading(objectName, path, true, request, parentValue));
    try {
      // For the path "Region" and the value "FR", the key is "Region_FR".
      const current = getState().lov[objectName]?.[`${path}_${parentValue}`];
      // Different lists can have the same key: "A" for the value "B_1", and "A_B" for the value "1".
      const isInState = current?.data && String(current.parentId) === String(parentValue);
      // A complete list is final. A partial one is only good enough while the server can't be
      // asked.
      if (isInState && !(isPartial(current.data) && (await canAskServer()))) {
        await show(current.data);
        return;
      }
      const provider = LOVDataProvider.getInstance();
      const parent = [parentItems, parentSource, parentValue, parentPath] as const;
      const url = await provider.getChildUrlFromParentLovData(objectName, path, ...parent);
      const storedList = url === undefined ? undefined : await provider.getLovByUrl(url);
      const items = await provider.transformLovData(objectName, path, storedList?.getData());
      // With offline reading turned off, the server is asked even if `canAskServer` says no, so a
      // rejected request ends as an error in the state. Without a URL there is nothing to ask for.
      const asksServer = url !== undefined && ((await canAskServer()) || !(await isOfflineReadEnabled()));
      // If nothing is stored but the server will be asked, the list stays in the loading state.
      // Stored items are shown at once, and again when the server has answered.
      if (items || !asksServer) await show(items);
      if (asksServer) void dispatch(fetchLovChildRemote(request, path, url, row, parentValue));
    } catch (error) {
      logger.error(`Failed to read the list of values for ${objectName}.${path}: `, error);
      dispatch(fetchLovError(objectName, path, toError(error).message, request, parentValue));
    }
  };

/** Does the server's part of `fetchChildLov`. Resolves when the answer is shown. */
export const fetchLovChildRemote =
  (
    request: LovRequest,
    path: string,
    url: string,
    row: Row | undefined,
    parentValue: unknown,
  ): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName } = request;
    try {
      const provider = LOVDataProvider.getInstance();
      const fetched = await provider.getLovByUrlFromRemote(url);
      const items = await provider.transformLovData(objectName, path, fetched);
      dispatch(showList(request, path, items, row, parentValue));
      // The server's items may lead to another default value than the stored ones, so the
      // dependents are fetched again.
      await dispatch(refreshDependents(request, path, items, row));
    } catch (error) {
      dispatch(fetchLovError(objectName, path, toError(error).message, request, parentValue));
    }
  };
