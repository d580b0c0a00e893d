/*
 * Chooses the message texts for a failed card scan from whatever the scan was rejected with.
 * Stopped scans are sorted out first, then cards without usable data, and the rest is told apart
 * by the error's message.
 */
import { util } from 'vkcore';
import { scanErrorMessage as errors } from '../../device/scanUtils.ts';
import type { say } from '../../i18n/scan.ts';
import type { KeyOf } from '../../i18n/translate.ts';

export interface ScanFailure {
  readonly base: KeyOf<typeof say>;
  readonly hint: KeyOf<typeof say>;
  /**
   * Fills the placeholder in the base text. Empty if the error brings no value.
   */
  readonly value: string;
}

const stopCodes: readonly unknown[] = [
  errors.STOP_SCAN_PROCESS_BY_USER,
  errors.STOP_WORKER_INIT_PROMISE,
  errors.STOP_RECOGNIZE_PROMISE,
];

const unreadableCodes: readonly unknown[] = [
  errors.UNABLE_TO_PARSE_CONTACT_INFORMATION,
  errors.UNABLE_TO_FIND_CONTACT_NAME,
  errors.UNABLE_TO_FIND_CONTACT_EMAIL,
  errors.NO_TEXT_DETECTED_BY_TESSERACT,
];

/** Returns the message for a failed scan. Undefined if the user has stopped it. */
export function describeScanFailure(error: unknown, isLead: boolean): ScanFailure | undefined {
  const code: unknown = error instanceof util.VKCoreError ? error.errorCode : undefined;
  // A stop can also arrive as a bare code such as 'VK-10003', which has no `errorCode`, so the
  // error itself is compared then.
  if (stopCodes.includes(code ?? error)) return undefined;
  // 'VK-30006_640' becomes the message 'VK-30006' and the value '640'. Without an underscore, the
  // value is empty.
  const [message = '', value = ''] = error instanceof Error ? error.message.split('_', 2) : [];
  const hint = isLead ? 'scan.LEAD_ERROR_HINT' : 'scan.CONTACT_ERROR_HINT';
  if (unreadableCodes.includes(code)) return { base: 'scan.SCAN_PARSE_ERROR_BASE', hint, value };
  switch (message) {
    case errors.BRIGHTNESS_ERROR:
      return {
        base: 'scan.SCAN_BRIGHTNESS_ERROR_BASE',
        hint: isLead ? 'scan.LEAD_SCAN_BRIGHTNESS_ERROR_HINT' : 'scan.CONTACT_SCAN_BRIGHTNESS_ERROR_HINT',
        value,
      };
    case errors.BLUR_DETECTION_ERROR:
      return { base: 'scan.SCAN_BLURRED_ERROR_BASE', hint, value };
    case errors.IMAGE_RESOLUTION_ERROR:
      return { base: 'scan.SCAN_RESOLUTION_ERROR_BASE', hint, value };
    default:
      // Drops the value, because an unknown message may contain an underscore by chance.
      return { base: 'scan.SCAN_PREPROCESSING_ERROR_BASE', hint, value: '' };
  }
}
