import { Runtime } from 'vkcore';

/** URL from which the page can load a file until `release` is called. */
export interface ShownFile {
  readonly url: string;
  release(): void;
}

export function showBlob(content: Blob): ShownFile {
  const url = URL.createObjectURL(content);
  return { url, release: () => URL.revokeObjectURL(url) };
}

/** Returns a URL for a file on the device, given its path. */
export async function showDeviceFile(path: string): Promise<ShownFile> {
  const { files, fileUrls } = Runtime.current.platform;
  const place = fileUrls.place(path);
  if (!place) return { url: fileUrls.forWebView(path), release: () => {} };
  const url = await files.url(place);
  return { url, release: () => files.releaseUrl(url) };
}
