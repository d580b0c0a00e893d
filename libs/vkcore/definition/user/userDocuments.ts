/**
 * What the server knows of the signed-in user: all texts. GET /mobileRestApi/userSettings
 */
export interface UserSettings {
  readonly UserName: string;
  readonly PartyId?: string;
  readonly PartyName?: string;
  /** Codes separated by commas. */
  readonly UserRoles?: string;
  /** Codes of regions separated by commas. */
  readonly Territory?: string;
  /** "code:value" separated by semicolons. */
  readonly ProfileOptions?: string;
  /** Such as "en_US". */
  readonly Language?: string;
  /** "Timezone", "Currency", "DateFormat" and others. */
  readonly [name: string]: string | undefined;
}

/** What the user may do, of all that was asked about. POST /mobileRestApi/userAccess */
export interface UserAccess {
  /** "accounts.create", with one of the operations "get", "create", "update" and "delete". */
  readonly privileges: readonly string[];
}

/** GET /mobileRestApi/userInfo */
export interface UserInfo {
  /** Names of permissions. */
  readonly permissions?: readonly string[];
}

/** Addresses of places on the server by name. GET /mobileRestApi/namedRoutes */
export type NamedRoutes = Readonly<Record<string, string>>;

/**
 * The company's own texts by key, such as "labels.accounts". GET /mobileRestApi/translations/<application
 * id>?type=<app or bot>&language=<de>&version=<what the device has>; status 204 when there is nothing newer.
 */
export type TranslationOverrides = Readonly<Record<string, string>>;
