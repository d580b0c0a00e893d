/*
 * Runs the browser platform in a real page, with its real storage, events and file input. Each
 * test creates a platform of its own, replaces single browser members with spies to imitate the
 * user or the device, and checks what the platform reports. Restored spies and a cleared
 * `localStorage` keep the tests independent.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createBrowserPlatform } from './browser.ts';
import { BrowserFiles } from './files/browser.ts';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

it('keeps the device ID when the local store is cleared', async () => {
  const { device, localStore } = await createBrowserPlatform();
  localStore.set('user', 'lena');
  localStore.clear();
  expect(localStore.get('user')).toBeUndefined();
  // A second platform has to find the ID again, so an ID held only in the first one's memory would
  // fail here.
  expect((await createBrowserPlatform()).device.uuid).toBe(device.uuid);
});

it('reports each network change once', async () => {
  const { network } = await createBrowserPlatform();
  const events: unknown[] = [];
  const end = network.onChange((state) => events.push(state));
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  // Repeats the event without a new state, so it must not add an entry.
  window.dispatchEvent(new Event('offline'));
  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  end();
  // After `end()`, even a real change must stay unreported.
  onLine.mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  expect(events).toEqual([
    { online: false, type: 'none' },
    { online: true, type: 'unknown' },
  ]);
});

it('reports that the page moved to the background', async () => {
  const { appLife } = await createBrowserPlatform();
  const events: unknown[] = [];
  const end = appLife.on('activeChange', (event) => events.push(event));
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  end();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(events).toEqual([{ active: false }]);
});

it('asks for a permission only if the user has not decided yet', async () => {
  const { permissions } = await createBrowserPlatform();
  const ask = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(new MediaStream());
  expect(await permissions.request('photos')).toBe('granted');
  expect(ask).not.toHaveBeenCalled();
  expect(await permissions.request('camera')).toBe('granted');
  // A refusal has to become the result "denied", not a rejection.
  ask.mockRejectedValue(new DOMException('Refused', 'NotAllowedError'));
  expect(await permissions.request('camera')).toBe('denied');
});

it('saves a picked picture in the files of the native shell', async () => {
  const files = new BrowserFiles();
  const { camera, fileUrls } = await createBrowserPlatform({ files });
  const write = vi.spyOn(files, 'write');
  const picker = vi.spyOn(HTMLInputElement.prototype, 'click');
  // The camera sets its handlers before it calls `click`, so this replacement can answer at once.
  // `DataTransfer` supplies the `FileList`, which has no constructor.
  picker.mockImplementation(function (this: HTMLInputElement) {
    const picked = new DataTransfer();
    picked.items.add(new File(['pixels'], 'card 1.png'));
    this.files = picked.files;
    this.dispatchEvent(new Event('change'));
  });
  // The space in "card 1.png" has to survive the way from place to URL and back.
  const place = fileUrls.place((await camera.getPhoto({ source: 'PHOTOS' })).path);
  expect(place && (await files.readText(place))).toBe('pixels');
  expect(write).toHaveBeenCalledOnce();
  if (place) await files.remove(place);

  picker.mockImplementation(function (this: HTMLInputElement) {
    this.dispatchEvent(new Event('cancel'));
  });
  await expect(camera.getPhoto({})).rejects.toThrow('No image picked');
});
