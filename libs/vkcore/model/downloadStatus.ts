/** Outcome of the last download of the application definition. */
export const AppDefStatus = {
  /** The server no longer supports this version of the app. */
  INCOMPATIBLE: 'INCOMPATIBLE',
  /** There is nothing newer. */
  NO_CONTENT: 'NO_CONTENT',
  NOT_FOUND: 'NOT_FOUND',
  FAIL: 'FAIL',
  SUCCESS: 'SUCCESS',
} as const;

export type AppDefStatus = keyof typeof AppDefStatus;

/** Outcome of the last download of the app settings. */
export const AppSettingsStatus = {
  INCOMPATIBLE: 'INCOMPATIBLE',
  NO_CONTENT: 'NO_CONTENT',
  FAIL: 'FAIL',
  SUCCESS: 'SUCCESS',
} as const;

export type AppSettingsStatus = keyof typeof AppSettingsStatus;
