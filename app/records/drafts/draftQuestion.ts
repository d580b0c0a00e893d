import { Config } from 'kxs/kxconfig';
import { actions, log, offline, Runtime, state, util } from 'vkcore';
import { showAlert, showConfirm } from '../../dialogs/dialogUtils.ts';
import { drafts as texts } from '../../i18n/drafts.ts';
import { forms } from '../../i18n/forms.ts';
import { translate } from '../../i18n/translate.ts';
import { reopenScreen } from '../../navigation/actionHandler.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { VkRouter } from '../../shell/router.ts';
import { checkUserAccessPrivileges } from '../../userAccess/userSettings.ts';
import { parkedForm } from '../form/parkedForm.ts';
import { parkedRow } from '../returnedRecords.ts';
import { type LeftScreen, titleOfDraft, unpackDraft } from './screenDraft.ts';

void Config.addStrings({ root: texts });
void Config.addStrings({ root: forms });

/** Opens the screens one over the other, so that the way back leads through them. Only the last one is shown. */
async function open(key: string, screens: readonly LeftScreen[]): Promise<boolean> {
  for (const [place, { name, parameters, opener, form }] of screens.entries()) {
    const id = `${name}-${key}-${place}`;
    if (form) {
      parkedRow.leave(form.row, id);
      parkedForm.leave(form.state, id);
    }
    reopenScreen({ id, name, parameters }, opener);
  }
  return VkRouter.getInstance().settled;
}

/** The company may have taken the right away meanwhile. */
const mayChange = ({ parameters, form }: LeftScreen) =>
  checkUserAccessPrivileges(String(Reflect.get(parameters, 'objectName')), form?.row.isNewRow() ? 'create' : 'update');

/** The form is open by then, so that the user can still copy what they have written. */
async function tellIfDeleted(key: string, { form, opener }: LeftScreen): Promise<void> {
  const row = form?.row ?? opener;
  if (!row || row.isNewRow() || util.Utility.isLocalPrimaryKey(row.getPrimaryKeyValue())) return;
  const request = getRouteDefForDetailRow(row._getResourceName(), row.getCurrentValues(), 'detail');
  const { ended } = Runtime.current;
  await state.store.dispatch(actions.fetchDetailRemote(key, request));
  if (ended.aborted) return;
  const { isFromServer, data } = state.store.getState().detail[key] ?? {};
  if (isFromServer && data?.rows.length === 0) showAlert({ message: translate('errorMessages.RECORD_GONE') });
}

async function goOn({ key, data }: offline.Draft): Promise<void> {
  const draft = await unpackDraft(data).catch(() => undefined);
  if (!draft?.screens.every(mayChange)) {
    log.VKCoreLogger.getLogger().info('What was written in an earlier run does not fit any more');
    const message = translate('drafts.LOST_MESSAGE', titleOfDraft(data) ?? '');
    showAlert({ title: translate('drafts.LOST_TITLE'), message });
  } else if (!(await open(key, draft.screens))) {
    // The user was told why, and can try again after the next start.
    return;
  }
  await offline.removeDraft(key);
  const last = draft?.screens.at(-1);
  if (last) await tellIfDeleted(`draft-${key}`, last);
}

/** Asks what is to become of a draft. `onAnswer` hears when that is settled for this run of the app. */
export function askAboutDraft(draft: offline.Draft, until: AbortSignal, onAnswer: () => void): void {
  showConfirm({
    title: translate('drafts.TITLE'),
    message: translate('drafts.MESSAGE', titleOfDraft(draft.data) ?? ''),
    items: [
      { id: 'goOn', label: translate('drafts.GO_ON') },
      { id: 'discard', label: translate('drafts.DISCARD') },
    ],
    callback: (answer) => {
      onAnswer();
      if (answer?.id === 'goOn') void goOn(draft);
      else if (answer) void offline.removeDraft(draft.key);
    },
    until,
  });
}
