import { FileError, type FilePlace, type Photo, type PhotoOptions } from 'platform';
import { toError } from '../errors/toError.ts';
import { getPlatformBridge } from './device.ts';

function placeOf(url: string): FilePlace {
  const place = getPlatformBridge().fileUrls.place(url);
  if (!place) throw new FileError('invalid-path', 'The file lies outside the folders of the app');
  return place;
}

/** Bytes. */
export async function checkFileSize(url: string): Promise<number> {
  return (await getPlatformBridge().files.stat(placeOf(url))).size;
}

/** Copies a file into a folder under its own name, in place of one that is there. */
export async function copyFile(
  source: string,
  folder: string,
  onDone: () => void,
  onError: (error: Error) => void,
): Promise<void> {
  try {
    const name = source.slice(source.lastIndexOf('/') + 1);
    await getPlatformBridge().files.copy(placeOf(source), placeOf(`${folder}/${name}`));
  } catch (error) {
    onError(toError(error));
    return;
  }
  onDone();
}

export async function readBlobFile(url: string): Promise<Blob> {
  return getPlatformBridge().files.readBlob(placeOf(url));
}

/** The media type, such as "image/png". */
export async function getFileType(url: string): Promise<string> {
  return (await readBlobFile(url)).type;
}

/** An URL that the web view may load. */
export function convertDeviceFilePathForWebview(url: string): string {
  return getPlatformBridge().fileUrls.forWebView(url);
}

/** The file behind the URI by which another app shares it. */
export async function convertContentFilePathToNative(uri: string): Promise<string> {
  return getPlatformBridge().fileUrls.ofContent(uri);
}

/** A photo that the user takes or picks: all that is known of it when its text was asked for, else its path. */
export function getPhoto(options: PhotoOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function getPhoto(options: PhotoOptions): Promise<string | Photo>;
export async function getPhoto(options: PhotoOptions): Promise<string | Photo> {
  const photo = await getPlatformBridge().camera.getPhoto(options);
  return options.shouldScanText ? photo : photo.path;
}
