export interface ClientHints {
  readonly browser: 'chrome' | 'edge' | 'firefox' | 'safari' | 'unknown';
  /** -1 if unknown. */
  readonly browserMajorVersion: number;
  readonly deviceType: 'phone' | 'tablet' | 'unknown';
  readonly platform: 'windows' | 'android' | 'mac' | 'ios' | 'unknown';
  readonly hasTouchSupport: boolean;
  /** Whether the device has both a hovering pointer and a coarse one. Undefined if media queries aren't supported. */
  readonly isHybrid?: boolean | undefined;
}

type Device = Pick<ClientHints, 'platform' | 'deviceType'>;
type Browser = Pick<ClientHints, 'browser' | 'browserMajorVersion'>;

/** Information that Chromium browsers provide as a reliable alternative to the user agent string. */
export interface UserAgentData {
  readonly brands: readonly { readonly brand: string; readonly version: string }[];
  readonly mobile: boolean;
  readonly platform: string;
}

declare global {
  interface Navigator {
    readonly userAgentData?: UserAgentData;
  }
}

const unknownBrowser: Browser = { browser: 'unknown', browserMajorVersion: -1 };

/**
 * Browsers by parts of their user agent string. The order matters: most browsers also name others, for compatibility.
 */
const browsers: readonly (readonly [mark: string, name: ClientHints['browser'], version: RegExp])[] = [
  ['edg', 'edge', /edg\/(\d+)/],
  ['chrome', 'chrome', /chrome\/(\d+)/],
  ['crios', 'chrome', /crios\/(\d+)/],
  ['fxios', 'firefox', /fxios\/(\d+)/],
  ['firefox', 'firefox', /rv:(\d+)/],
  ['safari', 'safari', /version\/(\d+)/],
];

function browserOfText(text: string): Browser {
  const found = browsers.find(([mark]) => text.includes(mark));
  if (!found) return unknownBrowser;
  const [, browser, version] = found;
  return { browser, browserMajorVersion: Number(version.exec(text)?.[1] ?? -1) };
}

function deviceOfText(text: string, isHomeScreenMac: boolean): Device {
  if (text.includes('iphone')) return { platform: 'ios', deviceType: 'phone' };
  if (text.includes('ipad') || isHomeScreenMac) return { platform: 'ios', deviceType: 'tablet' };
  const platform = (['mac', 'android'] as const).find((name) => text.includes(name));
  return { platform: platform ?? (text.includes('win') ? 'windows' : 'unknown'), deviceType: 'unknown' };
}

export function readUserAgent(userAgent: string, isHomeScreenMac = false): Device & Browser {
  const text = userAgent.toLowerCase();
  return { ...deviceOfText(text, isHomeScreenMac), ...browserOfText(text) };
}

function deviceOfData(platform: string, isMobile: boolean): Device {
  if (platform === 'android') return { platform, deviceType: isMobile ? 'phone' : 'tablet' };
  if (platform === 'macos') return { platform: 'mac', deviceType: 'unknown' };
  return { platform: platform === 'windows' ? platform : 'unknown', deviceType: 'unknown' };
}

export function readUserAgentData({ brands, mobile, platform }: UserAgentData): Device & Browser {
  const knownBrowsers = brands.flatMap(({ brand, version }) => {
    const browser = (['chrome', 'edge'] as const).find((name) => brand.toLowerCase().includes(name));
    return browser ? [{ browser, browserMajorVersion: Number(version) }] : [];
  });
  return { ...deviceOfData(platform.toLowerCase(), mobile), ...(knownBrowsers[0] ?? unknownBrowser) };
}

/** iPads can claim to be a Mac, but only they open pages from a home screen. */
const isHomeScreenMac = () =>
  navigator.platform === 'MacIntel' && 'standalone' in navigator && navigator.standalone === true;

let ownHints: ClientHints | undefined;

/** Returns information about the current browser and device, or about those with the given user agent string. */
export function getClientHints(userAgent?: string): ClientHints {
  if (ownHints && userAgent === undefined) return ownHints;
  const data = userAgent === undefined ? navigator.userAgentData : undefined;
  const hints = {
    ...(data ? readUserAgentData(data) : readUserAgent(userAgent ?? navigator.userAgent, isHomeScreenMac())),
    hasTouchSupport: 'ontouchstart' in globalThis,
    isHybrid: globalThis.matchMedia?.('(hover: hover) and (any-pointer: coarse)').matches,
  };
  if (userAgent === undefined) ownHints = Object.freeze(hints);
  return hints;
}
