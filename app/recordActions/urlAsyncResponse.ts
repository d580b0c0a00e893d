import { Runtime, services, type state, util } from 'vkcore';
import { downloadFileFromBlob, shareViaEmail } from '../device/shareHandler.ts';

export type DownloadedFile = NonNullable<NonNullable<state.State['urlDownload'][string]>['data']>;

async function readKept({ localUrl, type }: DownloadedFile): Promise<Blob> {
  const text = await (await services.UrlDownloadProvider.getInstance()).readLocalData(localUrl);
  if (text === null) throw new Error('The downloaded file is gone');
  return new Blob([Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))], { type });
}

/** Downloads are kept under names that mean nothing to people and other apps. Makes a copy that has one. */
async function nameFile(file: DownloadedFile, name: string) {
  const { files, fileUrls } = Runtime.current.platform;
  const place = { root: 'temp', path: name } as const;
  const kept = fileUrls.place(file.localUrl);
  if (kept) await files.copy(kept, place);
  // A browser keeps them in its database.
  else await files.write(place, await readKept(file));
  return { url: fileUrls.of(place), remove: () => files.remove(place) };
}

/** Opens a downloaded document in the app that the phone has for it. A browser saves it. */
export async function urlAsyncResponse(file: DownloadedFile, name: string): Promise<void> {
  if (util.Utility.isOnDevice()) await Runtime.current.platform.links.openExternal((await nameFile(file, name)).url);
  else downloadFileFromBlob(await readKept(file), name);
}

/** Begins a mail with a downloaded document. */
export async function mailDownload(file: DownloadedFile, name: string, subject: string): Promise<void> {
  const { url, remove } = await nameFile(file, name);
  try {
    await shareViaEmail(url, subject, '');
  } finally {
    await remove();
  }
}
