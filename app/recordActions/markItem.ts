/*
 * Turns a request to mark an item as primary or owner into one change, which is either saved or
 * left to the open form.
 */
import { moveMark } from '../records/form/markedItems.ts';
import type { ActionRequest, ActionResult } from './actionRequest.ts';
import { saveChange } from './saveChange.ts';

/** Moves a mark to the chosen item. If that item already has it, removes it. */
function mark({ objectName, row, stateId, childObject }: ActionRequest, role: 'primary' | 'owner'): ActionResult {
  if (!childObject) return undefined;
  const change = () => moveMark(role, objectName, row, childObject);
  const saveOptions = { key: `${stateId}-commit`, request: { objectName, autoRefresh: true, type: 'detail' } };
  // While a form edits the parent, only the row in memory changes, because that form saves it
  // later.
  if (childObject.isParentEdit) change();
  else void saveChange(saveOptions, row, change);
  return true;
}

export const markPrimary = (request: ActionRequest): ActionResult => mark(request, 'primary');
export const markOwner = (request: ActionRequest): ActionResult => mark(request, 'owner');
