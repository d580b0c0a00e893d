import type { PermissionName, PermissionState } from 'platform';
import { getPlatformBridge } from './device.ts';

const check = (name: PermissionName) => getPlatformBridge().permissions.check(name);

async function obtain(name: PermissionName, acceptedStates: readonly PermissionState[]): Promise<boolean> {
  if ((await check(name)) === 'granted') return true;
  return acceptedStates.includes(await getPlatformBridge().permissions.request(name));
}

export async function checkExternalFileReadWritePermission(): Promise<boolean> {
  return (await check('publicStorage')) === 'granted';
}

export function checkAndRequestExternalFileReadWritePermission(): Promise<boolean> {
  return obtain('publicStorage', ['granted']);
}

/** Access to some photos is enough: the camera then returns the photos that the user takes. */
export async function checkAndRequestCameraPermission(): Promise<boolean> {
  return (await obtain('camera', ['granted'])) || (await check('photos')) === 'limited';
}

export function checkAndRequestPhotoAlbumPermission(): Promise<boolean> {
  return obtain('photos', ['granted', 'limited']);
}
