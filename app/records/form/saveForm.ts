import { actions, model, state, util } from 'vkcore';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { setInputStored } from '../drafts/unsavedScreens.ts';
import { noteCustomerOf } from '../saving/customerUpdates.ts';
import { type FailureKey, getFailureText, type Refusal, showRefusal } from '../saving/refusedSave.ts';
import { keepTimesTogether } from './activityTimes.ts';
import { updateFullName, updateLeadPhone } from './contactName.ts';
import { applyMark } from './markedItems.ts';
import type { RecordForm } from './recordForm.ts';
import { findOwner } from './scriptOwners.ts';

interface FailedSave extends Pick<Refusal, 'reopen' | 'row'> {
  readonly childObjectName?: string;
}

/** Explains why a save has failed. The store contains its error under `key`. */
export function showSaveFailure(
  key: string,
  objectName: string,
  fallback: FailureKey,
  { childObjectName, reopen, row }: FailedSave = {},
): void {
  logGesture(Constants.EDIT_SAVE_COMMIT_FAILED, objectName, childObjectName ? { childObjectName } : {});
  const { error, errorCode } = state.store.getState().row[key] ?? {};
  // The assistant reports its own failures.
  if (errorCode === util.VKCoreErrorCode.BOT_COMMIT_ERROR) return;
  showRefusal({ id: key, message: error || getFailureText(errorCode, fallback), reopen, row });
}

/**
 * Resends the record's refused writes. Only needed after a save without changes, since other saves do this anyway.
 * Leaves out writes that the server may have received despite the error: the user decides about those.
 */
function retryRefused(row: model.Row): void {
  const queue = state.store.getState().ptq.transactions?.data ?? [];
  const refusedWrites = queue.filter(
    ({ transactionStatus, tryCount = 0, row: written }) =>
      transactionStatus === Constants.PTQTXN_FAILED && tryCount === 0 && written?.getUniqueKey() === row.getUniqueKey(),
  );
  if (refusedWrites.length > 0)
    void state.store.dispatch(actions.retryPTQTransactions(refusedWrites.map(({ seqNo }) => seqNo)));
}

/** Listeners that save other data of the form. The form's draft is kept until their promises have resolved. */
interface SaveListeners {
  /**
   * Called before the record is sent, with the key under which the device has stored it. Undefined if the device
   * couldn't store it.
   */
  readonly onStored?: (key: string | undefined) => unknown;
  /** Called when the record is saved or queued. */
  readonly onSaved?: (saved: model.Row) => unknown;
}

/** Saves the record of a form, on the server or in the queue. If this fails, informs the user and returns undefined. */
export async function commitForm(
  stateId: string,
  form: Pick<RecordForm, 'row'> & Partial<Pick<RecordForm, 'reopen'>>,
  request: actions.CommitRequest,
  { onStored, onSaved }: SaveListeners = {},
): Promise<model.Row | undefined> {
  const key = `${stateId}-commit`;
  const { objectName } = request;
  logGesture(model.UserActionType.EDIT_SAVE_ACTION, objectName);
  if (objectName === 'contacts') updateFullName(form.row);
  if (objectName === 'leads') updateLeadPhone(form.row);
  const handleStored = async (storedKey: string | undefined) => {
    await onStored?.(storedKey);
    // If the app ends before the server answers, the draft must not create the record again.
    if (storedKey === undefined) form.row.isUnanswered = true;
    setInputStored(stateId, storedKey !== undefined);
  };
  try {
    const isUnchanged = !form.row.isNewRow() && Object.keys(form.row.getChanges()).length === 0;
    if (!form.row.isNewRow()) {
      const times = keepTimesTogether(objectName, form.row.currentValues, form.row.getSnapshot() ?? {});
      for (const [name, time] of Object.entries(times)) form.row.put(name, time);
    }
    const saved = await state.store.dispatch(actions.commitRow(key, request, form.row, handleStored));
    noteCustomerOf(saved);
    await onSaved?.(saved);
    setInputStored(stateId, true);
    if (isUnchanged) retryRefused(saved);
    return saved;
  } catch {
    showSaveFailure(key, objectName, 'errorMessages.SAVE_FAILED', { reopen: form.reopen, row: form.row });
    return undefined;
  }
}

/** Adds the edited item to its record, which still has to be saved. Returns false if a script rejects the item. */
export async function commitChildForm(stateId: string, form: RecordForm, childName: string): Promise<boolean> {
  const key = `${stateId}-${childName}-commit`;
  const { objectName } = form.options.request;
  const request = { objectName: findOwner(objectName, childName), childName, childIndex: form.childIndex };
  await state.store.dispatch(actions.commitChildRow(key, request, form.row));
  const isAccepted = state.store.getState().row[key]?.success === true;
  if (isAccepted) applyMark(objectName, form.row, childName, form.childIndex);
  if (!isAccepted)
    showSaveFailure(key, objectName, 'errorMessages.CHILDCOMMIT_FAILED', {
      childObjectName: childName,
      reopen: form.reopen,
      row: form.row,
    });
  return isAccepted;
}
