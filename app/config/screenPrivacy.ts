import type { ScreenPrivacyAction } from 'platform';
import { Runtime } from 'vkcore';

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
