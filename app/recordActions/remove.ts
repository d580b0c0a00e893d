import { actions, type model, state, util } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { say } from '../i18n/recordActions.ts';
import { findChildItems } from '../navigation/recordFacts.ts';
import { readSeries } from '../records/readSeries.ts';
import { forgetDeleted, rememberDeleted } from '../records/saving/deletedRecords.ts';
import { getFailureText } from '../records/saving/refusedSave.ts';
import { isSeries, noteSeries } from '../records/saving/seriesUpdates.ts';
import type { ChildObject } from '../shell/navigationParameters.ts';
import { isEmpty, type Values } from '../templates/record.ts';
import { Constants } from '../vocabulary/index.ts';
import { type ActionRequest, type ActionResult, getTargetRecord } from './actionRequest.ts';
import { saveChange } from './saveChange.ts';

const confirmations: readonly string[] = [
  Constants.ACTION_CONFIRM_DELETE,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES,
  Constants.ACTION_CONFIRM_DELETE_APPT_INST,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES_ONLY,
];

/**
 * Fields in which a lead repeats its main product. They're cleared when a product is removed. Otherwise, the server
 * would use them to restore the removed product.
 */
const productFields = [
  'PrimaryInventoryItemId',
  'InventoryItemDescription',
  'PrimaryInventoryOrgId',
  'PrimaryProductGroupId',
  'ProductGroupName',
  'ProductGroupDescription',
];

const mainContactFields = ['PrimaryContactId', 'PrimaryContactName', 'PrimaryContactPartyName'];

/** Returns the fields in which a record repeats a contact that is being removed from its list of contacts. */
function findContactFields(row: model.Row, item: Values): readonly string[] {
  const key = row.get('PrimaryContactId');
  const isMainContact = !isEmpty(key) && Object.values(item).some((value) => util.isSameKey(value, key));
  return isMainContact ? mainContactFields.filter((name) => !isEmpty(row.get(name))) : [];
}

function removeItem({ objectName, row, stateId }: ActionRequest, child: ChildObject): ActionResult {
  const change = () => {
    const { collection, items, index } = findChildItems(row, child);
    const clearedFields = collection === 'WqjProdAssoc1' ? productFields : findContactFields(row, items[index] ?? {});
    row.removeChildRow(collection, index);
    for (const name of clearedFields) row.put(name, null);
    return [collection, ...clearedFields];
  };
  if (child.isParentEdit) change();
  else void saveChange({ key: `${stateId}-commit`, request: { objectName } }, row, change);
  return true;
}

type DeletionOptions = Parameters<typeof actions.deleteRow>[1];

/** Milliseconds before a message about the deletion appears. Most deletions are faster, and need none. */
const messageDelay = 200;

/**
 * Deletes a record. It stays visible until the server has confirmed the deletion, so a message informs the user about
 * the progress.
 */
async function deleteRecord(key: string, options: DeletionOptions, row: model.Row): Promise<void> {
  const messageId = `deletion-${row.getUniqueKey()}`;
  const message = { message: say('actions.deleting'), messageId, isToastBanner: true };
  const timer = setTimeout(() => showMessage(message), messageDelay);
  // The user may be back in a form before the server answers.
  rememberDeleted(row);
  await state.store.dispatch(actions.deleteRow(key, options, row));
  if (!state.store.getState().row[key]?.success) forgetDeleted(row);
  else if (isSeries(row)) noteSeries(row.getPrimaryKeyValue());
  clearTimeout(timer);
  PageMessages.getInstance().remove((shown) => shown.messageId === messageId);
}

/** Deletes a whole series of appointments, by deleting the record of the series itself. */
async function deleteSeries(key: string, options: DeletionOptions, seriesId: unknown): Promise<void> {
  const series = await readSeries(options.objectName, seriesId);
  if (series) {
    await deleteRecord(key, options, series);
    const isOutsideSeries = (row: model.Row) => row.get('RecurSeriesId') !== seriesId;
    if (state.store.getState().row[key]?.success) {
      state.store.dispatch(actions.changeShownRows(key, options, (rows) => rows.filter(isOutsideSeries)));
    }
  } else {
    showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
  }
}

/** Deletes a child item, a related record or the record itself, unless the user was asked and didn't confirm. */
export function remove(request: ActionRequest): ActionResult {
  const { action, stateId, storeType, childObject, relatedObject } = request;
  if (action.childActionSelected && !confirmations.includes(action.childActionSelected.id)) return undefined;
  if (childObject) return removeItem(request, childObject);
  const record = getTargetRecord(request);
  const options = { objectName: record.objectName, type: storeType, ...(relatedObject && { isRelated: true }) };
  const seriesId = record.row.get('RecurSeriesId');
  const isWholeSeries = action.childActionSelected?.id === Constants.ACTION_CONFIRM_DELETE_APPT_SERIES;
  if (isWholeSeries && !isEmpty(seriesId) && String(seriesId) !== String(record.row.getPrimaryKeyValue())) {
    void deleteSeries(stateId, options, seriesId);
  } else {
    void deleteRecord(stateId, options, record.row);
  }
  return relatedObject ? undefined : 'deleted';
}
