import { createBrowserPlatform, type IncomingShare, type Platform } from 'platform';
import { defaultHost } from '../auth/defaultHost.ts';

export interface BrowserPhone extends Platform {
  /** Simulates that the user shared files from another app. */
  share(files: Iterable<File>): Promise<void>;
}

/** The browser's platform with the phones' settings. It's created only once, because it never closes its databases. */
let browserPlatform: Promise<Platform> | undefined;

/**
 * Creates a platform with the browser's features that claims to be a phone, so that the app enables its phone-only
 * features.
 */
export async function createPhone(): Promise<BrowserPhone> {
  browserPlatform ??= createBrowserPlatform({ gateway: '/gateway/', ownHost: defaultHost });
  const platform = await browserPlatform;
  const { uuid, model, manufacturer, virtual, version, timeZone, locales } = platform.device;
  const deviceInfo = { uuid, model, manufacturer, virtual, version, timeZone, locales };
  const { files, fileUrls } = platform;
  const listeners = new Set<(share: IncomingShare) => void>();
  /** Share that arrived before there was a listener. */
  let earlyShare: IncomingShare | undefined;
  return {
    ...platform,
    device: { ...deviceInfo, platform: 'ios', memory: () => platform.device.memory() },
    fileOpener: {
      async open(url) {
        const place = fileUrls.place(url);
        if (!place) return false;
        const href = await files.url(place);
        Object.assign(document.createElement('a'), { href, download: place.path.split('/').at(-1) }).click();
        return true;
      },
    },
    incomingShares: {
      on(listener) {
        listeners.add(listener);
        if (earlyShare) listener(earlyShare);
        earlyShare = undefined;
        return () => listeners.delete(listener);
      },
    },
    async share(shared) {
      const items = [];
      for (const file of shared) {
        const place = { root: 'temp', path: `${crypto.randomUUID()}/${file.name}` } as const;
        await files.write(place, file);
        items.push({ name: file.name, path: fileUrls.of(place), from: file.name.endsWith('.txt') ? 'notes' : 'files' });
      }
      const incoming = { action: 'SEND', groups: [items] };
      if (listeners.size === 0) earlyShare = incoming;
      for (const listener of listeners) listener(incoming);
    },
  };
}
