import { log, Runtime, util } from 'vkcore';
import { downloadFileFromBlob, shareFiles } from '../../device/shareHandler.ts';
import { closeAlert, openInprogressAlert, showAlert } from '../../dialogs/dialogUtils.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

const subject = 'Corvane VK Sales Mobile - App Log';

async function shareLog(): Promise<void> {
  showAlert({ message: 'Generating and exporting the log archive..', nonDismissable: true });
  openInprogressAlert();
  try {
    const { url } = await log.LogCategorize.getInstance().exportApplicationLog(0);
    const { dirDirectory } = log.LogCategorize.getInstance();
    const archive = Runtime.current.platform.fileUrls.of({ root: dirDirectory, path: url.devicePath });
    closeAlert();
    await shareFiles(archive, subject, 'Log File Attached');
  } catch (error) {
    closeAlert();
    throw error;
  }
}

/** Hands the user the archive that tells support what went wrong. */
export async function exportLog(): Promise<void> {
  logGesture(Constants.EXPORT_LOG);
  try {
    if (util.Utility.isOnDevice()) {
      await shareLog();
      return;
    }
    const logs = log.LogCategorize.getInstance();
    downloadFileFromBlob(await logs.exportApplicationLogForWeb(), logs.getTodayExportZipName());
  } catch (error) {
    log.VKCoreLogger.getLogger().error('settings: exportLog', error);
    const reason = error instanceof Error ? error.message : '';
    showAlert({ title: 'Error in exporting logs', message: `Export archive not generated [E${reason}]` });
  }
}
