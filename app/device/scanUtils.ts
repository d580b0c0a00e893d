import type { say } from '../i18n/scan.ts';
import type { KeyOf } from '../i18n/translate.ts';

/** Texts for the user by the progress of a scan, in percent. */
export const scanStatus = {
  0: 'scan.START_SCAN',
  5: 'scan.LOAD_IMAGE',
  15: 'scan.ANALYSE_IMAGE',
  25: 'scan.IDENTIFY_CORNER',
  40: 'scan.PRE_PROCESS',
  60: 'scan.EXTRACT_TEXT',
  90: 'scan.RECOGNIZE_COMPLETE',
  100: 'scan.SCAN_COMPLETE',
} as const satisfies Readonly<Record<number, KeyOf<typeof say>>>;

/** Returns the text for a scan's current step. The percentage may be between two steps. */
export const findScanStatus = (percentage: number): KeyOf<typeof say> =>
  Object.entries(scanStatus).findLast(([begin]) => Number(begin) <= percentage)?.[1] ?? scanStatus[0];

/**
 * Codes that distinguish failed scans. Each one is either the message or the `errorCode` of an error. If the user stops
 * the scan, the code itself is thrown instead of an error.
 */
export const scanErrorMessage = {
  UNABLE_TO_FIND_CARD_CONTOURS: 'VK-10001',
  UNABLE_TO_FIND_TEXT_REGIONS: 'VK-10002',
  STOP_SCAN_PROCESS_BY_USER: 'VK-10003',
  INIT_OPENCV_ERROR: 'VK-10004',
  IMAGE_CANVAS_ERROR: 'VK-10005',
  READ_IMAGE_URL_ERROR: 'VK-10006',
  RESIZE_ERROR: 'VK-10007',
  REMOVE_BACKGROUND_ERROR: 'VK-10008',
  UNSHARP_MASKING_ERROR: 'VK-10009',
  CROP_IMAGE_ERROR: 'VK-10010',
  FOUR_POINT_TRANS_ERROR: 'VK-20001',
  PRE_PROCESSING_ERROR: 'VK-20002',
  UNABLE_TO_PARSE_CONTACT_INFORMATION: 'VK-20005',
  UNABLE_TO_FIND_CONTACT_NAME: 'VK-20007',
  UNABLE_TO_FIND_CONTACT_EMAIL: 'VK-20008',
  NO_TEXT_DETECTED_BY_TESSERACT: 'VK-20009',
  STOP_WORKER_INIT_PROMISE: 'VK-30002',
  STOP_RECOGNIZE_PROMISE: 'VK-30003',
  BRIGHTNESS_ERROR: 'VK-30004',
  BLUR_DETECTION_ERROR: 'VK-30005',
  /** Followed by "_" and the pixels along the shorter side of the picture. */
  IMAGE_RESOLUTION_ERROR: 'VK-30006',
  NO_INFORMATION_EXTRACT_ERROR: 'VK-30007',
} as const;
