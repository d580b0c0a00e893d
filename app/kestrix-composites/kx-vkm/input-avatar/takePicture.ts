/*
 * Gets a picture from the camera or the gallery and explains failures to the user in an alert.
 * takePicture checks for a device first, then the permission, and only then asks for the photo.
 * Callers get a path or undefined, and don't have to tell the causes apart.
 */
import { device, log, util } from 'vkcore';
import { showAlert } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/photo.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import {
  CAMERA_SOURCE_CAMERA,
  CAMERA_SOURCE_PHOTOS,
  DEVICE_CAMERA_CANCEL_MESSAGE,
  DEVICE_CAMERA_PERMISSION_DENIED,
  DEVICE_IMAGE_CANCEL_MESSAGE,
  DEVICE_PHOTO_PERMISSION_DENIED,
} from '../../../vocabulary/device.ts';

export type PictureSource = 'camera' | 'gallery';

const { DevicePermissions } = util;

const sources = {
  camera: {
    source: CAMERA_SOURCE_CAMERA,
    // If the user refuses the camera, the request for file access is skipped.
    isAllowed: async () =>
      (await DevicePermissions.checkAndRequestCameraPermission()) &&
      (await DevicePermissions.checkAndRequestExternalFileReadWritePermission()),
  },
  gallery: {
    source: CAMERA_SOURCE_PHOTOS,
    isAllowed: () => DevicePermissions.checkAndRequestPhotoAlbumPermission(),
  },
} as const;

/**
 * Maps the messages of errors from getPhoto to translated texts. A message that isn't listed here
 * reaches the user unchanged.
 */
const reasons: ReadonlyMap<string, KeyOf<typeof say>> = new Map([
  [DEVICE_PHOTO_PERMISSION_DENIED, 'attachment.ACCEPT_PERMISSIONS'],
  [DEVICE_CAMERA_PERMISSION_DENIED, 'attachment.ACCEPT_PERMISSIONS'],
  [DEVICE_IMAGE_CANCEL_MESSAGE, 'attachment.NO_IMAGE_SELECTED'],
  [DEVICE_CAMERA_CANCEL_MESSAGE, 'attachment.NO_IMAGE_SELECTED'],
]);

const showError = (title: KeyOf<typeof say>, message: string) => showAlert({ title: say(title), message });

/** Only Android needs this check. On other devices, the camera asks for permission by itself. */
async function isAllowed(name: PictureSource): Promise<boolean> {
  try {
    return !device.isAndroid() || (await sources[name].isAllowed());
  } catch (error) {
    // A check that fails counts as a refusal: the error goes to the log, and the user sees the
    // alert about permissions.
    log.VKCoreLogger.getLogger().error('Failed to check the permission for taking pictures: ', error);
    return false;
  }
}

/** Returns the path of the picture on the device. If there's none, tells the user why and returns undefined. */
export async function takePicture(name: PictureSource): Promise<string | undefined> {
  if (!util.Utility.isOnDevice()) {
    // Nobody waits for the alert, so the caller gets undefined while it may still be open.
    showError('labels.ERROR', say('attachment.DEVICE_SUPPORTED'));
    return undefined;
  }
  if (!(await isAllowed(name))) {
    showError('attachment.EXCEPTION', say('attachment.ACCEPT_PERMISSIONS'));
    return undefined;
  }
  try {
    const picture = await util.File.getPhoto({ quality: 50, source: sources[name].source });
    // The result is either the path itself or an object that contains it.
    return typeof picture === 'string' ? picture : picture.path;
  } catch (error) {
    // Anything can be thrown, so a value that isn't an Error is turned into text before the
    // lookup.
    const message = error instanceof Error ? error.message : String(error);
    const reason = reasons.get(message);
    showError('labels.ERROR', reason ? say(reason) : message);
    return undefined;
  }
}
