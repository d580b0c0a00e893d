/** The server's data about the signed-in user. All values are texts. GET /mobileRestApi/userSettings */
export interface UserSettings {
  readonly UserName: string;
  readonly PartyId?: string;
  readonly PartyName?: string;
  /** Codes, separated by commas. */
  readonly UserRoles?: string;
  /** Codes of regions, separated by commas. */
  readonly Territory?: string;
  /** Entries of the form "code:value", separated by semicolons. */
  readonly ProfileOptions?: string;
  /** For example "en_US". */
  readonly Language?: string;
  /** Other settings, such as "Timezone", "Currency" and "DateFormat". */
  readonly [name: string]: string | undefined;
}

/** The rights that the user has, out of those that the request lists. POST /mobileRestApi/userAccess */
export interface UserAccess {
  /** For example "accounts.create". The operations are "get", "create", "update" and "delete". */
  readonly privileges: readonly string[];
}

/** GET /mobileRestApi/userInfo */
export interface UserInfo {
  /** Names of permissions. */
  readonly permissions?: readonly string[];
}

/** URLs of places on the server, by name. GET /mobileRestApi/namedRoutes */
export type NamedRoutes = Readonly<Record<string, string>>;

/**
 * The company's own texts by key, such as "labels.accounts". The response has status 204 if there is nothing newer.
 * GET /mobileRestApi/translations/<application id>?type=<app or bot>&language=<de>&version=<version on the device>
 */
export type TranslationOverrides = Readonly<Record<string, string>>;
