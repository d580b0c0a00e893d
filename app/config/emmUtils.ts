import type { ScreenPrivacyAction } from 'platform';
import { log, Runtime } from 'vkcore';
import { managedApp } from '../auth/managedApp.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EMM_DISABLE_EDIT_ACTIONS, EMM_DISABLE_SCREEN_CAPTURE, EMM_VKM_ACCESS_KEY } from '../vocabulary/managedKeys.ts';

const pageLockedKey = 'Body_disabled';

const cachedValue = (key: string) => ApplicationCacheService.getInstance().get<string>(key);

/**
 * Returns a value that the company's device management has set. Empty if it's not set, or if there is no device
 * management.
 */
export async function getConfigValue(key: string): Promise<string> {
  try {
    return (await Runtime.current.platform.management?.configValue(key)) ?? '';
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Failed to read the managed value "${key}": `, error);
    return '';
  }
}

/** Disables copy and paste if the company wants that. Any value turns this on, even "false". */
export function checkAndDisableCopyPaste(): void {
  void lockPageIfRequired();
}

async function lockPageIfRequired(): Promise<void> {
  if ((await getConfigValue(EMM_DISABLE_EDIT_ACTIONS)) || cachedValue(EMM_DISABLE_EDIT_ACTIONS)) lockPage();
}

function lockPage(): void {
  const cache = ApplicationCacheService.getInstance();
  if (cache.contains(pageLockedKey)) return;
  cache.set(pageLockedKey, true);
  document.getElementById('body')?.classList.add('disable-select');
  const { ended: signal } = Runtime.current;
  document.body.addEventListener('contextmenu', cancelEvent, { signal });
  // Listens on the document because long forms add their lower fields later. Captures the events before a field can
  // handle them itself.
  for (const type of ['copy', 'cut', 'paste']) document.addEventListener(type, cancelEvent, { capture: true, signal });
}

function cancelEvent(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Whether the company blocks this device. Call this only on a device, and only if a key is expected: an empty key never
 * grants access.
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
    else fail(new Error('This device does not support hiding the screen'));
  };

/** Blocks screenshots and screen recordings of the app. */
export const blockAppScreen = operation('block');
export const unblockAppScreen = operation('unblock');
/** Hides the app's content in the phone's list of running apps. */
export const blockAppSwitcher = operation('block_app_switcher');
export const unblockAppSwitcher = operation('unblock_app_switcher');
/** Handles the snapshots that iOS takes of apps when they go to the background. */
export const initIosSnapShotListeners = operation('initIosSnapShotListeners');

/** Applies the rules of the company's device management from now on. */
export function applyManagementRules(runtime: Runtime): void {
  runtime.provide(managedApp, { getConfigValue, checkAndDisableCopyPaste });
  if (runtime.platform.management) void hideScreen();
}

async function hideScreen(): Promise<void> {
  if (!(await getConfigValue(EMM_DISABLE_SCREEN_CAPTURE))) return;
  const fail = (error: unknown) => log.VKCoreLogger.getLogger().error('Failed to hide the screen: ', error);
  blockAppScreen(() => {}, fail);
  blockAppSwitcher(() => {}, fail);
}
