/** Session-store keys with information about the signed-in server. The app uses "host" and "port", too. */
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
  /** Identifies the kind of client in requests. */
  REQUEST_CHANNEL_NAME: 'mobile',
  /** Response header of a ping: the version of the server's REST framework, a number. */
  FRAMEWORK_VERSION_RESP_HEADER_NAME: 'x-rest-framework-version',
  /** Used until the server has reported its version. */
  DEFAULT_FWK_VERSION: 1,
  /** Local-store keys of the server's version, and of the version in use. */
  SERVER_FRAMEWORK_VERSION_KEY: 'server_fwk_version',
  CURRENT_FRAMEWORK_VERSION_KEY: 'current_fwk_version',
  /** Response header of an application definition: the sandbox that it belongs to. */
  APP_DEF_SANDBOX_RESP_HEADER_NAME: 'x-mobile-sandbox',
} as const;
