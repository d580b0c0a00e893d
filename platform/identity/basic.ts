/*
 * Signs a user in by name and password and keeps the resulting Basic header in memory for later
 * requests. `login` starts from what the keychain remembers, tries it silently or asks the user,
 * and checks each answer with the server; only accepted credentials reach `#authorization` and the
 * keychain. If the server doesn't answer, credentials equal to the stored ones can be enough.
 * `getHeaders` adds nothing until a `login` has succeeded.
 */
import type { Http } from '../http/index.ts';
import type { Keychain } from '../storage/keychain.ts';
import { askUser } from './challenge.ts';
import {
  type BasicAuthProperties,
  type BasicChallenge,
  IdentityError,
  type IdentityFlow,
  type IdentityHeaders,
  identityErrorCodes,
} from './index.ts';
import { sendRequest } from './request.ts';

interface Credentials {
  readonly username: string;
  readonly password: string;
}

interface StoredCredentials extends Partial<Credentials> {
  /** Server that the credentials belong to. Another server never gets them. */
  readonly loginUrl: string;
  readonly autoLogin: boolean;
}

const key = 'credentials';

/** Milliseconds to wait for the server before signing in offline, if the user can do that. */
const offlineFallbackTimeout = 8000;

function authorizationOf({ username, password }: Credentials): string {
  // `btoa` accepts only characters up to code 255, so the text becomes UTF-8 bytes first: "é"
  // turns into the two bytes 195 and 169. For the name "a" and the password "b", the result is
  // "Basic YTpi".
  const bytes = new TextEncoder().encode(`${username}:${password}`);
  return `Basic ${btoa(String.fromCharCode(...bytes))}`;
}

export class BasicFlow implements IdentityFlow {
  #authorization: string | undefined;

  constructor(
    private readonly properties: BasicAuthProperties,
    private readonly http: Http,
    private readonly keychain: Keychain,
  ) {}

  async login(): Promise<void> {
    const { autoLogin, challenge, maxLoginAttempts } = this.properties;
    const remembered = await this.#readStoredCredentials();
    const { username = '', password = '', autoLogin: isAutomatic = true } = remembered ?? {};
    let current: BasicChallenge = {
      username_key: username,
      password_key: password,
      autoLogin_ui_preference_key: isAutomatic,
      remember_credentials_ui_preference_key: true,
    };
    // The user isn't asked only if the app and their own stored choice both allow that and neither
    // part is missing. If just the name was remembered, they are asked, with the name already in
    // the challenge.
    let isSilent = autoLogin && isAutomatic && username !== '' && password !== '';
    for (let attempt = 0; attempt < maxLoginAttempts; ) {
      const answer = isSilent ? current : { ...current, ...(await askUser(challenge, current)) };
      const credentials = { username: answer.username_key ?? '', password: answer.password_key ?? '' };
      if (await this.#areAccepted(credentials, remembered)) {
        this.#authorization = authorizationOf(credentials);
        return this.#storeCredentials(credentials, answer);
      }
      // A refused silent try doesn't count, as the user hasn't entered anything yet: with
      // `maxLoginAttempts` 3, they can still answer three times after it. The loop never returns
      // to silent mode.
      if (!isSilent) attempt++;
      isSilent = false;
      current = { ...answer, error: { errorCode: identityErrorCodes.credentialsRefused } };
    }
    throw new IdentityError('tooManyAttempts', 'User name or password was wrong too often');
  }

  async logout(forgets: boolean): Promise<void> {
    this.#authorization = undefined;
    // Otherwise the stored credentials stay, and the next `login` may use them silently.
    if (forgets) await this.keychain.remove(key, this.properties.appName);
  }

  async isAuthenticated(): Promise<boolean> {
    return this.#authorization !== undefined;
  }

  async getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    return { ...extra, ...(this.#authorization && { Authorization: this.#authorization }) };
  }

  async #areAccepted(credentials: Credentials, remembered: StoredCredentials | undefined): Promise<boolean> {
    // A password that wasn't remembered is undefined here and never equals an entered one, so such
    // users can't sign in offline.
    const isStored = remembered?.username === credentials.username && remembered.password === credentials.password;
    const canSignInOffline = this.properties.isOfflineAuthAllowed && isStored;
    try {
      return await this.#askServer(credentials, canSignInOffline ? offlineFallbackTimeout : undefined);
    } catch (error) {
      if (canSignInOffline && error instanceof IdentityError && error.errorCode === identityErrorCodes.noAnswer)
        return true;
      throw error;
    }
  }

  async #askServer(credentials: Credentials, timeout?: number): Promise<boolean> {
    const { loginUrl: url } = this.properties;
    const headers = { Authorization: authorizationOf(credentials) };
    const { status } = await sendRequest(this.http, { url, headers, redirect: 'manual', ...(timeout && { timeout }) });
    if (status === 401) return false;
    if (status >= 200 && status < 300) return true;
    // 503 becomes `noAnswer`, on which `#areAccepted` may fall back to the stored credentials. 404
    // becomes `addressInvalid`, which ends `login` without another attempt.
    const reason = status >= 500 ? 'noAnswer' : 'addressInvalid';
    throw new IdentityError(reason, `The server answered the sign-in with status ${status}`);
  }

  async #readStoredCredentials(): Promise<StoredCredentials | undefined> {
    const text = await this.keychain.get(key, this.properties.appName);
    const remembered: StoredCredentials | undefined = text ? JSON.parse(text) : undefined;
    return remembered?.loginUrl === this.properties.loginUrl ? remembered : undefined;
  }

  #storeCredentials({ username, password }: Credentials, answer: BasicChallenge): Promise<void> {
    const remembered: StoredCredentials = {
      loginUrl: this.properties.loginUrl,
      username,
      ...(answer.remember_credentials_ui_preference_key && { password }),
      autoLogin: answer.autoLogin_ui_preference_key ?? false,
    };
    return this.keychain.set(key, this.properties.appName, JSON.stringify(remembered));
  }
}
