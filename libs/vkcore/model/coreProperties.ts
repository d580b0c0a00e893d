/** What the app says before it starts the core. The start itself knows the defaults. */
export class VKCoreProperties {
  host?: string;
  port?: string;
  sslEnabled?: boolean;
  ssoEnabled?: boolean;
  userName?: string;
  clientVersion?: string;
  /** Sent with every call to the server. */
  authHeaders?: Record<string, string>;
  channelLanguage?: string;
  useDefaultAppDef?: boolean;
  pushNotificationEnabled?: boolean;
  forceOffline?: boolean;
  /**
   * Whether the start is over as soon as the user can work with what the device keeps of them. The server is asked beside
   * that, and `AuthenticationManager.upToDate` tells when it has answered.
   */
  startsFromDevice?: boolean;
  enableGQL?: boolean;
  /** For a GraphQL service that asks for one. It belongs to an installation, never into the source. */
  graphQLApiKey?: string;
  /** For web views that cannot run the SQL database. Users can then read without a server, but change nothing. */
  useDocumentStoreForCache?: boolean;
  logArchiveEnabled?: boolean;
}
