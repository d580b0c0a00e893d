import { Runtime } from 'vkcore';

/** An address of a file that the page can load, until it is released. */
export interface ShownFile {
  readonly url: string;
  release(): void;
}

export function showBlob(content: Blob): ShownFile {
  const url = URL.createObjectURL(content);
  return { url, release: () => URL.revokeObjectURL(url) };
}

/** For a file of the device, by its path. */
export async function showDeviceFile(path: string): Promise<ShownFile> {
  const { files, fileUrls } = Runtime.current.platform;
  const place = fileUrls.place(path);
  if (!place) return { url: fileUrls.forWebView(path), release: () => {} };
  const url = await files.url(place);
  return { url, release: () => files.releaseUrl(url) };
}
