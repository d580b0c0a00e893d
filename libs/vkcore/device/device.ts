import type { FolderRoot, Platform } from 'platform';
import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';

/** The plug-ins. */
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

/** Whether the app runs inside the phone app, with its plug-ins, rather than in a browser. */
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

/** Where the app's own files lie. */
export function getDeviceApplicationSrcFolder(): string {
  return `${urlOf('application')}public/`;
}

function urlOf(root: FolderRoot): string {
  return getPlatformBridge().fileUrls.of({ root, path: '' });
}

/** How requests name this kind of client. */
export const getRequestChannelName = (): string => Constants.REQUEST_CHANNEL_NAME;
