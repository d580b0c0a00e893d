import { actions, type model, state } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import type { ChildObject } from '../navigation/navigationParameters.ts';
import { findChildItems } from '../navigation/recordFacts.ts';
import { Constants } from '../vocabulary/index.ts';
import type { ActionRequest, ActionResult } from './actionRequest.ts';
import { saveChange } from './saveChange.ts';
import { textOf } from './texts.ts';

const confirmations: readonly string[] = [
  Constants.ACTION_CONFIRM_DELETE,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES,
  Constants.ACTION_CONFIRM_DELETE_APPT_INST,
  Constants.ACTION_CONFIRM_DELETE_APPT_SERIES_ONLY,
];

/** What a lead says of its main product. The server would bring the item back from these. */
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

/** In milliseconds. What is done by then needs no word. */
const patience = 200;

/** The record stays where it is until the server has agreed, so the user is told that this is under way. */
async function deleteRecord(
  key: string,
  place: Parameters<typeof actions.deleteRow>[1],
  row: model.Row,
): Promise<void> {
  const messageId = `deletion-${row.getUniqueKey()}`;
  const message = { message: textOf('actions.deleting'), messageId, isToastBanner: true };
  const timer = setTimeout(() => showMessage(message), patience);
  await state.store.dispatch(actions.deleteRow(key, place, row));
  clearTimeout(timer);
  PageMessages.getInstance().remove((shown) => shown.messageId === messageId);
}

/** Deletes a child item, a related record or the record itself, unless the user was asked and did not confirm. */
export function remove(request: ActionRequest): ActionResult {
  const { action, objectName, row, stateId, storeType, childObject, relatedObject } = request;
  if (action.childActionSelected && !confirmations.includes(action.childActionSelected.id)) return undefined;
  if (childObject) return removeItem(request, childObject);
  if (relatedObject) {
    const place = { objectName: relatedObject.name, isRelated: true, type: storeType };
    void deleteRecord(stateId, place, relatedObject.rowObject);
    return undefined;
  }
  void deleteRecord(stateId, { objectName, type: storeType }, row);
  return 'deleted';
}
