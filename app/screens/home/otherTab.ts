import { offline, Runtime } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/syncBanner.ts';

/**
 * If another tab uses the database, offers to reload the app as soon as that tab is closed. Otherwise, changes that were
 * saved offline there would stay on the device until the next start.
 */
export async function offerDatabase(): Promise<void> {
  const { ended, platform } = Runtime.current;
  if (!(await offline.PersistenceManager.getInstance()).isInOtherTab()) return;
  await platform.databases.untilFree?.(ended);
  showMessage({
    message: say('syncBanner.OTHER_TAB_CLOSED'),
    type: 'MESSAGE_TYPE_INFO',
    messageId: 'otherTabClosed',
    isToastBanner: true,
    buttonLabel: say('syncBanner.RELOAD'),
    callback: () => location.reload(),
  });
}
