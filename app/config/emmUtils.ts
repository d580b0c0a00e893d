import type { ScreenPrivacyAction } from 'platform';
import { log, Runtime } from 'vkcore';
import { managedApp } from '../auth/managedApp.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EMM_DISABLE_EDIT_ACTIONS, EMM_DISABLE_SCREEN_CAPTURE, EMM_VKM_ACCESS_KEY } from '../vocabulary/managedKeys.ts';

const pageLockedKey = 'Body_disabled';

const cachedValue = (key: string) => ApplicationCacheService.getInstance().get<string>(key);

/** What the company's device management says. Empty where it says nothing, and where there is none. */
export async function getConfigValue(key: string): Promise<string> {
  try {
    return (await Runtime.current.platform.management?.configValue(key)) ?? '';
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`The managed value "${key}" could not be read: `, error);
    return '';
  }
}

/** Locks copying and pasting where the company wants that. Any value means that it does, even "false". */
export function checkAndDisableCopyPaste(): void {
  void lockWhereWanted();
}

async function lockWhereWanted(): Promise<void> {
  if ((await getConfigValue(EMM_DISABLE_EDIT_ACTIONS)) || cachedValue(EMM_DISABLE_EDIT_ACTIONS)) lockPage();
}

function lockPage(): void {
  const cache = ApplicationCacheService.getInstance();
  if (cache.contains(pageLockedKey)) return;
  cache.set(pageLockedKey, true);
  document.getElementById('body')?.classList.add('disable-select');
  const { ended: signal } = Runtime.current;
  document.body.addEventListener('contextmenu', refuse, { signal });
  // On the page, since a long form has its lower fields only later, and before a field could take the text by itself.
  for (const type of ['copy', 'cut', 'paste']) document.addEventListener(type, refuse, { capture: true, signal });
}

function refuse(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Whether the company forbids this device. To be asked only on a device, and where a key is expected: no key opens
 * nothing.
 */
export async function isDeviceRestricted(): Promise<boolean> {
  const key = (await getConfigValue(EMM_VKM_ACCESS_KEY)).trim();
  return key === '' || key !== cachedValue(EMM_VKM_ACCESS_KEY)?.trim();
}

type Operation = (succeed: () => void, fail: (error: unknown) => void) => void;

const operation =
  (action: ScreenPrivacyAction): Operation =>
  (succeed, fail) => {
    const { management } = Runtime.current.platform;
    if (management) management.screenPrivacy(action).then(succeed, fail);
    else fail(new Error('This device can not hide its screen'));
  };

/** Keeps the app out of pictures and recordings of the screen. */
export const blockAppScreen = operation('block');
export const unblockAppScreen = operation('unblock');
/** Hides what the app shows where the phone lists the apps that run. */
export const blockAppSwitcher = operation('block_app_switcher');
export const unblockAppSwitcher = operation('unblock_app_switcher');
/** For the pictures that iOS takes of apps which leave the front. */
export const initIosSnapShotListeners = operation('initIosSnapShotListeners');

/** From now on the app does what the company's device management wants. */
export function obeyManagement(runtime: Runtime): void {
  runtime.fill(managedApp, { getConfigValue, checkAndDisableCopyPaste });
  if (runtime.platform.management) void hideScreen();
}

async function hideScreen(): Promise<void> {
  if (!(await getConfigValue(EMM_DISABLE_SCREEN_CAPTURE))) return;
  const fail = (error: unknown) => log.VKCoreLogger.getLogger().error('The screen could not be hidden: ', error);
  blockAppScreen(() => {}, fail);
  blockAppSwitcher(() => {}, fail);
}
