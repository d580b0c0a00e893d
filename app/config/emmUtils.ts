import { log, Runtime } from 'vkcore';
import { managedApp } from '../auth/managedApp.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EMM_DISABLE_EDIT_ACTIONS, EMM_DISABLE_SCREEN_CAPTURE, EMM_VKM_ACCESS_KEY } from '../vocabulary/managedKeys.ts';
import { blockAppScreen, blockAppSwitcher } from './screenPrivacy.ts';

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
