/*
 * Checks permissions and, where the function's name says so, asks for them if they aren't granted
 * yet.
 */
import type { PermissionName, PermissionState } from 'platform';
import { getPlatformBridge } from './device.ts';

const check = (name: PermissionName) => getPlatformBridge().permissions.check(name);

/**
 * The accepted states apply to the answer of the request, not to the check before it. Photo access
 * that is already "limited" therefore leads to another request.
 */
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

/** Also true if the user refuses the camera, but allows access to some photos. */
export async function checkAndRequestCameraPermission(): Promise<boolean> {
  // Photos are only checked here, never requested, and only after the camera was refused.
  return (await obtain('camera', ['granted'])) || (await check('photos')) === 'limited';
}

export function checkAndRequestPhotoAlbumPermission(): Promise<boolean> {
  return obtain('photos', ['granted', 'limited']);
}
