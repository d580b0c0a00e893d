import { log, model, type Runtime, util, webstore } from 'vkcore';
import { isSameServer, registrableNameOf } from '../auth/serverName.ts';
import { showAlert, showConfirm } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/deepLink.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { VkRouter } from '../shell/router.ts';
import { countUnsentRecords } from '../shell/unsentRecords.ts';
import { Constants } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { afterArrival, isAppReady } from './arrival.ts';

declare global {
  /** In browsers, code that has a link for the app passes it to this. */
  var handleOpenURL: ((address: unknown) => void) | undefined;
  /** A link that came before the app could take it. */
  var _savedOpenURL: unknown;
}

/** From now on takes the addresses that the app is opened with. */
export function receiveLinks(runtime: Runtime): void {
  const receive = (address: unknown) => {
    if (typeof address === 'string') afterArrival(runtime, () => takeLink(address));
  };
  if (util.Utility.isOnDevice()) util.AppHandler.setOnOpenUrl(receive);
  else globalThis.handleOpenURL = receive;
  receive(globalThis._savedOpenURL);
  globalThis._savedOpenURL = undefined;
}

/** A link that can't be followed yet stays in the cache, where the login screen and the home screen look for one. */
export function takeLink(address: string): void {
  const cache = ApplicationCacheService.getInstance();
  cache.set(Constants.DEEPLINK_KEY, address);
  if (!isAppReady()) return;
  try {
    const link = new URL(address);
    const host = link.searchParams.get('host');
    if (host && !isSameServer(host, String(webstore.WebStoreFactory.getSessionStore().get('host')))) {
      askToLeave(host);
      return;
    }
    cache.delete(Constants.DEEPLINK_KEY);
    navigateToEntityViews(link);
  } catch (error) {
    cache.delete(Constants.DEEPLINK_KEY);
    log.VKCoreLogger.getLogger().error('deepLinking: handleDeeplinkNavigation', error);
  }
}

/** Anybody can write a link, and this one takes the user out of their work. The login screen finds it in the cache. */
function askToLeave(host: string): void {
  const unsent = countUnsentRecords();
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

/** The states whose screens are for any type of record. */
const statesOfRecords: readonly (string | undefined)[] = ['list', 'summary', 'edit'];

/** The screen can only say that it did not work. */
async function tellIfUnknown(entity: string): Promise<void> {
  if (!statesOfRecords.includes(VkRouter.getInstance().getCurrentStateName())) return;
  // The login has this module too, and needs no definition.
  const { isKnownType } = await import('./knownTypes.ts');
  if (!(await isKnownType(entity))) showAlert({ message: say('deepLink.UNKNOWN') });
}

/** Opens what a link names. False when it names nothing, or that failed. */
export function navigateToEntityViews({ searchParams }: URL): boolean {
  const entity = searchParams.get('entity');
  const key = searchParams.get('key');
  const action = searchParams.get('action');
  // Nobody outside may lead the user to another sign-in without a question.
  if (!entity || entity === Constants.ROUTER_STATE_LOGIN) return false;
  // The app may have ended when the look for the type fails.
  const logger = log.VKCoreLogger.getLogger();
  try {
    if (action === Constants.ROUTER_STATE_CREATE) {
      handleNavigation(Constants.NAVIGATION_ACTION_CREATE, entity);
    } else if (!key) {
      const { NAVIGATOR_ITEM_ACTION } = model.UserActionType;
      handleNavigation(Constants.NAVIGATION_ACTION_MENU, entity, undefined, NAVIGATOR_ITEM_ACTION);
    } else {
      const { NAVIGATION_ACTION_PRIMARY_KEY_EDIT, NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY } = Constants;
      const isEdit = action === Constants.ROUTER_STATE_EDIT;
      const target = isEdit ? NAVIGATION_ACTION_PRIMARY_KEY_EDIT : NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY;
      handleNavigation(target, entity, undefined, undefined, { key });
    }
    tellIfUnknown(entity).catch((error) =>
      logger.error('deepLinking: the type in a link can not be looked up: ', error),
    );
    return true;
  } catch (error) {
    logger.error('deepLinking: navigateToEntityViews', error);
    return false;
  }
}
