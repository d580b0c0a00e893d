import { log, Runtime, util, webstore } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import type { ActionRequest } from './actionRequest.ts';
import { makeShareLinks, type ShareLinks } from './shareLinks.ts';
import { textOf } from './texts.ts';

/** Hands the links of a record to the app that the user picks. */
export async function shareLink(label: string | undefined, { mobileUrl, suiUrl }: ShareLinks): Promise<void> {
  const { shareSheet } = Runtime.current.platform;
  if (!shareSheet) {
    showAlert({ title: 'Sorry', message: 'Your device does not support sharing' });
    return;
  }
  const lines = [textOf('shareList.INTRO_STRING', label ?? ''), textOf('shareList.MOBILE_STRING', mobileUrl)];
  if (suiUrl) lines.push(textOf('shareList.WEB_STRING', suiUrl));
  const isShared = await shareSheet.share({ title: 'Share via', text: lines.join(' \n') });
  if (isShared) log.VKCoreLogger.getLogger().info('Shared Successfully.');
}

export async function shareRecord({ objectName, key, relatedObject, labelSingular }: ActionRequest): Promise<void> {
  try {
    const host = String(webstore.WebStoreFactory.getSessionStore().get(util.Constants.HOST_KEY));
    const links = relatedObject
      ? makeShareLinks(host, relatedObject.name, relatedObject.itemKey?.value)
      : makeShareLinks(host, objectName, key);
    await shareLink(labelSingular, links);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Sharing failed with message: ', error);
    showAlert({ title: textOf('errorMessages.ERROR_TITLE'), message: textOf('errorMessages.SHARE_LINK_ERROR') });
  }
}
