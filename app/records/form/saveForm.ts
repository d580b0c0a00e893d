import { actions, model, state, util } from 'vkcore';
import { say as formsTexts } from '../../i18n/forms.ts';
import { say as savingTexts } from '../../i18n/saving.ts';
import { either, type KeyOf } from '../../i18n/translate.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { setKept } from '../drafts/unsavedScreens.ts';
import { type Refusal, showRefusal } from '../saving/refusedSave.ts';
import { nameContact } from './contactName.ts';
import type { RecordForm } from './recordForm.ts';
import { findOwner } from './scriptOwners.ts';

const say = either(formsTexts, savingTexts);

interface FailedSave extends Pick<Refusal, 'reopen'> {
  readonly childObjectName?: string;
}

/** What to say where trying again at once can't help, by error codes. */
const hopeless = new Map<string | undefined, KeyOf<typeof say>>([
  [util.VKCoreErrorCode.NOT_FOUND, 'errorMessages.RECORD_GONE'],
  [util.VKCoreErrorCode.NETWORK_UNAVAILABLE, 'errorMessages.SAVE_NEEDS_CONNECTION'],
]);

/** Says why a save has failed that the store tells of under this key. */
export function showSaveFailure(
  key: string,
  objectName: string,
  fallback: KeyOf<typeof say>,
  { childObjectName, reopen }: FailedSave = {},
): void {
  logGesture(Constants.EDIT_SAVE_COMMIT_FAILED, objectName, childObjectName ? { childObjectName } : {});
  const { error, errorCode } = state.store.getState().row[key] ?? {};
  // The code that stopped the save in this way has told the user why.
  if (errorCode === util.VKCoreErrorCode.BOT_COMMIT_ERROR) return;
  showRefusal({ id: key, message: error || say(hopeless.get(errorCode) ?? fallback), reopen });
}

/**
 * Sends again what the server has refused of a record. A save that changes the record does so by itself. What the server may
 * have all the same is for the user to decide about.
 */
function retryRefused(row: model.Row): void {
  const waiting = state.store.getState().ptq.transactions?.data ?? [];
  const refused = waiting.filter(
    ({ transactionStatus, tryCount = 0, row: written }) =>
      transactionStatus === Constants.PTQTXN_FAILED && tryCount === 0 && written?.getUniqueKey() === row.getUniqueKey(),
  );
  if (refused.length > 0) void state.store.dispatch(actions.retryPTQTransactions(refused.map(({ seqNo }) => seqNo)));
}

/**
 * Saves the record of a form, on the server or in the queue. Undefined when that failed, which the user is told. `onKept`
 * gets the key under which the device has the record, and can keep more about it before the server gets it.
 */
export async function commitForm(
  stateId: string,
  form: Pick<RecordForm, 'row'> & Partial<Pick<RecordForm, 'reopen'>>,
  request: actions.CommitRequest,
  onKept?: (key: string | undefined) => unknown,
): Promise<model.Row | undefined> {
  const key = `${stateId}-commit`;
  const { objectName } = request;
  logGesture(model.UserActionType.EDIT_SAVE_ACTION, objectName);
  if (objectName === 'contacts') nameContact(form.row);
  const hearKept = (kept: string | undefined) => {
    setKept(stateId, kept !== undefined);
    return onKept?.(kept);
  };
  try {
    const isUnchanged = !form.row.isNewRow() && Object.keys(form.row.getChanges()).length === 0;
    const saved = await state.store.dispatch(actions.commitRow(key, request, form.row, hearKept));
    setKept(stateId, true);
    if (isUnchanged) retryRefused(saved);
    return saved;
  } catch {
    showSaveFailure(key, objectName, 'errorMessages.SAVE_FAILED', { reopen: form.reopen });
    return undefined;
  }
}

/** Takes the edited item into its record, which has yet to be saved. False when a script objects. */
export async function commitChildForm(stateId: string, form: RecordForm, childName: string): Promise<boolean> {
  const key = `${stateId}-${childName}-commit`;
  const { objectName } = form.plan.request;
  const request = { objectName: findOwner(objectName, childName), childName, childIndex: form.childIndex };
  await state.store.dispatch(actions.commitChildRow(key, request, form.row));
  const isTaken = state.store.getState().row[key]?.success === true;
  if (!isTaken)
    showSaveFailure(key, objectName, 'errorMessages.CHILDCOMMIT_FAILED', {
      childObjectName: childName,
      reopen: form.reopen,
    });
  return isTaken;
}
