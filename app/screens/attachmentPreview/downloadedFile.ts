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
