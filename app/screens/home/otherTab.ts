import { offline, Runtime, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/syncBanner.ts';
import { leaveAllScreens } from '../../navigation/actionHandler.ts';
import { Constants } from '../../vocabulary/index.ts';

const messageId = 'otherTabClosed';

/**
 * If another tab uses the database, offers to reload the app while that tab is closed. Otherwise, changes that were
 * saved offline there would stay on the device until the next start.
 */
export async function offerDatabase(): Promise<void> {
  const { ended, platform } = Runtime.current;
  if (!(await offline.PersistenceManager.getInstance()).isInOtherTab()) return;
  // Otherwise, this tab would only say that nothing is on the phone.
  if (util.Utility.isOffline()) {
    const message = say('syncBanner.OFFLINE_OTHER_TAB');
    showMessage({ message, type: 'MESSAGE_TYPE_INFO', isToastBanner: true, autoTimeout: Constants.BANNER_TIMER });
  }
  platform.databases.followOtherTabs?.((useDatabase) => {
    if (useDatabase) {
      PageMessages.getInstance().remove((message) => message.messageId === messageId);
      return;
    }
    showMessage({
      message: say('syncBanner.OTHER_TAB_CLOSED'),
      type: 'MESSAGE_TYPE_INFO',
      messageId,
      isToastBanner: true,
      buttonLabel: say('syncBanner.RELOAD'),
      callback: () =>
        leaveAllScreens.current(() => {
          // Otherwise, the browser would ask about the discarded input again.
          Runtime.current.end();
          location.reload();
        }),
    });
  }, ended);
}
