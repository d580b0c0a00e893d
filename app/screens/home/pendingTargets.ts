import { log, webstore } from 'vkcore';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { navigateToEntityViews, takeLink } from '../../navigation/deepLinking.ts';
import { handleNotificationNavigation, type NotifiedRecord } from '../../navigation/notificationUtils.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import type { SharedFileEntry } from '../../shell/navigationParameters.ts';
import { NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Reminder of an appointment, as the phone returns it when the user taps it. */
interface Reminder {
  readonly extra?: { readonly id?: unknown };
}

/**
 * Opens what arrived before the app was ready, such as a link or shared files, or the record to which the user was
 * adding a file. Only the first target opens. The others are dropped, except for the record.
 */
export async function openPendingTarget(): Promise<void> {
  const cache = ApplicationCacheService.getInstance();
  const link = cache.getAndDelete<string>(Constants.DEEPLINK_KEY);
  const notification = cache.getAndDelete<NotifiedRecord>(Constants.NOTIFICATION_KEY);
  const reminder = cache.getAndDelete<Reminder>(Constants.LOCAL_NOTIFICATION_KEY);
  const files = cache.getAndDelete<readonly SharedFileEntry[]>(Constants.SHARELIST_FILES);
  if (link && openLink(link)) return;
  if (files) {
    handleNavigation(Constants.NAVIGATION_ACTION_SHARE_LIST, undefined, undefined, undefined, { fileUrls: files });
    return;
  }
  if (notification && (await handleNotificationNavigation(notification))) return;
  if (returnToAttachment()) return;
  if (reminder?.extra?.id) openSummary('appointments', reminder.extra.id);
}

/** Returns false for an invalid link, or one without an object. */
function openLink(link: string): boolean {
  try {
    const address = new URL(link);
    if (!address.searchParams.has('host')) return navigateToEntityViews(address);
    // The link arrived while the phone was verifying the user.
    takeLink(link);
    return true;
  } catch (error) {
    log.VKCoreLogger.getLogger().error('home: Failed to read a pending link: ', error);
    return false;
  }
}

/** Returns to the record that the user was adding a file to, or to a new one if it wasn't saved yet. */
function returnToAttachment(): boolean {
  const store = webstore.WebStoreFactory.getLocalStore();
  const [, objectName, key] = /^([^=]+)=(.+)$/.exec(String(store.get(Constants.REDIRECT_TO_ATTACHMENT))) ?? [];
  store.delete(Constants.REDIRECT_TO_ATTACHMENT);
  if (!objectName) return false;
  if (key === 'undefined') handleNavigation(Constants.NAVIGATION_ACTION_CREATE, objectName);
  else openSummary(objectName, key);
  return true;
}

function openSummary(objectName: string, key: unknown): void {
  handleNavigation(NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, objectName, undefined, undefined, { key });
}
