/** Headers of the answers that bring the application definition. */
const versionHeaders = {
  APP_DEF_SCRIPT_VERSION_RESP_HEADER_NAME: 'x-mobile-script-version',
  APP_DEF_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-translation-version',
  APP_DEF_BOT_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-bot-translation-version',
} as const;

/** Local-store keys of what the last answers said. */
const localKeys = {
  APP_DEF_VERSION: 'app_version',
  /** A version that was given up and shall not come again. */
  APP_DEF_BAD_VERSION: 'app_version_bad',
  APP_DEF_COMPATIBILITY: 'versionCompatibilityExpression',
  APP_DEF_ID: 'current_app_id',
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
  /** What the server said of the signed-in user. */
  USER_SETTINGS_KEY: 'user_settings',
  /** For whom the settings were fetched. */
  USER_SETTINGS_LOGIN_KEY: 'user_settings_login',
  USER_ACCESS_KEY: 'user_access',
  USER_INFO_KEY: 'user_info',
  NAMED_ROUTES_KEY: 'named_routes',
  /** What screens remember of the user's choices. */
  USER_PREFERENCES_KEY: 'user_preferences',
  /** How often the assistant has given the user each of its tips. */
  BOT_TIPS_KEY: 'botTips',
  /** Whose choices those are. Unlike the user's data, they outlast a sign-out. */
  CHOICES_OWNER_KEY: 'choices_owner',
  /** Whose data the device keeps. */
  CACHE_OWNER_KEY: 'cache_owner',
  /** The server that named its users without the port before names told it: host and port. */
  SERVER_WITHOUT_PORT_KEY: 'server_without_port',
  /** What each type of the definition was like when its records were kept. */
  TYPE_HASHES_KEY: 'type_hashes',
  /** The definition that those are of. */
  TYPE_HASHES_EDITION_KEY: 'type_hashes_edition',
  /** The text "true" in a demonstration. */
  IN_DEMO_MODE: 'in_demo_mode',
} as const;

export const definition = {
  ...versionHeaders,
  ...localKeys,
  /** Session-store key: the app's own definition instead of the server's. */
  USE_DEFAULT_APP_DEF: 'use_default_app_def',
  /** Session-store key: records are read by GraphQL. */
  USE_GQL_KEY: 'use_gql',
  /** Preference that the sign-in writes: the server, as JSON. */
  USER_ENVIRONMENT_DETAILS: 'userenv',
} as const;
