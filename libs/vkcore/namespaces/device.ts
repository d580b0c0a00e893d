export {
  getDeviceApplicationSrcFolder,
  getDeviceCacheFolder,
  getDeviceDocumentsFolder,
  getDeviceDocumentsFolderEnum,
  getDeviceTempFolder,
  getPlatform,
  getPlatformBridge,
  isAndroid,
  isIOS,
} from '../device/device.ts';
