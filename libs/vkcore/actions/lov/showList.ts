import { findFieldValue } from '../../data/lov/fieldPath.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import { isRemoteFetchEnabled } from '../../definition/demoMode.ts';
import { isOnline } from '../../device/deviceInfoProvider.ts';
import type { Row } from '../../model/row.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import type { FunctionAction } from '../../state/store.ts';
import { fetchLovSuccess, type LovRequest } from './lovActions.ts';

/** Whether lists can be requested from the server now. */
export const canAskServer = async (): Promise<boolean> => isOnline() && isRemoteFetchEnabled();

/** Shows a list and the record's current value in it. Without items, it only ends the loading. */
export const showList =
  (
    request: LovRequest,
    path: string,
    items: readonly LovItem[] | undefined,
    row: Row | undefined,
    parentValue?: unknown,
  ): FunctionAction<void> =>
  (dispatch) => {
    const values = { [path]: findFieldValue(row, path, request.childIndex) };
    const selected = LOVDataProvider.getInstance().getSelectedMeaing(path, items, values);
    const [code, meaning] = [selected.getSelectedCode(), selected.getSelectedMeaning()];
    dispatch(fetchLovSuccess(request.objectName, path, items, code, meaning, request, parentValue));
  };
