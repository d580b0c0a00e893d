import type { FilePlace, FolderRoot } from './index.ts';

/** How a device, its web view and other apps name files. */
export interface FileUrls {
  /** The device's URL of a place, such as "file:///data/photos/1.jpg". A root ends with "/". */
  of(place: FilePlace): string;
  /** The place behind a device's URL. Undefined for what lies outside the app's folders. */
  place(url: string): FilePlace | undefined;
  /** What the web view can load for a device's URL. */
  forWebView(url: string): string;
  /** The device's URL of what another app shares as a content URI. */
  ofContent(uri: string): Promise<string>;
}

const roots: readonly FolderRoot[] = ['data', 'documents', 'cache', 'external-cache', 'temp', 'application'];

export function fileUrlOf({ root, path }: FilePlace): string {
  return `file:///${root}/${path.split('/').map(encodeURIComponent).join('/')}`;
}

export function placeOf(url: string): FilePlace | undefined {
  const [name, ...rest] = (/^file:\/\/(\/.*)/.exec(url)?.[1] ?? '').split('/').filter((part) => part !== '');
  const root = roots.find((known) => known === name);
  try {
    const names = rest.map(decodeURIComponent);
    return root && !names.some((part) => part.includes('/')) ? { root, path: names.join('/') } : undefined;
  } catch {
    // Not encoded by a device.
    return undefined;
  }
}

/** A browser has no other names for files: they stay as they are. */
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
