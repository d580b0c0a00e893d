import { Runtime, services, type state, util } from 'vkcore';
import { downloadFileFromBlob, shareViaEmail } from '../device/shareHandler.ts';

export type DownloadedFile = NonNullable<NonNullable<state.State['urlDownload'][string]>['data']>;

async function readDownload({ localUrl, type }: DownloadedFile): Promise<Blob> {
  const text = await (await services.UrlDownloadProvider.getInstance()).readLocalData(localUrl);
  if (text === null) throw new Error('The downloaded file no longer exists');
  return new Blob([Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))], { type });
}

/**
 * Copies a downloaded file to a readable name. Downloads are stored under names that mean nothing to people and other
 * apps.
 */
async function copyWithName(file: DownloadedFile, name: string) {
  const { files, fileUrls } = Runtime.current.platform;
  const target = { root: 'temp', path: name } as const;
  const source = fileUrls.place(file.localUrl);
  if (source) await files.copy(source, target);
  // In browsers, downloads aren't files, but entries of a database.
  else await files.write(target, await readDownload(file));
  return { url: fileUrls.of(target), remove: () => files.remove(target) };
}

/** Opens a downloaded document in the phone's app for such files. Browsers save it instead. */
export async function urlAsyncResponse(file: DownloadedFile, name: string): Promise<void> {
  if (util.Utility.isOnDevice())
    await Runtime.current.platform.links.openExternal((await copyWithName(file, name)).url);
  else downloadFileFromBlob(await readDownload(file), name);
}

/** Starts an email with a downloaded document. */
export async function mailDownload(file: DownloadedFile, name: string, subject: string): Promise<void> {
  const { url, remove } = await copyWithName(file, name);
  try {
    await shareViaEmail(url, subject, '');
  } finally {
    await remove();
  }
}
