/** How the last download of the application definition went. */
export const AppDefStatus = {
  /** The server no longer serves this version of the app. */
  INCOMPATIBLE: 'INCOMPATIBLE',
  /** There is nothing newer. */
  NO_CONTENT: 'NO_CONTENT',
  NOT_FOUND: 'NOT_FOUND',
  FAIL: 'FAIL',
  SUCCESS: 'SUCCESS',
} as const;

export type AppDefStatus = keyof typeof AppDefStatus;

/** How the last download of the app settings went. */
export const AppSettingsStatus = {
  INCOMPATIBLE: 'INCOMPATIBLE',
  NO_CONTENT: 'NO_CONTENT',
  FAIL: 'FAIL',
  SUCCESS: 'SUCCESS',
} as const;

export type AppSettingsStatus = keyof typeof AppSettingsStatus;
