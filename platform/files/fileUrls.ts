import type { FilePlace, FolderRoot } from './index.ts';

/** Converts between places and the URLs by which the device, its web view and other apps refer to files. */
export interface FileUrls {
  /** Returns the device's URL of a place, such as "file:///data/photos/1.jpg". The URL of a root ends with "/". */
  of(place: FilePlace): string;
  /** Returns the place of a device's URL. Undefined if it's outside the app's folders. */
  place(url: string): FilePlace | undefined;
  /** Returns the URL from which the web view can load the file at a device's URL. */
  forWebView(url: string): string;
  /** Returns the device's URL of a file that another app shares as a content URI. */
  ofContent(uri: string): Promise<string>;
}

const roots: readonly FolderRoot[] = ['data', 'documents', 'cache', 'external-cache', 'temp', 'application'];

export function fileUrlOf({ root, path }: FilePlace): string {
  return `file:///${root}/${path.split('/').map(encodeURIComponent).join('/')}`;
}

export function placeOf(url: string): FilePlace | undefined {
  const [name, ...encodedNames] = (/^file:\/\/(\/.*)/.exec(url)?.[1] ?? '').split('/').filter((part) => part !== '');
  const root = roots.find((root) => root === name);
  try {
    const names = encodedNames.map(decodeURIComponent);
    return root && !names.some((part) => part.includes('/')) ? { root, path: names.join('/') } : undefined;
  } catch {
    // The URL is wrongly encoded, so no device created it.
    return undefined;
  }
}

/** Browsers have no web view and no content URIs, so the last two methods return their argument. */
export class BrowserFileUrls implements FileUrls {
  readonly of = fileUrlOf;
  readonly place = placeOf;

  forWebView(url: string): string {
    return url;
  }

  async ofContent(uri: string): Promise<string> {
    return uri;
  }
}
