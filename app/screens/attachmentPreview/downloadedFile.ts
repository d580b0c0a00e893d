import type { FileOpener } from 'platform';
import { Runtime, services, util } from 'vkcore';
import { type ShownFile, showBlob, showDeviceFile } from '../../device/shownFile.ts';
import { decodeToBytes } from '../../shell/formatting/base64.ts';

/** A file that the device has, and the page can show. */
export interface DownloadedFile extends ShownFile {
  /** The device's URL. Undefined in a browser. */
  readonly path?: string;
  readonly contentType: string;
  /** Bytes. */
  readonly size: number;
}

/** Where the store says that the file is: its path on a device, or the key of its content in a browser. */
interface StoredPlace {
  readonly attachmentLocalUrl?: string | undefined;
  readonly data?: string | undefined;
}

/** Undefined when the file has not come. */
export async function openDownloaded(
  { attachmentLocalUrl: path, data: key }: StoredPlace,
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

/** What no folder takes in a name. */
const toFolderName = (fileName: string) => fileName.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_').replace(/^\.+/, '') || 'file';

/**
 * Hands a file of the device to the app that the phone has for its kind. The device keeps it under a number, so that app gets
 * a copy with its name. False when there is no such app.
 */
export async function openElsewhere(opener: FileOpener, file: DownloadedFile, fileName: string): Promise<boolean> {
  const { files, fileUrls } = Runtime.current.platform;
  const kept = file.path && fileUrls.place(file.path);
  if (!kept) throw new Error('The file lies outside the folders of the app');
  const copy = { root: 'temp', path: `opened/${toFolderName(fileName)}` } as const;
  await files.copy(kept, copy);
  return opener.open(fileUrls.of(copy), file.contentType);
}

/** Puts a copy where the user finds it: among the documents of the phone, or where the browser saves files. */
export async function saveCopy({ path, url }: DownloadedFile, fileName: string): Promise<void> {
  const name = toFolderName(fileName);
  if (!path) {
    Object.assign(document.createElement('a'), { href: url, download: name }).click();
    return;
  }
  const { files, fileUrls } = Runtime.current.platform;
  const place = fileUrls.place(path);
  if (!place) throw new Error('The file lies outside the folders of the app');
  await files.copy(place, { root: 'documents', path: name });
}
