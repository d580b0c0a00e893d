/** Steps of reading a photographed business card. */
export const ScanStatusConstants = {
  LOADING_IMAGE: 'SCAN-0001',
  PERSPECTIVE_TRANSFORM: 'SCAN-0002',
  TEXT_REGION_DETECTION: 'SCAN-0003',
  OCR_API_INITIALIZED: 'SCAN-0004',
  OCR_RECOGNITION_PROCESS: 'SCAN-0005',
  OCR_RECOGNITION_DONE: 'SCAN-0006',
  PARSE_CONTACT_INFO: 'SCAN-0007',
} as const;

/**
 * Union of the codes above, from 'SCAN-0001' to 'SCAN-0007'. It needs their `as const`, without
 * which it would be plain `string`.
 */
export type ScanStatus = (typeof ScanStatusConstants)[keyof typeof ScanStatusConstants];
