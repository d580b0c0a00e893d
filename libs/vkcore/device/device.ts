import type { FolderRoot, Platform } from 'platform';
import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Returns the platform's plug-ins. */
export function getPlatformBridge(): Platform {
  return Runtime.current.platform;
}

export function getPlatform(): string {
  return getPlatformBridge().device.platform;
}

export function isAndroid(): boolean {
  return getPlatform() === 'android';
}

export function isIOS(): boolean {
  return getPlatform() === 'ios';
}

/** True inside the phone app, which has native plug-ins. False in a browser. */
export function isOnDevice(): boolean {
  return getPlatform() !== 'web';
}

export function getDeviceDocumentsFolderEnum(): FolderRoot {
  return isAndroid() ? 'data' : 'documents';
}

export function getDeviceDocumentsFolder(): string {
  return urlOf(getDeviceDocumentsFolderEnum());
}

export function getDeviceCacheFolder(): string {
  return urlOf(isAndroid() ? 'external-cache' : 'cache');
}

export function getDeviceTempFolder(): string {
  return urlOf(isAndroid() ? 'cache' : 'temp');
}

/** Folder of the app's own files. */
export function getDeviceApplicationSrcFolder(): string {
  return `${urlOf('application')}public/`;
}

function urlOf(root: FolderRoot): string {
  return getPlatformBridge().fileUrls.of({ root, path: '' });
}

/** Name by which requests identify this kind of client. */
export const getRequestChannelName = (): string => Constants.REQUEST_CHANNEL_NAME;
