/** Response headers of an application definition. */
const versionHeaders = {
  APP_DEF_SCRIPT_VERSION_RESP_HEADER_NAME: 'x-mobile-script-version',
  APP_DEF_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-translation-version',
  APP_DEF_BOT_TRANSLATION_VERSION_RESP_HEADER_NAME: 'x-mobile-bot-translation-version',
} as const;

/** Local-store keys. */
const localKeys = {
  APP_DEF_VERSION: 'app_version',
  /** A faulty version that must not be installed again. */
  APP_DEF_BAD_VERSION: 'app_version_bad',
  APP_DEF_COMPATIBILITY: 'versionCompatibilityExpression',
  APP_DEF_ID: 'current_app_id',
  APP_DEF_SANDBOX_NAME: 'app_def_sandbox_name',
  /** True if the app can't use the last definition that the server has sent. */
  IS_APP_DEF_UNUSABLE: 'app_def_unusable',
  APP_DEF_DOWNLOAD_STATUS: 'app_def_download_status',
  APP_SETTINGS_DOWNLOAD_STATUS: 'app_settings_download_status',
  APP_DEF_LAST_SYNC_KEY: 'app_def_last_sync',
  FETCH_ELASTIC_ENTITIES: 'fetch_elastic_entities',
  /** Latest versions on the server. The stored data may be older until its download is complete. */
  APP_DEF_SCRIPT_VERSION: 'script_version',
  APP_DEF_TRANSLATION_VERSION: 'translation_version',
  APP_DEF_BOT_TRANSLATION_VERSION: 'bot_translation_version',
  PREV_SCRIPT_VERSION: 'prev_script_version',
  PREV_TRANSLATION_VERSION: 'prev_translation_version',
  PREV_BOT_TRANSLATION_VERSION: 'prev_bot_translation_version',
  /** Version of the scripts on the device, as reported by their download. */
  STORED_SCRIPT_VERSION: 'stored_script_version',
  /** Information about the signed-in user, from the server. */
  USER_SETTINGS_KEY: 'user_settings',
  /** The login that the settings were fetched for. */
  USER_SETTINGS_LOGIN_KEY: 'user_settings_login',
  USER_ACCESS_KEY: 'user_access',
  USER_INFO_KEY: 'user_info',
  NAMED_ROUTES_KEY: 'named_routes',
  /** Preferences that screens store for the user. */
  USER_PREFERENCES_KEY: 'user_preferences',
  /** How often the assistant has shown each of its tips to the user. */
  BOT_TIPS_KEY: 'botTips',
  /** Owner of `USER_PREFERENCES_KEY` and `BOT_TIPS_KEY`. Unlike the user's other data, they stay after a sign-out. */
  CHOICES_OWNER_KEY: 'choices_owner',
  /** Owner of the stored data. */
  CACHE_OWNER_KEY: 'cache_owner',
  /** Host and port of the server whose users have identities without a port, such as "kim@crm.example". */
  SERVER_WITHOUT_PORT_KEY: 'server_without_port',
  /** Hashes of the types in the application definition at the time when their records were stored. */
  TYPE_HASHES_KEY: 'type_hashes',
  /** The edition of the application definition that the hashes belong to. */
  TYPE_HASHES_EDITION_KEY: 'type_hashes_edition',
  /** "true" in demo mode. */
  IN_DEMO_MODE: 'in_demo_mode',
} as const;

export const definition = {
  ...versionHeaders,
  ...localKeys,
  /** Session-store key: true to use the app's own definition instead of the server's. */
  USE_DEFAULT_APP_DEF: 'use_default_app_def',
  /** Session-store key: true to read records with GraphQL. */
  USE_GQL_KEY: 'use_gql',
  /** Preference that is stored at the sign-in: the server, as JSON. */
  USER_ENVIRONMENT_DETAILS: 'userenv',
} as const;
