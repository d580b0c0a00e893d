import { util, webstore } from 'vkcore';
import { shareLink } from '../device/shareHandler.ts';
import { showAlert } from '../dialogs/dialogUtils.ts';
import type { ActionRequest } from './actionRequest.ts';
import { makeShareLinks } from './shareLinks.ts';
import { textOf } from './texts.ts';

/** Hands the links of a record to the app that the user picks. */
export async function shareRecord({ objectName, key, relatedObject, labelSingular }: ActionRequest): Promise<void> {
  try {
    const host = String(webstore.WebStoreFactory.getSessionStore().get(util.Constants.HOST_KEY));
    const links = relatedObject
      ? makeShareLinks(host, relatedObject.name, relatedObject.itemKey?.value)
      : makeShareLinks(host, objectName, key);
    await shareLink(labelSingular, links);
  } catch {
    showAlert({ title: textOf('errorMessages.ERROR_TITLE'), message: textOf('errorMessages.SHARE_LINK_ERROR') });
  }
}
