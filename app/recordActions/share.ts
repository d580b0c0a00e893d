import { util, webstore } from 'vkcore';
import { shareLink } from '../device/shareHandler.ts';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say as errorInfoTexts } from '../i18n/errorInfo.ts';
import { say as recordActionsTexts } from '../i18n/recordActions.ts';
import { either } from '../i18n/translate.ts';
import type { ActionRequest } from './actionRequest.ts';
import { makeShareLinks } from './shareLinks.ts';

const say = either(errorInfoTexts, recordActionsTexts);

/** Hands the links of a record to the app that the user picks. */
export async function shareRecord({ objectName, key, relatedObject, labelSingular }: ActionRequest): Promise<void> {
  const sharedKey = relatedObject ? relatedObject.itemKey?.value : key;
  // No server knows it, and a link to it would lead nobody there.
  if (util.Utility.isLocalPrimaryKey(sharedKey)) {
    showAlert({ message: say('errorMessages.SHARE_UNSENT') });
    return;
  }
  try {
    const host = String(webstore.WebStoreFactory.getSessionStore().get(util.Constants.HOST_KEY));
    await shareLink(labelSingular, makeShareLinks(host, relatedObject?.name ?? objectName, sharedKey));
  } catch {
    showAlert({ title: say('errorMessages.ERROR_TITLE'), message: say('errorMessages.SHARE_LINK_ERROR') });
  }
}
