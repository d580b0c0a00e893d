import { log, Runtime } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';

// What is handed to other apps. All of these reject when the phone could not do it, for the caller to tell the user.

export interface ShareLinks {
  /** Opens the record in this app. */
  readonly mobileUrl: string;
  /** Opens it in the CRM's web application, for the types that it has a page for. */
  readonly suiUrl?: string;
}

/** The device's URL of one file, or those of several. */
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

/** Where nothing can be shared, the user is told so. */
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
  // The browser may begin to read it only after the click.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}
