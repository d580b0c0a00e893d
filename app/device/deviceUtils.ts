export {
  type CaptureOptions,
  checkAndRequestExternalFilePermission,
  doCapture,
  scan,
  takePhotoFromGallery,
  takeVideo,
  type Video,
} from './capture.ts';
export { handleAttachmentException, handleScanException } from './captureFailures.ts';
