import type { IncomingShare, SharedItem } from 'platform';
import { log, model, Runtime } from 'vkcore';
import type { SharedFileEntry } from '../shell/navigationParameters.ts';
import { VkRouter } from '../shell/router.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { isAppReady } from './arrival.ts';
import { HandOver } from './handOver.ts';

/** Files that the user has shared with the app, stored until the home screen opens. */
const sharedFiles = new HandOver<readonly SharedFileEntry[]>(Constants.SHARELIST_FILES);

/** Some apps only send a file's content URI, which the core can read as well. */
function pathOf({ path, uri = '' }: SharedItem): string {
  if (!path) return uri;
  return path.startsWith('file://') ? path : `file://${path}`;
}

function toEntry(item: SharedItem): readonly SharedFileEntry[] {
  const { name, from } = item;
  const path = pathOf(item);
  return path ? [{ path, ...(name && { name }), ...(from && { from }) }] : [];
}

function receiveShare({ action, groups }: IncomingShare): void {
  if (action !== 'SEND') return;
  logGesture(model.UserActionType.SHARE_ATTACHMENT);
  const fileUrls = groups.flat().flatMap(toEntry);
  if (isAppReady()) handleNavigation(Constants.NAVIGATION_ACTION_SHARE_LIST, '', undefined, undefined, { fileUrls });
  else sharedFiles.put(fileUrls);
}

/** Starts to handle the files that the user shares from other apps. */
export function setUpVKOpenWith(): void {
  const { platform, ended } = Runtime.current;
  try {
    const unsubscribe = platform.incomingShares?.on(receiveShare);
    if (unsubscribe) ended.addEventListener('abort', unsubscribe);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to receive files from other apps: ', error);
  }
}

/**
 * Leaves the list of shared files when the app goes to the background. The user may return with other files, and the
 * list would be outdated.
 */
export function exitPageWhenPaused(): void {
  if (VkRouter.getInstance().getCurrentStateName() !== Constants.ROUTER_STATE_SHARE_LIST) return;
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'home');
}

export const getFileNameFromFileUrl = (url: string): string => url.slice(url.lastIndexOf('/') + 1);

export const getFileExtension = (name: string): string => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

export const isImage = (name: string): boolean => /^(png|jpe?g|bmp)$/.test(getFileExtension(name));
