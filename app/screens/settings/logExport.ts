/*
 * Hands the app's logs to the user, through the share dialog on a device and as a download
 * elsewhere. Errors while creating or handing over the archive are logged and shown in an alert,
 * so they don't reach the caller.
 */
import { log, Runtime, util } from 'vkcore';
import { downloadFileFromBlob, shareFiles } from '../../device/shareHandler.ts';
import { closeAlert, openInprogressAlert, showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/settings.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

const subject = 'Corvane VK Sales Mobile - App Log';

/** Creates the archive while the user waits. Returns its URL on the phone. */
async function makeArchive(): Promise<string> {
  showAlert({ message: say('settings.EXPORT_RUNNING'), nonDismissable: true });
  openInprogressAlert();
  try {
    const logs = log.LogCategorize.getInstance();
    const { url } = await logs.exportApplicationLog(0);
    return Runtime.current.platform.fileUrls.of({ root: logs.dirDirectory, path: url.devicePath });
  } finally {
    // The user can't dismiss the waiting alert, so it has to be closed after a failure too. This
    // happens before `exportLog` shares the file or shows its own alert.
    closeAlert();
  }
}

/** Gives the user an archive of the logs for support. */
export async function exportLog(): Promise<void> {
  logGesture(Constants.EXPORT_LOG);
  try {
    if (util.Utility.isOnDevice()) {
      await shareFiles(await makeArchive(), subject, 'Log File Attached');
      return;
    }
    const logs = log.LogCategorize.getInstance();
    downloadFileFromBlob(await logs.exportApplicationLogForWeb(), logs.getTodayExportZipName());
  } catch (error) {
    log.VKCoreLogger.getLogger().error('settings: exportLog', error);
    // A thrown value that isn't an `Error` has no dependable message, so the reason stays empty.
    const reason = error instanceof Error ? error.message : '';
    showAlert({
      title: say('settings.EXPORT_FAILED_TITLE'),
      message: say('settings.EXPORT_FAILED', reason),
    });
  }
}
