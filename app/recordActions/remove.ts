import { actions, type model, state } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { say } from '../i18n/recordActions.ts';
import type { ChildObject } from '../navigation/navigationParameters.ts';
import { findChildItems } from '../navigation/recordFacts.ts';
import { getRouteDefForPrimaryKey } from '../navigation/routeDefHelper.ts';
import { getFailureText } from '../records/saving/refusedSave.ts';
import { isEmpty } from '../templates/record.ts';
import { Constants } from '../vocabulary/index.ts';
import { type ActionRequest, type ActionResult, subjectOf } from './actionRequest.ts';
import { saveChange } from './saveChange.ts';

const confirmations: readonly string[] = [
  Constants.ACTION_CONFIRM_DELETE,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES,
  Constants.ACTION_CONFIRM_DELETE_APPT_INST,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES_ONLY,
];

/**
 * Fields in which a lead repeats its main product. If they weren't cleared, the server would restore the item from
 * them.
 */
const productFields = [
  'PrimaryInventoryItemId',
  'InventoryItemDescription',
  'PrimaryInventoryOrgId',
  'PrimaryProductGroupId',
  'ProductGroupName',
  'ProductGroupDescription',
];

function removeItem({ objectName, row, stateId }: ActionRequest, child: ChildObject): ActionResult {
  if (findChildItems(row, child).index < 0) return undefined;
  const change = () => {
    const { collection, index } = findChildItems(row, child);
    row.removeChildRow(collection, index);
    const emptied = collection === 'WqjProdAssoc1' ? productFields : [];
    for (const name of emptied) row.put(name, null);
    return [collection, ...emptied];
  };
  if (child.isParentEdit) change();
  else void saveChange({ key: `${stateId}-commit`, request: { objectName } }, row, change);
  return true;
}

type ShownPlace = Parameters<typeof actions.deleteRow>[1];

/** Milliseconds before a message about the deletion appears. Most deletions are faster, and need none. */
const messageDelay = 200;

/**
 * The record stays visible until the server has confirmed the deletion, so a message tells the user that it's in
 * progress.
 */
async function deleteRecord(key: string, place: ShownPlace, row: model.Row): Promise<void> {
  const messageId = `deletion-${row.getUniqueKey()}`;
  const message = { message: say('actions.deleting'), messageId, isToastBanner: true };
  const timer = setTimeout(() => showMessage(message), messageDelay);
  await state.store.dispatch(actions.deleteRow(key, place, row));
  clearTimeout(timer);
  PageMessages.getInstance().remove((shown) => shown.messageId === messageId);
}

/** Deletes the record of the series itself. Otherwise only one appointment would be deleted. */
async function deleteSeries(key: string, place: ShownPlace, seriesId: unknown): Promise<void> {
  // Uses its own key: if the user leaves the screen in the meantime, everything that was read under the screen's ID is
  // released.
  const readKey = `series-${crypto.randomUUID()}`;
  const request = getRouteDefForPrimaryKey(place.objectName, seriesId, 'detail');
  const findSeries = () => state.store.getState().detail[readKey]?.data?.rows[0];
  await state.store.dispatch(actions.fetchDetail(readKey, request));
  if (!findSeries()) await state.store.dispatch(actions.fetchDetailRemote(readKey, request));
  const series = findSeries();
  if (series) {
    await deleteRecord(key, place, series);
    const isLeft = (row: model.Row) => row.get('RecurSeriesId') !== seriesId;
    if (state.store.getState().row[key]?.success) {
      state.store.dispatch(actions.changeShownRows(key, place, (rows) => rows.filter(isLeft)));
    }
  } else {
    showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
  }
  state.store.dispatch(actions.releaseReads([readKey]));
}

/** Deletes a child item, a related record or the record itself, unless the user was asked and didn't confirm. */
export function remove(request: ActionRequest): ActionResult {
  const { action, stateId, storeType, childObject, relatedObject } = request;
  if (action.childActionSelected && !confirmations.includes(action.childActionSelected.id)) return undefined;
  if (childObject) return removeItem(request, childObject);
  const subject = subjectOf(request);
  const place = { objectName: subject.objectName, type: storeType, ...(relatedObject && { isRelated: true }) };
  const seriesId = subject.row.get('RecurSeriesId');
  const isWholeSeries = action.childActionSelected?.id === Constants.ACTION_CONFIRM_DELETE_APPT_SERIES;
  if (isWholeSeries && !isEmpty(seriesId) && String(seriesId) !== String(subject.row.getPrimaryKeyValue())) {
    void deleteSeries(stateId, place, seriesId);
  } else {
    void deleteRecord(stateId, place, subject.row);
  }
  return relatedObject ? undefined : 'deleted';
}
