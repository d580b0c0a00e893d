import { FileError, type FilePlace, type Photo, type PhotoOptions } from 'platform';
import { toError } from '../errors/toError.ts';
import { getPlatformBridge } from './device.ts';

function placeOf(url: string): FilePlace {
  const place = getPlatformBridge().fileUrls.place(url);
  if (!place) throw new FileError('invalid-path', 'The file is not in a folder of the app');
  return place;
}

/** Returns the size in bytes. */
export async function checkFileSize(url: string): Promise<number> {
  return (await getPlatformBridge().files.stat(placeOf(url))).size;
}

/** Copies a file into a folder, under the same name. Replaces an existing file. */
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

/** Returns the media type, such as "image/png". */
export async function getFileType(url: string): Promise<string> {
  return (await readBlobFile(url)).type;
}

/** Returns a URL that the web view can load. */
export function convertDeviceFilePathForWebview(url: string): string {
  return getPlatformBridge().fileUrls.forWebView(url);
}

/** Returns the URL of the file behind a content URI, which other apps use to share files. */
export async function convertContentFilePathToNative(uri: string): Promise<string> {
  return getPlatformBridge().fileUrls.ofContent(uri);
}

/** Lets the user take or select a photo. Returns its path, or all its data if `shouldScanText` is set. */
export function getPhoto(options: PhotoOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function getPhoto(options: PhotoOptions): Promise<string | Photo>;
export async function getPhoto(options: PhotoOptions): Promise<string | Photo> {
  const photo = await getPlatformBridge().camera.getPhoto(options);
  return options.shouldScanText ? photo : photo.path;
}
