/*
 * Detects the operating system, device type, browser and engine from a user agent. `getAgentInfo`
 * converts the agent to lower case before the other functions search it, so their tokens must be
 * lower case too. Many agents name several systems or browsers at once, which makes the order of
 * the tests decisive. The last result is kept in a module variable and reused while the same agent
 * is asked for.
 */
import { hashCode } from 'vdom-components/utils';

const OS = {
  IOS: 'ios',
  MAC: 'mac',
  SOLARIS: 'solaris',
  ANDROID: 'android',
  LINUX: 'linux',
  WINDOWSPHONE: 'windowsphone',
  WINDOWS: 'windows',
  UNKNOWN: 'unknown',
} as const;

const BROWSER = {
  IE: 'ie',
  EDGE: 'edge',
  EDGE_CHROMIUM: 'edge-chromium',
  CHROME: 'chrome',
  SAFARI: 'safari',
  FIREFOX: 'firefox',
  UNKNOWN: 'unknown',
} as const;

const ENGINE = {
  TRIDENT: 'trident',
  EDGE_HTML: 'edgehtml',
  BLINK: 'blink',
  WEBKIT: 'webkit',
  GECKO: 'gecko',
  UNKNOWN: 'unknown',
} as const;

const DEVICETYPE = { PHONE: 'phone', TABLET: 'tablet', OTHERS: 'others' } as const;

type OneOf<Table> = Table[keyof Table];
export type DeviceType = OneOf<typeof DEVICETYPE>;

interface BrowserInfo {
  readonly browser: OneOf<typeof BROWSER>;
  readonly browserVersion: number;
  readonly engine: OneOf<typeof ENGINE>;
  readonly engineVersion: number;
}

/** Platform that the application runs on. Unknown versions are 0. */
export interface AgentInfo extends BrowserInfo {
  readonly os: OneOf<typeof OS>;
  readonly deviceType: DeviceType;
  /** Hash of the lower-case user agent. */
  readonly hashCode: number;
}

/** iPads can identify as a Mac, but Macs don't support stand-alone mode. */
function isDesktopIpad(): boolean {
  return typeof navigator === 'object' && navigator.platform === 'MacIntel' && 'standalone' in navigator;
}

function osOf(agent: string): AgentInfo['os'] {
  // iPhones say "like Mac OS X", so this test must come before the one for "mac". Likewise,
  // Android agents also name Linux, and "windows phone" also contains "win".
  if (/iphone|ipad/.test(agent) || isDesktopIpad()) return OS.IOS;
  if (agent.includes('mac')) return OS.MAC;
  if (agent.includes('sunos')) return OS.SOLARIS;
  if (agent.includes('android')) return OS.ANDROID;
  if (agent.includes('linux')) return OS.LINUX;
  if (agent.includes('windows phone')) return OS.WINDOWSPHONE;
  return agent.includes('win') ? OS.WINDOWS : OS.UNKNOWN;
}

function deviceTypeOf(agent: string, os: AgentInfo['os']): DeviceType {
  if (os === OS.ANDROID) return agent.includes('mobile') ? DEVICETYPE.PHONE : DEVICETYPE.TABLET;
  // An iPad that identifies as a Mac has no "iphone" in its agent and so counts as a tablet.
  if (os === OS.IOS) return agent.includes('iphone') ? DEVICETYPE.PHONE : DEVICETYPE.TABLET;
  return DEVICETYPE.OTHERS;
}

function browserOf(agent: string): BrowserInfo {
  // Reads the number directly after the token. `parseFloat` stops at the second dot, so "605.1.15"
  // becomes 605.1. A missing token, or text that isn't a number, gives 0.
  const versionAfter = (token: string) => {
    const start = agent.indexOf(token);
    return start < 0 ? 0 : Number.parseFloat(agent.slice(start + token.length)) || 0;
  };
  const info = (
    browser: BrowserInfo['browser'],
    browserVersion: number,
    engine: BrowserInfo['engine'],
    engineVersion = browserVersion,
  ) => ({ browser, browserVersion, engine, engineVersion });

  if (agent.includes('msie')) {
    const version = versionAfter('msie ');
    return agent.includes('trident')
      ? info(BROWSER.IE, version, ENGINE.TRIDENT, versionAfter('trident/'))
      : info(BROWSER.IE, version, ENGINE.UNKNOWN, 0);
  }
  if (agent.includes('trident')) {
    return info(BROWSER.IE, versionAfter('rv:'), ENGINE.TRIDENT, versionAfter('trident/'));
  }
  // "edge" also contains "edg", so the longer token is tested first. Both kinds of Edge name
  // Chrome too, and Chrome names Safari, so each must be ruled out before the next.
  if (agent.includes('edge')) return info(BROWSER.EDGE, versionAfter('edge/'), ENGINE.EDGE_HTML);
  if (agent.includes('edg')) return info(BROWSER.EDGE_CHROMIUM, versionAfter('edg/'), ENGINE.BLINK);
  if (agent.includes('chrome')) {
    const version = versionAfter('chrome/');
    // Chrome 27 gets WebKit with the version after "applewebkit/", such as 537.36. From 28 on, the
    // engine takes the browser's version.
    return version >= 28
      ? info(BROWSER.CHROME, version, ENGINE.BLINK)
      : info(BROWSER.CHROME, version, ENGINE.WEBKIT, versionAfter('applewebkit/'));
  }
  if (agent.includes('safari')) {
    return info(BROWSER.SAFARI, versionAfter('version/'), ENGINE.WEBKIT, versionAfter('applewebkit/'));
  }
  if (agent.includes('firefox')) {
    return info(BROWSER.FIREFOX, versionAfter('rv:'), ENGINE.GECKO, versionAfter('gecko/'));
  }
  return info(BROWSER.UNKNOWN, 0, ENGINE.UNKNOWN, 0);
}

let lastResult: { readonly userAgent: string; readonly info: AgentInfo } | undefined;

function getAgentInfo(userAgent?: string | null): AgentInfo {
  const currentUserAgent = userAgent || navigator.userAgent;
  if (lastResult?.userAgent !== currentUserAgent) {
    const agent = currentUserAgent.toLowerCase();
    const os = osOf(agent);
    const info = { os, deviceType: deviceTypeOf(agent, os), hashCode: hashCode(agent), ...browserOf(agent) };
    lastResult = { userAgent: currentUserAgent, info };
  }
  // Callers get a copy, so changing it can't alter the stored result.
  return { ...lastResult.info };
}

export const AgentUtils = { OS, BROWSER, ENGINE, DEVICETYPE, getAgentInfo } as const;
