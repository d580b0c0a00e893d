export const scripts = {
  /** The app by which the server finds the scripts. */
  SCRIPT_APPLICATION_ID: 'com.vureruridiz.internal.vkm.dealhaven',
  /** Document-store key of the scripts. */
  SCRIPT_DATA_KEY: 'scriptData',
  /** The outcome of a script that keeps a record from being saved. */
  OUTCOME_TYPE_FAILURE: 'OUTCOME_TYPE_FAILURE',
  MESSAGE_TYPE_ERROR: 'MESSAGE_TYPE_ERROR',
} as const;
