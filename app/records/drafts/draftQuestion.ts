import { actions, log, model, offline, Runtime, state, util } from 'vkcore';
import { showAlert, showConfirm } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/drafts.ts';
import { handleNavigation, reopenScreen } from '../../navigation/actionHandler.ts';
import { isManyToMany } from '../../navigation/recordFacts.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { VkRouter } from '../../shell/router.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { assistantForm } from '../../templates/suggestions/assistantHandover.ts';
import { checkUserAccessPrivileges } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { parkedForm } from '../form/parkedForm.ts';
import { creatingForPicker } from '../saving/createForPicker.ts';
import { expectPartner, parkedRow, pickedFor } from '../saving/returnedRecords.ts';
import { type DraftScreen, titleOfDraft, unpackDraft } from './screenDraft.ts';
import { resumeDraft } from './unsavedScreens.ts';

/**
 * Whether the records that the screen would create were saved after all. The app may have ended after saving a call,
 * but before saving its notes. Then the form must save the notes, without logging the call again.
 */
async function isSaved({ form, written = form?.row, parameters }: DraftScreen): Promise<boolean> {
  if (!written || !(await offline.isNewSaved(written))) return false;
  const wrapUp: unknown = Reflect.get(parameters, 'wrapUp');
  if (!(wrapUp instanceof model.Row) || (await offline.isNewSaved(wrapUp))) return true;
  if (!(await offline.continueQueued(written))) written.isUnanswered = true;
  return false;
}

/** Removes the last screens if they have nothing left to save. */
async function removeSavedScreens(screens: readonly DraftScreen[]): Promise<readonly DraftScreen[]> {
  for (const [index, screen] of [...screens.entries()].reverse())
    if (screen.isUnsaved && !(await isSaved(screen))) return screens.slice(0, index + 1);
  return [];
}

/**
 * Returns the parameters of a screen that is opened on top of the previous one. A picker and the screens around it refer
 * to each other by their state IDs, which are new.
 */
function connect(id: string, screen: DraftScreen, previous: readonly [id: string, screen: DraftScreen] | undefined) {
  const { parameters, pickedFor: purpose } = screen;
  if (!previous) return parameters;
  const [previousId, { pickedFor: purposeOfPrevious }] = previous;
  if (purpose) {
    pickedFor.put(purpose, previousId);
    creatingForPicker.put(String(Reflect.get(parameters, 'objectName')), id);
    return { ...parameters, parentStateId: previousId };
  }
  const { relatedObject }: Pick<EditParameters, 'relatedObject'> = parameters;
  if (relatedObject && isManyToMany(relatedObject)) expectPartner(previousId, relatedObject);
  if (!purposeOfPrevious) return parameters;
  return { ...parameters, contextParams: { ...Reflect.get(parameters, 'contextParams'), pickerStateId: previousId } };
}

/** Opens the screens on top of each other, so that the user can go back through them. Only the last one is shown. */
async function openScreens(draft: offline.Draft, draftScreens: readonly DraftScreen[]): Promise<boolean> {
  // A picker can't return its records without the form that it was opened from.
  const screens = draftScreens[0]?.pickedFor ? draftScreens.slice(1) : draftScreens;
  const opened = new Map(screens.map((screen, index) => [`${screen.name}-${draft.key}-${index}`, screen]));
  let previous: readonly [string, DraftScreen] | undefined;
  for (const [id, screen] of opened) {
    const { name, opener, form } = screen;
    if (form) {
      parkedRow.put(form.row, id);
      parkedForm.put(form.state, id);
    }
    const row = form?.row ?? opener;
    if (screen.assistantForm && row) {
      const rows = Object.assign(new model.CollectionOfRows(), { rows: [row] });
      assistantForm.put({ ...screen.assistantForm, rows }, id);
    }
    reopenScreen({ id, name, parameters: connect(id, screen, previous) }, opener);
    previous = [id, screen];
  }
  const isOpen = await VkRouter.getInstance().settled;
  if (isOpen) resumeDraft(draft, opened);
  return isOpen;
}

/** Whether the user still has permission to save the form. The company may have revoked it in the meantime. */
const hasPermission = ({ parameters, form, pickedFor: purpose }: DraftScreen) =>
  purpose !== undefined ||
  checkUserAccessPrivileges(String(Reflect.get(parameters, 'objectName')), form?.row.isNewRow() ? 'create' : 'update');

/**
 * Informs the user if the record was deleted in the meantime. Runs after the form has opened, so that the user can
 * still copy their input.
 */
async function alertIfDeleted(key: string, { form, opener }: DraftScreen): Promise<void> {
  const row = form?.row ?? opener;
  if (!row || row.isNewRow() || util.Utility.isLocalPrimaryKey(row.getPrimaryKeyValue())) return;
  const request = getRouteDefForDetailRow(row._getResourceName(), row.currentValues, 'detail');
  const { ended } = Runtime.current;
  await state.store.dispatch(actions.fetchDetailRemote(key, request));
  if (ended.aborted) return;
  const { isFromServer, data } = state.store.getState().detail[key] ?? {};
  if (isFromServer && data?.rows.length === 0) showAlert({ message: say('errorMessages.RECORD_GONE') });
}

async function restoreDraft(
  draft: offline.Draft,
  screens: readonly DraftScreen[] | undefined,
  replacesForm: boolean,
): Promise<void> {
  if (!screens?.every(hasPermission)) {
    log.VKCoreLogger.getLogger().info('A draft from an earlier run can no longer be opened');
    const message = say('drafts.LOST_MESSAGE', titleOfDraft(draft.data) ?? '');
    showAlert({ title: say('drafts.LOST_TITLE'), message });
    await offline.removeDraft(draft.key);
    return;
  }
  if (replacesForm) handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  // If the screens can't be opened, the user has been told why, and can try again after the next start.
  const [last] = (await openScreens(draft, screens)) ? screens.slice(-1) : [];
  if (last) await alertIfDeleted(`draft-${draft.key}`, last);
}

interface QuestionOptions {
  /** The screen on which the user is asked. */
  readonly until: AbortSignal;
  /** Called when the user answers or closes the question. */
  readonly onAnswer: () => void;
  /** True if the user has opened the draft's form again, which the restored one replaces. */
  readonly replacesForm?: boolean;
}

/**
 * Asks whether to restore or discard a draft. Returns false if there is nothing to ask, because everything in the draft
 * has been saved.
 */
export async function askAboutDraft(
  draft: offline.Draft,
  { until, onAnswer, replacesForm = false }: QuestionOptions,
): Promise<boolean> {
  const draftScreens = await unpackDraft(draft.data).catch(() => undefined);
  const screens = draftScreens && (await removeSavedScreens(draftScreens));
  if (screens?.length === 0) {
    await offline.removeDraft(draft.key);
    return false;
  }
  if (until.aborted) return true;
  // An address may belong to a new contact, who would be discarded with it.
  const titles = screens?.filter(({ isUnsaved }) => isUnsaved).map(({ title }) => title);
  showConfirm({
    title: say('drafts.TITLE'),
    message: say('drafts.MESSAGE', titles?.join('\n') ?? titleOfDraft(draft.data) ?? ''),
    items: [
      { id: 'goOn', label: say('drafts.GO_ON') },
      { id: 'discard', label: say('drafts.DISCARD') },
    ],
    callback: (answer) => {
      onAnswer();
      if (answer?.id === 'goOn') void restoreDraft(draft, screens, replacesForm);
      else if (answer) void offline.removeDraft(draft.key);
    },
    until,
  });
  return true;
}
