import type { Photo, PhotoOptions } from 'platform';
import { log, Runtime, util } from 'vkcore';
import {
  CAMERA_SOURCE_CAMERA,
  CAMERA_SOURCE_PHOTOS,
  DEVICE_CAMERA_CANCEL_MESSAGE,
  DEVICE_CAMERA_PERMISSION_DENIED,
  DEVICE_IMAGE_CANCEL_MESSAGE,
  DEVICE_PHOTO_PERMISSION_DENIED,
} from '../vocabulary/device.ts';
import { type VKErrorCode, VKErrors } from '../vocabulary/errors.ts';
import { readCode } from './readCode.ts';

// All of these reject with a bare code of `VKErrors`.

export interface CaptureOptions extends PhotoOptions {
  /** The answer is then a JSON text of `filename` and `json_metadata`, which is itself a JSON text. */
  readonly returnExif?: boolean;
}

export interface Video {
  /** This and the next: the device's URL of the file. */
  readonly fileUrl: string;
  readonly url: string;
  readonly fileName: string;
}

/** What one use of the camera needs, and what each way of failing is called. */
interface Use {
  readonly isAllowed: () => Promise<boolean>;
  readonly denied: VKErrorCode;
  readonly cancelled: VKErrorCode;
  readonly failed: VKErrorCode;
}

const mayUseCamera = () => util.DevicePermissions.checkAndRequestCameraPermission();

const uses = {
  photo: {
    isAllowed: mayUseCamera,
    denied: VKErrors.CAMERA_NO_PERMISSION,
    cancelled: VKErrors.USER_CANCEL_CAMERA,
    failed: VKErrors.IMAGE_CAPTURE_FAILED,
  },
  gallery: {
    isAllowed: () => util.DevicePermissions.checkAndRequestPhotoAlbumPermission(),
    denied: VKErrors.PHOTO_ALBUM_NO_PERMISSION,
    cancelled: VKErrors.USER_CANCEL_IMAGE_GALLERY,
    failed: VKErrors.ATTACHMENT_CAPTURE_EXCEPTION,
  },
  video: {
    isAllowed: mayUseCamera,
    denied: VKErrors.CAMERA_NO_PERMISSION,
    cancelled: VKErrors.USER_CANCEL_CAMERA,
    failed: VKErrors.VIDEO_CAPTURE_FAILED,
  },
  code: {
    isAllowed: mayUseCamera,
    denied: VKErrors.BARCODE_NO_PERMISSION,
    cancelled: VKErrors.BARCODE_SCAN_CANCELLED,
    failed: VKErrors.BARCODE_SCAN_FAILED,
  },
} as const satisfies Record<string, Use>;

function codeOf(error: unknown, use: Use): VKErrorCode {
  const message = error instanceof Error ? error.message : error;
  if (message === DEVICE_CAMERA_CANCEL_MESSAGE || message === DEVICE_IMAGE_CANCEL_MESSAGE) return use.cancelled;
  if (message === DEVICE_CAMERA_PERMISSION_DENIED || message === DEVICE_PHOTO_PERMISSION_DENIED) return use.denied;
  log.VKCoreLogger.getLogger().error('The camera gave nothing usable: ', error);
  return use.failed;
}

async function capture<Result>(use: Use, work: () => Promise<Result>): Promise<Result> {
  try {
    // A browser's own chooser needs no permission, and opens only right after a tap.
    if (!util.Utility.isOnDevice() || (await use.isAllowed())) return await work();
  } catch (error) {
    return Promise.reject(codeOf(error, use));
  }
  return Promise.reject(use.denied);
}

async function getPhoto(use: Use, { returnExif, ...options }: CaptureOptions): Promise<string | Photo> {
  const photo = await capture(use, () => Runtime.current.platform.camera.getPhoto(options));
  if (options.shouldScanText) return photo;
  if (!returnExif) return photo.path;
  return JSON.stringify({ filename: photo.path, json_metadata: JSON.stringify(photo.exif ?? {}) });
}

/** A photo that the user takes: its path, or all that is known of it when its text was asked for. */
export function doCapture(options: CaptureOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function doCapture(options?: CaptureOptions & { readonly shouldScanText?: false }): Promise<string>;
export function doCapture(options: CaptureOptions = {}): Promise<string | Photo> {
  return getPhoto(uses.photo, { source: CAMERA_SOURCE_CAMERA, ...options });
}

/** The same for a photo that the user has. */
export function takePhotoFromGallery(options: CaptureOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function takePhotoFromGallery(options?: CaptureOptions & { readonly shouldScanText?: false }): Promise<string>;
export function takePhotoFromGallery(options: CaptureOptions = {}): Promise<string | Photo> {
  return getPhoto(uses.gallery, { source: CAMERA_SOURCE_PHOTOS, ...options });
}

export async function takeVideo(): Promise<Video> {
  const url = await capture(uses.video, () => Runtime.current.platform.camera.getVideo());
  return { fileUrl: url, url, fileName: decodeURIComponent(url.slice(url.lastIndexOf('/') + 1)) };
}

/** The text of a code that the user takes a picture of. The picture is not kept. */
export async function scan(): Promise<string> {
  const { camera, files, fileUrls } = Runtime.current.platform;
  const text = await capture(uses.code, async () => {
    const { path } = await camera.getPhoto({ source: CAMERA_SOURCE_CAMERA });
    const picture = await util.File.readBlobFile(path);
    const place = fileUrls.place(path);
    if (place) await files.remove(place);
    return readCode(picture);
  });
  return text || Promise.reject(VKErrors.BARCODE_SCAN_FAILED);
}

export function checkAndRequestExternalFilePermission(): Promise<boolean> {
  return util.DevicePermissions.checkAndRequestExternalFileReadWritePermission();
}
