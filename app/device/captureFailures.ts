import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/capture.ts';
import type { KeyOf } from '../i18n/translate.ts';
import { VKErrors } from '../vocabulary/errors.ts';

/** Messages by error code. Codes for cancellations are missing, since they need no message. */
type Alerts = ReadonlyMap<unknown, readonly [title: KeyOf<typeof say>, message: KeyOf<typeof say>]>;

const scanAlerts: Alerts = new Map([
  [VKErrors.BARCODE_NOT_SUPPORT, ['capture.NOT_SCANNED', 'capture.NOT_SUPPORTED']],
  [VKErrors.BARCODE_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_CAMERA']],
  [VKErrors.BARCODE_SCAN_FAILED, ['capture.NOT_SCANNED', 'capture.NO_CODE']],
  [VKErrors.TEXTSCAN_NO_INFORMATION_EXTRACT, ['capture.NOT_SCANNED', 'capture.NO_TEXT']],
]);

const attachmentAlerts: Alerts = new Map([
  [VKErrors.CAMERA_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_CAMERA']],
  [VKErrors.VIDEO_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_CAMERA']],
  [VKErrors.AUDIO_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_MICROPHONE']],
  [VKErrors.PHOTO_ALBUM_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_PHOTOS']],
  [VKErrors.STORAGE_NO_PERMISSION, ['capture.NOT_ALLOWED', 'capture.ALLOW_STORAGE']],
  [VKErrors.ATTACHMENT_CAPTURE_EXCEPTION, ['capture.NOT_ADDED', 'capture.TRY_AGAIN']],
  [VKErrors.IMAGE_CAPTURE_FAILED, ['capture.NOT_ADDED', 'capture.TRY_AGAIN']],
  [VKErrors.VIDEO_CAPTURE_FAILED, ['capture.NOT_ADDED', 'capture.TRY_AGAIN']],
  [VKErrors.AUDIO_ATTACHMENT_FAILED, ['capture.NOT_ADDED', 'capture.TRY_AGAIN']],
  [VKErrors.VIDEO_CAPTURE_APPLICATION_BUSY, ['capture.NOT_ADDED', 'capture.CAMERA_BUSY']],
  [VKErrors.VIDEO_CAPTURE_NOT_SUPPORTED, ['capture.NOT_ADDED', 'capture.NOT_SUPPORTED']],
]);

function showMatchingAlert(alerts: Alerts, error: unknown): void {
  const [title, message] = alerts.get(error)?.map((key) => say(key)) ?? [];
  if (title) showAlert({ title, message });
}

/**
 * Informs the user why a scan failed. Callers can pass any error to both this function and `handleAttachmentException`:
 * each one ignores the other's codes.
 */
export function handleScanException(error: unknown): void {
  showMatchingAlert(scanAlerts, error);
}

/** Informs the user why a photo, video or recording couldn't be added. */
export function handleAttachmentException(error: unknown): void {
  showMatchingAlert(attachmentAlerts, error);
}
