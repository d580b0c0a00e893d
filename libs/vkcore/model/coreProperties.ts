/** Properties that the app sets before it starts the core. Starting the core fills in the defaults. */
export class VKCoreProperties {
  host?: string;
  port?: string;
  sslEnabled?: boolean;
  ssoEnabled?: boolean;
  userName?: string;
  clientVersion?: string;
  /** Sent with every request to the server. */
  authHeaders?: Record<string, string>;
  channelLanguage?: string;
  useDefaultAppDef?: boolean;
  pushNotificationEnabled?: boolean;
  forceOffline?: boolean;
  /**
   * True to finish the start as soon as the user can work with the data on the device. The core then asks the server in
   * the background, and `AuthenticationManager.upToDate` resolves when the server has responded.
   */
  startsFromDevice?: boolean;
  enableGQL?: boolean;
  /**
   * For GraphQL services that require a key. The key belongs to an installation, and must never be in the source code.
   */
  graphQLApiKey?: string;
  /** For web views that can't run the SQL database. Users can then read records offline, but can't change them. */
  useDocumentStoreForCache?: boolean;
  logArchiveEnabled?: boolean;
}
