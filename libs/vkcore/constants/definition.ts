/** Headers of the answers that bring the application definition. */
const versionHeaders = {
  APP_DEF_SCRIPT_VERSION_RESP_HEADER_NAME: 'x-mobile-script-version',
  APP_DEF_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-translation-version',
  APP_DEF_BOT_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-bot-translation-version',
} as const;

/** Local-store keys of what the last answers said. */
const localKeys = {
  APP_DEF_SANDBOX_NAME: 'app_def_sandbox_name',
  APP_DEF_DOWNLOAD_STATUS: 'app_def_download_status',
  APP_SETTINGS_DOWNLOAD_STATUS: 'app_settings_download_status',
  APP_DEF_LAST_SYNC_KEY: 'app_def_last_sync',
  FETCH_ELASTIC_ENTITIES: 'fetch_elastic_entities',
  /** The versions that the server has. What is stored may be older until its download is done. */
  APP_DEF_SCRIPT_VERSION: 'script_version',
  APP_DEF_TRANSLATION_VERSION: 'translation_version',
  APP_DEF_BOT_TRANSLATION_VERSION: 'bot_translation_version',
  PREV_SCRIPT_VERSION: 'prev_script_version',
  PREV_TRANSLATION_VERSION: 'prev_translation_version',
  PREV_BOT_TRANSLATION_VERSION: 'prev_bot_translation_version',
  /** The version of the scripts on the device: what their download says that it has. */
  STORED_SCRIPT_VERSION: 'stored_script_version',
  /** What screens remember of the user's choices. */
  USER_PREFERENCES_KEY: 'user_preferences',
  /** The text "true" in a demonstration. */
  IN_DEMO_MODE: 'in_demo_mode',
} as const;

export const definition = {
  ...versionHeaders,
  ...localKeys,
  /** Session-store key: the app's own definition instead of the server's. */
  USE_DEFAULT_APP_DEF: 'use_default_app_def',
  /** Preference that the sign-in writes: the server, as JSON. */
  USER_ENVIRONMENT_DETAILS: 'userenv',
} as const;
