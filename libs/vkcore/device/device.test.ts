/*
 * Tests the device code against a simulated phone, from folders and files to permissions, app
 * events, secrets, connectivity and position. Each test calls start, which runs a new runtime on a
 * phone, and then changes the phone to see how the code reacts. The runtime is shared with
 * afterEach, which ends it.
 */
import type { DevicePlatform, PermissionName, PermissionState } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it } from 'vitest';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { AppHandler } from './appHandler.ts';
import * as device from './device.ts';
import { DeviceInfoCollector } from './deviceInfoCollector.ts';
import { connectivityListener, DeviceInfoProvider } from './deviceInfoProvider.ts';
import * as permissions from './devicePermissions.ts';
import * as file from './file.ts';
import { KeychainManager } from './keychainManager.ts';

let runtime: Runtime | undefined;

/**
 * Must be awaited before a test uses the device code, which looks up the phone through
 * Runtime.current. A test passes its own phone only if it needs another platform.
 */
async function start(phone = new SimulatedPhone()): Promise<SimulatedPhone> {
  runtime = new Runtime(await phone.start()).start();
  return phone;
}

// The runtime is still undefined if the first start fails. One test ends its runtime itself, so
// ending it twice must be harmless.
afterEach(() => runtime?.end());

// The URLs are in the order of the calls below: documents, cache, temp, application. The same root
// can serve different purposes: "cache" is the temp folder on Android, but the cache folder on
// iOS.
it.each<[DevicePlatform, readonly string[]]>([
  ['android', ['file:///data/', 'file:///external-cache/', 'file:///cache/', 'file:///application/public/']],
  ['ios', ['file:///documents/', 'file:///cache/', 'file:///temp/', 'file:///application/public/']],
])('returns the folders on %s', async (platform, folders) => {
  await start(new SimulatedPhone({ platform }));
  expect([
    device.getDeviceDocumentsFolder(),
    device.getDeviceCacheFolder(),
    device.getDeviceTempFolder(),
    device.getDeviceApplicationSrcFolder(),
  ]).toEqual(folders);
});

it('copies a file into a missing folder, and replaces an earlier copy', async () => {
  await start();
  const { files } = device.getPlatformBridge();
  const events: unknown[] = [];
  const copy = (name: string) =>
    file.copyFile(
      `file:///temp/${name}`,
      'file:///documents/shared',
      () => events.push('done'),
      (error) => events.push(error.name),
    );
  // The texts differ in length, so the size checked below shows which copy remained: 3 bytes for
  // "old", 5 for "newer".
  for (const text of ['old', 'newer']) {
    await files.write({ root: 'temp', path: 'a b.txt' }, text);
    // The file is written under its plain name, but copied by URL, where the space must be
    // encoded.
    await copy('a%20b.txt');
  }
  // A failed copy reports to the error callback alone, and its promise still resolves. That's why
  // this line needs no catch, and why "done" appears just twice.
  await copy('missing.txt');
  expect(events).toEqual(['done', 'done', 'FileError']);
  expect(await file.checkFileSize('file:///documents/shared/a%20b.txt')).toBe(5);
  // No folder of the app contains this path, so placeOf throws before the size is read.
  await expect(file.checkFileSize('file:///etc/passwd')).rejects.toMatchObject({ code: 'invalid-path' });
});

const { checkAndRequestCameraPermission: camera, checkAndRequestPhotoAlbumPermission: album } = permissions;
const { checkAndRequestExternalFileReadWritePermission: storage } = permissions;

// Each row has the states to set on the phone and the expected result. "limited" is enough for
// photos but not for public files. In the third row, the refused camera is made up for by the
// limited access to photos.
it.each<[string, () => Promise<boolean>, Partial<Record<PermissionName, PermissionState>>, boolean]>([
  ['the camera', camera, { camera: 'granted' }, true],
  ['the camera', camera, { camera: 'denied' }, false],
  ['the camera', camera, { camera: 'denied', photos: 'limited' }, true],
  ['the photos', album, { photos: 'limited' }, true],
  ['the photos', album, { photos: 'denied' }, false],
  ['public files', storage, { publicStorage: 'limited' }, false],
])('requests access to %s', async (_, ask, answers, granted) => {
  const phone = await start();
  for (const [name, state] of Object.entries(answers)) phone.permissions.set(name as PermissionName, state);
  expect(await ask()).toBe(granted);
});

it('notifies only the latest handler when the app is paused, resumed or opened with a URL', async () => {
  const phone = await start();
  const events: string[] = [];
  AppHandler.setOnPause(() => events.push('first'));
  AppHandler.setOnPause(() => events.push('pause'));
  AppHandler.setOnResume(() => events.push('resume'));
  AppHandler.setOnOpenUrl((url) => events.push(url));
  phone.appLife.toBack();
  phone.appLife.toFront();
  phone.appLife.openUrl('vkm://open?key=1');
  // The listeners are removed here, so the next switch to the background must not add a second
  // "pause".
  runtime?.end();
  phone.appLife.toBack();
  expect(events).toEqual(['pause', 'resume', 'vkm://open?key=1']);
});

it("stores secrets, and rejects with false if it can't store one", async () => {
  const phone = await start();
  const keychain = KeychainManager.getInstance();
  expect(await keychain.setKey('oAuth', 'vkm', 'secret')).toBe(true);
  phone.fail('keychain.set', new Error('Locked'));
  // The rejection value is false itself, not an error. Reading differs: it passes on the original
  // error, as the end of this test shows.
  await expect(keychain.setKey('oAuth', 'vkm', 'other')).rejects.toBe(false);
  // The failed attempt must leave the earlier secret in place.
  expect(await keychain.getKey('oAuth', 'vkm')).toBe('secret');
  phone.fail('keychain.get', new Error('Locked'));
  await expect(keychain.getKey('oAuth', 'vkm')).rejects.toThrow('Locked');
});

it('is offline without a network, and when offline mode is forced', async () => {
  const phone = await start();
  const events: boolean[] = [];
  runtime?.provide(connectivityListener, (isOffline) => events.push(isOffline));
  const provider = DeviceInfoProvider.getInstance();
  provider.initListeners();
  // The repeated call must not add a second listener, or each change would be recorded twice.
  provider.initListeners();
  phone.network.goOffline();
  phone.network.goOnline();
  WebStoreFactory.getSessionStore().set('force_offline', true);
  expect(provider.isOnline()).toBe(false);
  // The network is back, but the event still reports offline, because the listener gets the result
  // of isOffline, which includes the forced mode. Hence the last true in the expected events.
  phone.network.goOnline('cellular');
  expect(events).toEqual([true, false, true]);
});

it("returns the last known position when the device doesn't find a new one", async () => {
  const phone = await start();
  const collector = DeviceInfoCollector.getInstance();
  // Nothing has been found or remembered yet, so the result is undefined rather than a rejection.
  expect(await collector.getCurrentPosition()).toBeUndefined();
  phone.geolocation.moveTo(48.1, 11.6);
  // Needed although its result is ignored: it makes the collector remember the position before the
  // phone loses it.
  await collector.getCurrentPosition();
  phone.geolocation.lose();
  expect(await collector.getCurrentPosition()).toMatchObject({ coords: { latitude: 48.1, longitude: 11.6 } });
});
