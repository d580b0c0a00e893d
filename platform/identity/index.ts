/** In the codes of phones' identity services, which callers compare as text. */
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

/** Somebody is not let in, or gave up. */
export class IdentityError extends Error {
  override readonly name = 'IdentityError';
  readonly errorCode: ErrorCode;

  constructor(reason: keyof typeof identityErrorCodes, message: string, options?: ErrorOptions) {
    super(message, options);
    this.errorCode = identityErrorCodes[reason];
  }
}

export type IdentityHeaders = Readonly<Record<string, string>>;

/** One way to sign in, ready to be used. It fails with `IdentityError`s. */
export interface IdentityFlow {
  /** Asks the user as far as it has to. */
  login(): Promise<void>;
  /** With `forgets`, what was remembered of the user goes too. */
  logout(forgets: boolean): Promise<void>;
  isAuthenticated(): Promise<boolean>;
  /** What a request needs to be accepted, joined with `extra`. */
  getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders>;
}

/** The user's answer to a challenge. Only the first call counts. */
export interface ChallengeHandler<Answer> {
  submit(answer: Answer): void;
  cancel(): void;
}

interface FailedAttempt {
  /** Why the answer before was not accepted. */
  readonly error?: { readonly errorCode: string };
}

/** User name and password: as they are remembered when asked for, as the user wants them when answered. */
export interface BasicChallenge extends FailedAttempt {
  readonly username_key?: string;
  readonly password_key?: string;
  /** Whether the next start signs in by itself. */
  readonly autoLogin_ui_preference_key?: boolean;
  readonly remember_credentials_ui_preference_key?: boolean;
}

export type PinChallengeType = 'SetPin' | 'Login' | 'ChangePin';

export interface PinChallenge extends FailedAttempt {
  readonly type: PinChallengeType;
}

export interface PinAnswer {
  /** For "ChangePin" the one so far. */
  readonly pin: string;
  /** For "ChangePin" alone. */
  readonly newPin?: string;
}

/** Called each time that something has to be asked, again after a wrong answer. */
export type BasicChallengeCallback = (challenge: BasicChallenge, handler: ChallengeHandler<BasicChallenge>) => void;
export type PinChallengeCallback = (challenge: PinChallenge, handler: ChallengeHandler<PinAnswer>) => void;

interface FlowProperties {
  /** What a flow remembers, it finds again under this name. */
  readonly appName: string;
}

/** User name and password go with every request. */
export interface BasicAuthProperties extends FlowProperties {
  readonly type: 'basic';
  readonly loginUrl: string;
  readonly challenge: BasicChallengeCallback;
  /** Whether remembered credentials are used without asking. */
  readonly autoLogin: boolean;
  readonly maxLoginAttempts: number;
  /** Whether what is remembered may stand in for a server that gives no answer. */
  readonly isOfflineAuthAllowed: boolean;
}

/** The company's own page signs the user in, and a relay hands out tokens to who comes from there. */
export interface FederatedAuthProperties extends FlowProperties {
  readonly type: 'federated';
  readonly loginUrl: string;
  readonly logoutUrl: string;
  /** Whether the company's page asks for the password again also after a logout that forgets nothing. */
  readonly endsSession: boolean;
}

/** OAuth2 with an authorization code. */
export interface OAuthProperties extends FlowProperties {
  readonly type: 'oauth';
  readonly authorizationEndpoint: string;
  readonly tokenEndpoint: string;
  /** Leads back to the app. */
  readonly redirectEndpoint: string;
  readonly logoutUrl: string;
  readonly clientId: string;
  readonly clientSecret: string;
  readonly scope: readonly string[];
}

/** A PIN or the phone's own knowledge of its owner, without any server. */
export interface LocalAuthProperties extends FlowProperties {
  readonly type: 'local';
  readonly challenge: PinChallengeCallback;
  readonly maxLoginAttempts: number;
}

export type AuthenticatorType = 'PIN' | 'Biometric';

/** How the user can prove to this phone who they are. Each change asks for the PIN first, once there is one. */
export interface LocalAuthenticators {
  enable(type: AuthenticatorType): Promise<void>;
  disable(type: AuthenticatorType): Promise<void>;
  getEnabled(): Promise<readonly AuthenticatorType[]>;
  changePin(): Promise<void>;
  /** Removes all of them without a question. Only for a user who has just proved otherwise who they are. */
  forget(): Promise<void>;
}

export interface LocalIdentityFlow extends IdentityFlow {
  getManager(): LocalAuthenticators;
}

/** Signs users in. */
export interface IdentityFlows {
  init(properties: LocalAuthProperties): Promise<LocalIdentityFlow>;
  init(properties: BasicAuthProperties | FederatedAuthProperties | OAuthProperties): Promise<IdentityFlow>;
  /** "Enrolled" for each of "biometric" and "fingerprint" that the user has set up on the phone. */
  getLocalAuthenticationSupportInfo(): Promise<Readonly<Record<string, string>>>;
  /** Forgets whom pages for signing in know, as far as the app may. */
  clearCookies(): Promise<void>;
}
