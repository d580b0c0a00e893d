/*
 * Assembles the page's platform from the browser's implementation of each feature. The local store
 * is opened first, then the replaceable features are settled, and those same instances go to
 * whatever builds on them, so a photo, for example, lands in the shell's files. A feature that is
 * `undefined` isn't available here, so callers have to check for it.
 */
import { BrowserAppLife } from './appLife.ts';
import { BrowserCamera } from './camera.ts';
import { BrowserClipboard } from './clipboard.ts';
import { BrowserDatabases } from './databases/browser.ts';
import { BrowserDevice } from './device.ts';
import { BrowserDocuments } from './documents/browser.ts';
import { BrowserFiles } from './files/browser.ts';
import { BrowserFileUrls } from './files/fileUrls.ts';
import { BrowserGeolocation } from './geolocation.ts';
import { BrowserHttp, type BrowserHttpOptions } from './http/browser.ts';
import { BrowserIdentity, type BrowserIdentityOptions } from './identity/browser.ts';
import { BrowserLinks } from './links.ts';
import { BrowserNetwork } from './network.ts';
import { BrowserPermissions } from './permissions.ts';
import type { Platform } from './platform.ts';
import { BrowserShareSheet } from './shareSheet.ts';
import { BrowserSockets } from './sockets.ts';
import { BrowserKeychain } from './storage/keychain.browser.ts';
import { BrowserKeyValueStore } from './storage/keyValue.ts';
import { BrowserLocalStore } from './storage/localStore.browser.ts';
import { BrowserTabs } from './tabs.ts';

/** Features that a native shell can replace. Sign-in, camera, sharing and recording use them, too. */
type ReplaceableFeatures = Partial<Pick<Platform, 'files' | 'fileUrls' | 'http' | 'keychain'>>;

/**
 * `createBrowserPlatform` defaults to `{}`, so each option has to stay optional.
 */
export type BrowserPlatformOptions = BrowserHttpOptions & BrowserIdentityOptions & ReplaceableFeatures;

/**
 * Creates the page's platform. Call it once. Databases, documents and requests load their code and start their workers
 * on first use.
 */
export async function createBrowserPlatform(options: BrowserPlatformOptions = {}): Promise<Platform> {
  // The only step that is awaited. The device gets this store, so it must be open before the
  // device is created.
  const localStore = await BrowserLocalStore.open();
  // A default is created only if its option is missing or undefined. `files` and `fileUrls` have
  // to fit together, because the camera writes a file with one and asks the other for its URL.
  const {
    files = new BrowserFiles(),
    fileUrls = new BrowserFileUrls(),
    http = new BrowserHttp(options),
    keychain = new BrowserKeychain(),
  } = options;
  // Support for microphone, sharing and speech is checked once, here. The answer stays the same
  // for the platform's lifetime.
  return {
    addressBook: undefined,
    appLife: new BrowserAppLife(),
    calendars: undefined,
    camera: new BrowserCamera(files, fileUrls),
    clipboard: new BrowserClipboard(),
    databases: new BrowserDatabases(),
    device: new BrowserDevice(localStore),
    documents: new BrowserDocuments(),
    fileOpener: undefined,
    files,
    fileUrls,
    geolocation: new BrowserGeolocation(),
    http,
    identity: new BrowserIdentity(http, keychain, options),
    incomingShares: undefined,
    keyboard: undefined,
    keychain,
    links: new BrowserLinks(),
    localNotifications: undefined,
    localStore,
    management: undefined,
    microphone:
      'mediaDevices' in navigator
        ? { open: async (...args) => (await import('./speech/microphone.browser.ts')).openMicrophone(...args) }
        : undefined,
    network: new BrowserNetwork(),
    permissions: new BrowserPermissions(),
    push: undefined,
    sessionStore: new BrowserKeyValueStore(sessionStorage),
    shareSheet: 'share' in navigator ? new BrowserShareSheet(files, fileUrls) : undefined,
    sockets: new BrowserSockets(options.gateway),
    soundRecorder: {
      async record(url) {
        // Loads the recorder's code at the first recording. Later calls get the same module from
        // the browser, but a new recorder each time, so recordings don't share one.
        const { BrowserSoundRecorder } = await import('./speech/soundRecorder.ts');
        return new BrowserSoundRecorder(files, fileUrls).record(url);
      },
    },
    speech:
      'speechSynthesis' in window
        ? { start: async (signal) => (await import('./speech/browser.ts')).startSpeech(signal) }
        : undefined,
    tabs: new BrowserTabs(),
  };
}
