/** Error codes of phones' identity services. Callers compare them as text. */
export const identityErrorCodes = {
  credentialsRefused: '10003',
  addressInvalid: '20001',
  tooManyAttempts: '10418',
  serverUntrusted: 'P1002',
  wrongPin: '10408',
  cancelled: '10029',
  internal: '0009',
  noAnswer: 'no-answer',
} as const;

type ErrorCode = (typeof identityErrorCodes)[keyof typeof identityErrorCodes];

/** The sign-in failed, or the user canceled it. */
export class IdentityError extends Error {
  override readonly name = 'IdentityError';
  readonly errorCode: ErrorCode;

  constructor(reason: keyof typeof identityErrorCodes, message: string, options?: ErrorOptions) {
    super(message, options);
    this.errorCode = identityErrorCodes[reason];
  }
}

export type IdentityHeaders = Readonly<Record<string, string>>;

/** One way to sign in, ready to use. Its methods reject with `IdentityError`s. */
export interface IdentityFlow {
  /** Asks the user only if necessary. */
  login(): Promise<void>;
  /** With `forgets`, also deletes the stored credentials or session. */
  logout(forgets: boolean): Promise<void>;
  isAuthenticated(): Promise<boolean>;
  /** Returns `extra` together with the headers that authorize a request. */
  getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders>;
}

/** Takes the user's answer to a challenge. Only the first call counts. */
export interface ChallengeHandler<Answer> {
  submit(answer: Answer): void;
  cancel(): void;
}

interface FailedAttempt {
  /** Why the previous answer was rejected. */
  readonly error?: { readonly errorCode: string };
}

/** User name and password. A challenge contains the stored ones, an answer those that the user entered. */
export interface BasicChallenge extends FailedAttempt {
  readonly username_key?: string;
  readonly password_key?: string;
  /** Whether the next start signs in automatically. */
  readonly autoLogin_ui_preference_key?: boolean;
  readonly remember_credentials_ui_preference_key?: boolean;
}

export type PinChallengeType = 'SetPin' | 'Login' | 'ChangePin';

export interface PinChallenge extends FailedAttempt {
  readonly type: PinChallengeType;
}

export interface PinAnswer {
  /** The PIN that the user entered. For "ChangePin", the current one. */
  readonly pin: string;
  /** Only for "ChangePin". */
  readonly newPin?: string;
}

/** Called whenever the user has to be asked, and again after a wrong answer. */
export type BasicChallengeCallback = (challenge: BasicChallenge, handler: ChallengeHandler<BasicChallenge>) => void;
export type PinChallengeCallback = (challenge: PinChallenge, handler: ChallengeHandler<PinAnswer>) => void;

interface FlowProperties {
  /** Name under which a flow stores its data. */
  readonly appName: string;
}

/** Sends user name and password with every request. */
export interface BasicAuthProperties extends FlowProperties {
  readonly type: 'basic';
  readonly loginUrl: string;
  readonly challenge: BasicChallengeCallback;
  /** Whether to use stored credentials without asking. */
  readonly autoLogin: boolean;
  readonly maxLoginAttempts: number;
  /** Whether stored credentials are enough to sign in if the server doesn't respond. */
  readonly isOfflineAuthAllowed: boolean;
}

/** The company's own page signs the user in, and leads back to `loginUrl`, which then returns a token. */
export interface FederatedAuthProperties extends FlowProperties {
  readonly type: 'federated';
  readonly loginUrl: string;
  readonly logoutUrl: string;
  /** Whether every logout ends the session with the company, so that its page asks for the password again. */
  readonly endsSession: boolean;
}

/** OAuth 2.0 with an authorization code. */
export interface OAuthProperties extends FlowProperties {
  readonly type: 'oauth';
  readonly authorizationEndpoint: string;
  readonly tokenEndpoint: string;
  /** URL that leads back to the app. */
  readonly redirectEndpoint: string;
  readonly logoutUrl: string;
  readonly clientId: string;
  readonly clientSecret: string;
  readonly scope: readonly string[];
}

/** A PIN or the phone's biometric sensor. Needs no server. */
export interface LocalAuthProperties extends FlowProperties {
  readonly type: 'local';
  readonly challenge: PinChallengeCallback;
  readonly maxLoginAttempts: number;
}

export type AuthenticatorType = 'PIN' | 'Biometric';

/**
 * The ways in which users can prove their identity to this phone. If there is a PIN, users who aren't signed in must
 * enter it before they can change these ways. Enable "PIN" only if there is no PIN yet, because this doesn't ask for
 * the old one.
 */
export interface LocalAuthenticators {
  enable(type: AuthenticatorType): Promise<void>;
  disable(type: AuthenticatorType): Promise<void>;
  getEnabled(): Promise<readonly AuthenticatorType[]>;
  changePin(): Promise<void>;
  /** Removes all of them without asking. Only for users who have just proved their identity in another way. */
  forget(): Promise<void>;
}

export interface LocalIdentityFlow extends IdentityFlow {
  getManager(): LocalAuthenticators;
}

/** Creates the flows that sign users in. */
export interface IdentityFlows {
  init(properties: LocalAuthProperties): Promise<LocalIdentityFlow>;
  init(properties: BasicAuthProperties | FederatedAuthProperties | OAuthProperties): Promise<IdentityFlow>;
  /** Returns "Enrolled" for each of "biometric" and "fingerprint" that the user has set up on the phone. */
  getLocalAuthenticationSupportInfo(): Promise<Readonly<Record<string, string>>>;
  /** Deletes the cookies by which sign-in pages recognize users, as far as the app can. */
  clearCookies(): Promise<void>;
}
