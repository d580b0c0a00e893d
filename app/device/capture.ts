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

// The functions in this file reject with a code of `VKErrors`, not with an error object.

export interface CaptureOptions extends PhotoOptions {
  /** Makes the result a JSON text with `filename` and `json_metadata`, which is itself a JSON text. */
  readonly returnExif?: boolean;
}

export interface Video {
  /** `fileUrl` and `url` both contain the device's URL of the file. */
  readonly fileUrl: string;
  readonly url: string;
  readonly fileName: string;
}

/** Permission check for one use of the camera, and the codes for its failures. */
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

function toErrorCode(error: unknown, use: Use): VKErrorCode {
  const message = error instanceof Error ? error.message : error;
  if (message === DEVICE_CAMERA_CANCEL_MESSAGE || message === DEVICE_IMAGE_CANCEL_MESSAGE) return use.cancelled;
  if (message === DEVICE_CAMERA_PERMISSION_DENIED || message === DEVICE_PHOTO_PERMISSION_DENIED) return use.denied;
  log.VKCoreLogger.getLogger().error('Failed to use the camera: ', error);
  return use.failed;
}

async function capture<Result>(use: Use, work: () => Promise<Result>): Promise<Result> {
  try {
    // In browsers, the file chooser needs no permission, and only opens right after a tap. So nothing may be awaited
    // before it.
    if (!util.Utility.isOnDevice() || (await use.isAllowed())) return await work();
  } catch (error) {
    return Promise.reject(toErrorCode(error, use));
  }
  return Promise.reject(use.denied);
}

async function getPhoto(use: Use, { returnExif, ...options }: CaptureOptions): Promise<string | Photo> {
  const photo = await capture(use, () => Runtime.current.platform.camera.getPhoto(options));
  if (options.shouldScanText) return photo;
  if (!returnExif) return photo.path;
  return JSON.stringify({ filename: photo.path, json_metadata: JSON.stringify(photo.exif ?? {}) });
}

/** Lets the user take a photo. Returns its path, or a `Photo` if its text was requested. */
export function doCapture(options: CaptureOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function doCapture(options?: CaptureOptions & { readonly shouldScanText?: false }): Promise<string>;
export function doCapture(options: CaptureOptions = {}): Promise<string | Photo> {
  return getPhoto(uses.photo, { source: CAMERA_SOURCE_CAMERA, ...options });
}

/** Lets the user choose an existing photo, and returns the same as `doCapture`. */
export function takePhotoFromGallery(options: CaptureOptions & { readonly shouldScanText: true }): Promise<Photo>;
export function takePhotoFromGallery(options?: CaptureOptions & { readonly shouldScanText?: false }): Promise<string>;
export function takePhotoFromGallery(options: CaptureOptions = {}): Promise<string | Photo> {
  return getPhoto(uses.gallery, { source: CAMERA_SOURCE_PHOTOS, ...options });
}

export async function takeVideo(): Promise<Video> {
  const url = await capture(uses.video, () => Runtime.current.platform.camera.getVideo());
  return { fileUrl: url, url, fileName: decodeURIComponent(url.slice(url.lastIndexOf('/') + 1)) };
}

/** Reads the code on a picture that the user takes. The picture is deleted afterwards. */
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
