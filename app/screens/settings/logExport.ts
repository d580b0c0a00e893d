import { log, Runtime, util } from 'vkcore';
import { closeAlert, openInprogressAlert, showAlert } from '../../dialogs/dialogUtils.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

const subject = 'Corvane VK Sales Mobile - App Log';

function download(file: Blob, name: string): void {
  const url = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href: url, download: name }).click();
  // The browser may begin to read it only after the click.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

/** By the phone's share sheet, where it takes files. */
async function share(archive: Blob, name: string): Promise<void> {
  const files = [new File([archive], name, { type: 'application/zip' })];
  if (!navigator.canShare?.({ files })) {
    download(archive, name);
    return;
  }
  try {
    await navigator.share({ files, title: subject, text: 'Log File Attached' });
  } catch (error) {
    // The user closed the sheet.
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
  }
}

async function shareLog(): Promise<void> {
  showAlert({ message: 'Generating and exporting the log archive..', nonDismissable: true });
  openInprogressAlert();
  try {
    const { url } = await log.LogCategorize.getInstance().exportApplicationLog(0);
    const { dirDirectory } = log.LogCategorize.getInstance();
    const archive = await Runtime.current.platform.files.readBlob({ root: dirDirectory, path: url.devicePath });
    closeAlert();
    await share(archive, url.devicePath.split('/').at(-1) ?? '');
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
    download(await logs.exportApplicationLogForWeb(), logs.getTodayExportZipName());
  } catch (error) {
    log.VKCoreLogger.getLogger().error('settings: exportLog', error);
    const reason = error instanceof Error ? error.message : '';
    showAlert({ title: 'Error in exporting logs', message: `Export archive not generated [E${reason}]` });
  }
}
