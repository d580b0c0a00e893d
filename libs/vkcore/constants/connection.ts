/** Keys of the session store that tell of the signed-in server. The app reads "host" and "port" too. */
const sessionKeys = {
  HOST_KEY: 'host',
  PORT_KEY: 'port',
  SSL_ENABLED_KEY: 'sslEnabled',
  SSO_ENABLED_KEY: 'ssoEnabled',
  FORCE_OFFLINE_KEY: 'force_offline',
} as const;

export const connection = {
  ...sessionKeys,
  DEFAULT_PORT: '443',
  /** How requests name the kind of client that sends them. */
  REQUEST_CHANNEL_NAME: 'mobile',
  /** Header of a ping's answer: the version of the server's REST framework, a number. */
  FRAMEWORK_VERSION_RESP_HEADER_NAME: 'x-rest-framework-version',
  /** The version to go by until a server has told its own. */
  DEFAULT_FWK_VERSION: 1,
  /** Local-store keys of the version that the server has, and of the one that the app goes by. */
  SERVER_FRAMEWORK_VERSION_KEY: 'server_fwk_version',
  CURRENT_FRAMEWORK_VERSION_KEY: 'current_fwk_version',
  /** Header of a definition's answer: the sandbox whose definition it is. */
  APP_DEF_SANDBOX_RESP_HEADER_NAME: 'x-mobile-sandbox',
} as const;
