import { log, Runtime } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';

// Functions that share content with other apps. They reject if the phone fails to share, so that the caller can inform
// the user.

export interface ShareLinks {
  /** Opens the record in this app. */
  readonly mobileUrl: string;
  /** Opens the record in the CRM's web application. Undefined for types that have no page there. */
  readonly suiUrl?: string;
}

/** URL of a file on the device, or URLs of several files. */
type SharedFiles = string | readonly string[];

const listOf = (files: SharedFiles) => (typeof files === 'string' ? [files] : files);

async function logged(sharing: Promise<boolean>): Promise<void> {
  try {
    log.VKCoreLogger.getLogger().info('Shared Successfully: ', await sharing);
  } catch (error) {
    log.VKCoreLogger.getLogger().info('Sharing failed with message: ', error);
    throw error;
  }
}

export async function shareFiles(files: SharedFiles, subject: string, message: string): Promise<void> {
  const { shareSheet } = Runtime.current.platform;
  if (!shareSheet) throw new Error('Share is not supported');
  await logged(shareSheet.share({ title: subject, text: message, files: listOf(files) }));
}

export async function shareViaEmail(
  files: SharedFiles,
  subject: string,
  message: string,
  recipients: readonly string[] = [],
): Promise<void> {
  const { shareSheet } = Runtime.current.platform;
  if (!shareSheet) throw new Error('Share via Email is not supported');
  await logged(shareSheet.mail({ title: subject, text: message, files: listOf(files), recipients }));
}

/** Shares the links of a record. If the device can't share anything, informs the user instead. */
export async function shareLink(label: string | undefined, { mobileUrl, suiUrl }: ShareLinks): Promise<void> {
  const { shareSheet } = Runtime.current.platform;
  if (!shareSheet) {
    showAlert({ title: say('shareList.NO_SHARING_TITLE'), message: say('shareList.NO_SHARING') });
    return;
  }
  const lines = [say('shareList.INTRO_STRING', label ?? ''), say('shareList.MOBILE_STRING', mobileUrl)];
  if (suiUrl) lines.push(say('shareList.WEB_STRING', suiUrl));
  await logged(shareSheet.share({ title: say('shareList.SHARE_VIA'), text: lines.join(' \n') }));
}

/** Lets the browser save a file. */
export function downloadFileFromBlob(file: Blob | undefined, name: string): void {
  if (!file) return;
  const url = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href: url, download: name }).click();
  // The browser may not begin to read the file until after the click.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}
