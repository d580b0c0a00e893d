/*
 * Tests the camera functions and the alerts for their failures in a browser, against a simulated
 * phone. `photograph` stores a picture in the phone's files and makes the camera answer with its
 * URL, which the tested functions then return or read. The tests of failures set the camera's
 * answer and the permissions themselves.
 */
import { qrCode } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { placeDialogs } from '../start/placeDialogs.ts';
import { VKErrors } from '../vocabulary/index.ts';
import {
  doCapture,
  handleAttachmentException,
  handleScanException,
  scan,
  takePhotoFromGallery,
  takeVideo,
} from './deviceUtils.ts';

/**
 * The space matters for `takeVideo`, which decodes the last part of the URL to get the file name.
 */
const place = { root: 'temp', path: 'my shot.png' } as const;

const app = useOfflineApp();
let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  // Takes away the browser's own detector, so that results don't depend on whether it has one.
  vi.stubGlobal('BarcodeDetector', undefined);
});

afterEach(() => {
  // Does nothing in tests that never attached the host.
  host.remove();
  vi.unstubAllGlobals();
});

/** Simulates taking a picture with a pattern on it. The picture is larger than the first size that `readCode` tries. */
async function photograph(pattern: string): Promise<void> {
  const canvas = new OffscreenCanvas(1600, 1200);
  const pen = canvas.getContext('2d');
  for (const [y, line] of pattern.split('\n').entries()) {
    // Each `#` becomes a square of 20 px. The one in column 2 of row 1 covers 540 to 560 across
    // and 320 to 340 down. An empty pattern draws nothing.
    for (const [x, dot] of [...line].entries()) if (dot === '#') pen?.fillRect(500 + x * 20, 300 + y * 20, 20, 20);
  }
  await app.runtime.platform.files.write(place, await canvas.convertToBlob());
  // The answer stays in place for later calls, and serves the gallery and videos, too.
  app.phone.camera.answer(() => ({ path: app.runtime.platform.fileUrls.of(place), exif: { BrightnessValue: 2 } }));
}

it("reads a QR code if the web view can't, and deletes the picture", async () => {
  await photograph(qrCode);
  expect(await scan()).toBe('vkm://?host=a.ie');
  // The empty path lists the whole folder, where the picture was the only file.
  expect(await app.runtime.platform.files.list({ ...place, path: '' })).toEqual([]);
  // One dot is no code. `scan` rejects with the same code for an empty text as for an unknown
  // error.
  await photograph('#');
  await expect(scan()).rejects.toBe(VKErrors.BARCODE_SCAN_FAILED);
});

it('returns photos and videos in the requested form', async () => {
  await photograph('');
  const path = app.runtime.platform.fileUrls.of(place);
  expect(await doCapture({ quality: 50 })).toBe(path);
  // Only the outer JSON is parsed here: `json_metadata` remains a text, so it's compared as one.
  expect(JSON.parse(await doCapture({ returnExif: true }))).toEqual({
    filename: path,
    json_metadata: '{"BrightnessValue":2}',
  });
  expect(await takePhotoFromGallery({ shouldScanText: true })).toMatchObject({ path });
  expect(await takeVideo()).toEqual({ fileUrl: path, url: path, fileName: 'my shot.png' });
});

it.each<[() => Promise<unknown>, string, string, string]>([
  [scan, VKErrors.BARCODE_SCAN_CANCELLED, VKErrors.BARCODE_SCAN_FAILED, VKErrors.BARCODE_NO_PERMISSION],
  [doCapture, VKErrors.USER_CANCEL_CAMERA, VKErrors.IMAGE_CAPTURE_FAILED, VKErrors.CAMERA_NO_PERMISSION],
  [takeVideo, VKErrors.USER_CANCEL_CAMERA, VKErrors.VIDEO_CAPTURE_FAILED, VKErrors.CAMERA_NO_PERMISSION],
  [
    takePhotoFromGallery,
    VKErrors.USER_CANCEL_IMAGE_GALLERY,
    VKErrors.ATTACHMENT_CAPTURE_EXCEPTION,
    VKErrors.PHOTO_ALBUM_NO_PERMISSION,
  ],
])('%o distinguishes between canceling, failures and missing permissions', async (use, cancelled, failed, denied) => {
  // Until the test sets an answer, the simulated camera acts like a user who cancels.
  await expect(use()).rejects.toBe(cancelled);
  app.phone.camera.answer(() => {
    // This message matches none that `toErrorCode` knows, so it counts as a failure.
    throw new Error('No lens');
  });
  await expect(use()).rejects.toBe(failed);
  // The gallery asks for photos, the other functions for the camera. The camera would still throw,
  // so `denied` also proves that permissions are checked first.
  app.phone.permissions.set('camera', 'denied');
  app.phone.permissions.set('photos', 'denied');
  await expect(use()).rejects.toBe(denied);
});

it('tells the user what to do about a failure, and ignores cancellations', async () => {
  placeDialogs(document.body.appendChild(host));
  // Both handlers get both codes. Only `handleScanException` has an alert for the first, and
  // neither has one for the cancellation, so one dialog is expected.
  for (const code of [VKErrors.BARCODE_SCAN_FAILED, VKErrors.USER_CANCEL_CAMERA]) {
    handleScanException(code);
    handleAttachmentException(code);
  }
  await expect.element(page.getByText(/Couldn’t read the code/), { timeout: 20_000 }).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
});
