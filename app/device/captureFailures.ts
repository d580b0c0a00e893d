import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { capture } from '../i18n/capture.ts';
import { VKErrors } from '../vocabulary/errors.ts';

void Config.addStrings({ root: capture });

type Text = keyof typeof capture.capture;
/** Users who gave up themselves need no message: those codes are in neither table. */
type Alerts = ReadonlyMap<unknown, readonly [title: Text, message: Text]>;

const scanAlerts: Alerts = new Map([
  [VKErrors.BARCODE_NOT_SUPPORT, ['NOT_SCANNED', 'NOT_SUPPORTED']],
  [VKErrors.BARCODE_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_CAMERA']],
  [VKErrors.BARCODE_SCAN_FAILED, ['NOT_SCANNED', 'NO_CODE']],
  [VKErrors.TEXTSCAN_NO_INFORMATION_EXTRACT, ['NOT_SCANNED', 'NO_TEXT']],
]);

const attachmentAlerts: Alerts = new Map([
  [VKErrors.CAMERA_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_CAMERA']],
  [VKErrors.VIDEO_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_CAMERA']],
  [VKErrors.AUDIO_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_MICROPHONE']],
  [VKErrors.PHOTO_ALBUM_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_PHOTOS']],
  [VKErrors.STORAGE_NO_PERMISSION, ['NOT_ALLOWED', 'ALLOW_STORAGE']],
  [VKErrors.ATTACHMENT_CAPTURE_EXCEPTION, ['NOT_ADDED', 'TRY_AGAIN']],
  [VKErrors.IMAGE_CAPTURE_FAILED, ['NOT_ADDED', 'TRY_AGAIN']],
  [VKErrors.VIDEO_CAPTURE_FAILED, ['NOT_ADDED', 'TRY_AGAIN']],
  [VKErrors.AUDIO_ATTACHMENT_FAILED, ['NOT_ADDED', 'TRY_AGAIN']],
  [VKErrors.VIDEO_CAPTURE_APPLICATION_BUSY, ['NOT_ADDED', 'CAMERA_BUSY']],
  [VKErrors.VIDEO_CAPTURE_NOT_SUPPORTED, ['NOT_ADDED', 'NOT_SUPPORTED']],
]);

function tell(alerts: Alerts, error: unknown): void {
  const [title, message] = alerts.get(error)?.map((key) => Translations.getTranslatedString(`capture.${key}`)) ?? [];
  if (title) showAlert({ title, message });
}

/** Tells the user why a scan failed. Each of the two handlers knows its own codes alone, so both may get one error. */
export function handleScanException(error: unknown): void {
  tell(scanAlerts, error);
}

/** Tells the user why there is no photo, video or recording. */
export function handleAttachmentException(error: unknown): void {
  tell(attachmentAlerts, error);
}
