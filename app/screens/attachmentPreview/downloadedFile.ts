import type { FileOpener } from 'platform';
import { Runtime, services, util } from 'vkcore';
import { type ShownFile, showBlob, showDeviceFile } from '../../device/shownFile.ts';
import { decodeToBytes } from '../../shell/formatting/base64.ts';

/** A downloaded file that the page can show. */
export interface DownloadedFile extends ShownFile {
  /** URL of the file on the device. Undefined in a browser. */
  readonly path?: string;
  readonly contentType: string;
  /** In bytes. */
  readonly size: number;
}

/** Location of the file: its path on a device, or the key of its content in a browser. */
interface FileLocation {
  readonly attachmentLocalUrl?: string | undefined;
  readonly data?: string | undefined;
}

/** Returns undefined if the file wasn't downloaded. */
export async function openDownloaded(
  { attachmentLocalUrl: path, data: key }: FileLocation,
  contentType: string,
): Promise<DownloadedFile | undefined> {
  if (path) {
    const size = await util.File.checkFileSize(path);
    return { ...(await showDeviceFile(path)), path, contentType, size };
  }
  const content = key && (await (await services.AttachmentsProvider.getInstance()).getAttachmentData(key));
  if (typeof content !== 'string') return undefined;
  const blob = new Blob([decodeToBytes(content)], { type: contentType });
  return { ...showBlob(blob), contentType, size: blob.size };
}

/** Replaces characters that file names can't contain. */
const toValidFileName = (fileName: string) =>
  fileName.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_').replace(/^\.+/, '') || 'file';

/**
 * Opens a file in another app that supports its type. Returns false if there is no such app. The device stores the file
 * under a number, so the other app gets a copy with its real name.
 */
export async function openInOtherApp(opener: FileOpener, file: DownloadedFile, fileName: string): Promise<boolean> {
  const { files, fileUrls } = Runtime.current.platform;
  const storedFile = file.path && fileUrls.place(file.path);
  if (!storedFile) throw new Error("The file isn't in a folder of the app");
  const copy = { root: 'temp', path: `opened/${toValidFileName(fileName)}` } as const;
  await files.copy(storedFile, copy);
  return opener.open(fileUrls.of(copy), file.contentType);
}

/** Saves a copy where the user can find it: in the phone's documents, or in the browser's downloads. */
export async function saveCopy({ path, url }: DownloadedFile, fileName: string): Promise<void> {
  const name = toValidFileName(fileName);
  if (!path) {
    Object.assign(document.createElement('a'), { href: url, download: name }).click();
    return;
  }
  const { files, fileUrls } = Runtime.current.platform;
  const storedFile = fileUrls.place(path);
  if (!storedFile) throw new Error("The file isn't in a folder of the app");
  await files.copy(storedFile, { root: 'documents', path: name });
}
