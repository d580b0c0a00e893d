import { log, model, type Runtime, util, webstore } from 'vkcore';
import { isSameServer, registrableNameOf } from '../auth/serverName.ts';
import { showAlert, showConfirm } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/deepLink.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { VkRouter } from '../shell/router.ts';
import { countPendingRecords } from '../shell/unsentRecords.ts';
import { NAVIGATION_ACTION_PRIMARY_KEY_EDIT, NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY } from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { isAppReady, runAfterStartDelay } from './arrival.ts';

declare global {
  /** In browsers, other code calls this to open a link in the app. */
  var handleOpenURL: ((address: unknown) => void) | undefined;
  /** Link that arrived before the app could handle it. */
  var _savedOpenURL: unknown;
}

/** Starts to handle the links that open the app. */
export function receiveLinks(runtime: Runtime): void {
  const receive = (address: unknown) => {
    if (typeof address === 'string') runAfterStartDelay(runtime, () => takeLink(address));
  };
  if (util.Utility.isOnDevice()) util.AppHandler.setOnOpenUrl(receive);
  else globalThis.handleOpenURL = receive;
  receive(globalThis._savedOpenURL);
  globalThis._savedOpenURL = undefined;
}

/**
 * Opens a link. If that isn't possible yet, the link stays in the cache, where the login screen and the home screen
 * look for it.
 */
export function takeLink(address: string): void {
  const cache = ApplicationCacheService.getInstance();
  cache.set(Constants.DEEPLINK_KEY, address);
  if (!isAppReady()) return;
  try {
    const link = new URL(address);
    const host = link.searchParams.get('host');
    if (host && !isSameServer(host, String(webstore.WebStoreFactory.getSessionStore().get('host')))) {
      askToChangeServer(host);
      return;
    }
    cache.delete(Constants.DEEPLINK_KEY);
    navigateToEntityViews(link);
  } catch (error) {
    cache.delete(Constants.DEEPLINK_KEY);
    log.VKCoreLogger.getLogger().error('deepLinking: handleDeeplinkNavigation', error);
  }
}

/**
 * Asks before the user signs in to another server: anyone can create such a link, and it interrupts the user's work.
 * The login screen then finds the link in the cache.
 */
function askToChangeServer(host: string): void {
  const unsent = countPendingRecords();
  showConfirm({
    title: say('deepLink.LEAVE_TITLE', registrableNameOf(host)),
    message: unsent > 0 ? say('deepLink.LEAVE_UNSENT', unsent) : say('deepLink.LEAVE'),
    items: [
      { id: 'no', label: say('deepLink.STAY') },
      { id: 'yes', label: say('deepLink.SIGN_IN') },
    ],
    callback: (choice) => {
      if (choice?.id === 'yes') handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'login');
      else ApplicationCacheService.getInstance().delete(Constants.DEEPLINK_KEY);
    },
  });
}

/** States whose screens can show any type of record. */
const statesOfRecords: readonly (string | undefined)[] = ['list', 'summary', 'edit'];

/**
 * Informs the user if the link contains an unknown object type. The screen itself can only report that loading failed.
 */
async function reportUnknownType(entity: string): Promise<void> {
  if (!statesOfRecords.includes(VkRouter.getInstance().getCurrentStateName())) return;
  // The login also loads this module, but doesn't need the application definition.
  const { isKnownType } = await import('./knownTypes.ts');
  if (!(await isKnownType(entity))) showAlert({ message: say('deepLink.UNKNOWN') });
}

/** Opens the screen that a link refers to. Returns false if there is none, or if opening it failed. */
export function navigateToEntityViews({ searchParams }: URL): boolean {
  const entity = searchParams.get('entity');
  const key = searchParams.get('key');
  const action = searchParams.get('action');
  // An outside link must not lead to another sign-in without asking the user.
  if (!entity || entity === Constants.ROUTER_STATE_LOGIN) return false;
  // Gets the logger now, since the app may have ended by the time `reportUnknownType` fails.
  const logger = log.VKCoreLogger.getLogger();
  try {
    if (action === Constants.ROUTER_STATE_CREATE) {
      handleNavigation(Constants.NAVIGATION_ACTION_CREATE, entity);
    } else if (!key) {
      const { NAVIGATOR_ITEM_ACTION } = model.UserActionType;
      handleNavigation(Constants.NAVIGATION_ACTION_MENU, entity, undefined, NAVIGATOR_ITEM_ACTION);
    } else {
      const isEdit = action === Constants.ROUTER_STATE_EDIT;
      const target = isEdit ? NAVIGATION_ACTION_PRIMARY_KEY_EDIT : NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY;
      handleNavigation(target, entity, undefined, undefined, { key });
    }
    reportUnknownType(entity).catch((error) =>
      logger.error('deepLinking: Failed to look up the type in a link: ', error),
    );
    return true;
  } catch (error) {
    logger.error('deepLinking: navigateToEntityViews', error);
    return false;
  }
}
