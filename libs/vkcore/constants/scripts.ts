export const scripts = {
  /** Application ID under which the server provides the scripts. */
  SCRIPT_APPLICATION_ID: 'com.vureruridiz.internal.vkm.dealhaven',
  /** Document-store key of the scripts. */
  SCRIPT_DATA_KEY: 'scriptData',
  /** Outcome of a script that prevents a record from being saved. */
  OUTCOME_TYPE_FAILURE: 'OUTCOME_TYPE_FAILURE',
  MESSAGE_TYPE_ERROR: 'MESSAGE_TYPE_ERROR',
} as const;
