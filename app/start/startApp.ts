import { bindNodes } from 'kxs/kxbindingprovider';
import { Config } from 'kxs/kxconfig';
import type { Platform } from 'platform';
import { log, type Runtime, startCoreForSignIn, util } from 'vkcore';
import { applyManagementRules } from '../config/emmUtils.ts';
import { directionOf } from '../i18n/direction.ts';
import { getTextLocale } from '../i18n/textLocale.ts';
import { receiveLinks } from '../navigation/deepLinking.ts';
import { setNotificationHandlers } from '../navigation/notificationUtils.ts';
import { followKeyboard } from '../shell/followKeyboard.ts';
import { AppController } from './appController.ts';
import { alertOnDatabaseLoss } from './databaseLoss.ts';
import { manageLifeCycle } from './lifeCycleManager.ts';
import { alertOnUnusableSetup } from './unusableSetup.ts';

/** Starts the app on the start page, beginning with the login. */
export function startApp(platform: Platform, page: HTMLElement): Runtime {
  const runtime = startCoreForSignIn(platform);
  // The login is only available in English, but the page must not change its direction after the user has signed in.
  document.documentElement.dir = directionOf(util.Utility.getUserLocale());
  // Calendars and charts name days, months and large numbers in the same language as the texts around them.
  Config.setWordsLocale(getTextLocale);
  runtime.ended.addEventListener('abort', () => Config.setWordsLocale(undefined));
  applyManagementRules(runtime);
  followKeyboard(runtime);
  manageLifeCycle(runtime);
  receiveLinks(runtime);
  setNotificationHandlers(runtime);
  alertOnDatabaseLoss(runtime);
  alertOnUnusableSetup(runtime);
  if (platform.incomingShares) void receiveShares(runtime);

  const controller = new AppController();
  bindNodes(page, { $data: controller });
  controller.start();
  return runtime;
}

async function receiveShares({ ended }: Runtime): Promise<void> {
  try {
    const { setUpVKOpenWith } = await import('../navigation/shareUtils.ts');
    if (!ended.aborted) setUpVKOpenWith();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to prepare for content shared by other apps: ', error);
  }
}
