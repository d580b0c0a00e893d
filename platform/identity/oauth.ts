/*
 * Signs in through a web page with an authorization code and PKCE, then keeps the access token in
 * memory and the refresh token in the keychain. `login` first tries the stored refresh token and
 * opens the page only if there's none or it's refused. Both ways end in `#requestToken`, the one
 * place that sets a new `#token` and stores its refresh token. `getHeaders` renews a stale token
 * through the same path before it authorizes a request.
 */
import type { Http } from '../http/index.ts';
import type { Keychain } from '../storage/keychain.ts';
import {
  IdentityError,
  type IdentityFlow,
  type IdentityHeaders,
  identityErrorCodes,
  type OAuthProperties,
} from './index.ts';
import type { SignInPages } from './pages.ts';
import { sendRequest } from './request.ts';
import { isFresh, readToken, type Token } from './token.ts';

const key = 'refresh-token';

/** Encodes bytes without the characters that have a special meaning in URLs. */
const toBase64Url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');

/**
 * 32 bytes give 43 characters: 44 in Base64, less one "=". That's the shortest length PKCE allows
 * for a verifier.
 */
const randomText = () => toBase64Url(crypto.getRandomValues(new Uint8Array(32)));

async function challengeFor(verifier: string): Promise<string> {
  return toBase64Url(new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier))));
}

/** Signs in with an authorization code, which only the app that requested it can exchange for a token. */
export class OAuthFlow implements IdentityFlow {
  #token: Token | undefined;
  #refreshing: Promise<void> | undefined;

  constructor(
    private readonly properties: OAuthProperties,
    private readonly http: Http,
    private readonly keychain: Keychain,
    private readonly pages: SignInPages,
  ) {}

  async login(): Promise<void> {
    const refreshToken = await this.#readRefreshToken();
    if (refreshToken && (await this.#canRefresh(refreshToken))) return;
    // The sign-in page gets only the hash of the verifier. The verifier itself goes out with the
    // code, which proves to the token service that both requests come from the same app.
    const verifier = randomText();
    const { code, returnAddress } = await this.#askForCode(await challengeFor(verifier));
    await this.#requestToken({
      grant_type: 'authorization_code',
      code,
      code_verifier: verifier,
      redirect_uri: returnAddress,
    });
  }

  async logout(forgets: boolean): Promise<void> {
    const { logoutUrl: url } = this.properties;
    // Taken before the token is cleared, and without `getHeaders`, which could start a refresh and
    // store a new refresh token during the logout.
    const headers = this.#authorize({});
    this.#token = undefined;
    if (forgets) await this.keychain.remove(key, this.properties.appName);
    await sendRequest(this.http, { url, headers, responseType: 'text', withCookies: true });
  }

  async isAuthenticated(): Promise<boolean> {
    return this.#token !== undefined;
  }

  async getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    const refreshToken = this.#token?.refresh;
    // Without a refresh token, a stale token is sent as it is, and the server decides.
    if (refreshToken && !isFresh(this.#token)) {
      // All requests share one refresh, since a refresh token works only once.
      this.#refreshing ??= this.#refresh(refreshToken).finally(() => {
        // Runs after a failure too, so that the next request starts a new refresh instead of
        // getting the old rejection again.
        this.#refreshing = undefined;
      });
      await this.#refreshing;
    }
    return this.#authorize(extra);
  }

  #authorize(extra: IdentityHeaders): IdentityHeaders {
    return { ...extra, ...(this.#token && { Authorization: `Bearer ${this.#token.value}` }) };
  }

  /** Returns false if the user has to sign in again. */
  async #canRefresh(refreshToken: string): Promise<boolean> {
    try {
      await this.#refresh(refreshToken);
      return true;
    } catch (error) {
      // A refused token leads `login` on to the sign-in page. Other failures, such as status 503,
      // reject it, since the stored token may still work later.
      if (error instanceof IdentityError && error.errorCode === identityErrorCodes.credentialsRefused) return false;
      throw error;
    }
  }

  async #askForCode(challenge: string): Promise<{ readonly code: string; readonly returnAddress: string }> {
    const { authorizationEndpoint, clientId, scope, redirectEndpoint } = this.properties;
    const redirectUrl = this.pages.getRedirectUrl(redirectEndpoint);
    const state = randomText();
    const query = new URLSearchParams({
      response_type: 'code',
      client_id: clientId,
      redirect_uri: redirectUrl,
      scope: scope.join(' '),
      state,
      code_challenge: challenge,
      code_challenge_method: 'S256',
    });
    const { address } = await this.pages.visit(`${authorizationEndpoint}?${query}`, ({ href }) =>
      href.startsWith(redirectUrl),
    );
    const code = address.searchParams.get('code');
    // Another page may have opened this URL, to sign the user in as somebody else.
    if (address.searchParams.get('state') !== state || !code) {
      const reason = address.searchParams.get('error') === 'access_denied' ? 'cancelled' : 'credentialsRefused';
      throw new IdentityError(reason, 'The sign-in page returned no authorization code');
    }
    return { code, returnAddress: redirectUrl };
  }

  #refresh(token: string): Promise<void> {
    return this.#requestToken({ grant_type: 'refresh_token', refresh_token: token });
  }

  async #requestToken(grant: Readonly<Record<string, string>>): Promise<void> {
    const { tokenEndpoint: url, clientId, clientSecret, scope } = this.properties;
    // ID and secret are encoded before they're joined, so a colon in the ID can't be taken for the
    // separator: ID "a:b" and secret "c" give "a%3Ab:c" before Base64.
    const headers = {
      'Content-Type': 'application/x-www-form-urlencoded',
      Authorization: `Basic ${btoa(`${encodeURIComponent(clientId)}:${encodeURIComponent(clientSecret)}`)}`,
    };
    const data = `${new URLSearchParams({ ...grant, scope: scope.join(' ') })}`;
    const answer = await sendRequest(this.http, { url, method: 'POST', headers, data });
    // A 200 without a token counts as refused, just like a 400; only 500 and above count as no
    // answer.
    const token = answer.status === 200 ? readToken(answer.data) : undefined;
    if (!token)
      throw new IdentityError(
        answer.status >= 500 ? 'noAnswer' : 'credentialsRefused',
        `The token service answered ${answer.status}`,
      );
    // Services may omit the refresh token if the previous one stays valid.
    const refreshToken = token.refresh ?? grant.refresh_token;
    this.#token = { ...token, ...(refreshToken && { refresh: refreshToken }) };
    if (refreshToken) await this.#storeRefreshToken(refreshToken);
  }

  /** Returns the stored refresh token only for the server, client and scope that it was issued for. */
  async #readRefreshToken(): Promise<string | undefined> {
    const text = await this.keychain.get(key, this.properties.appName);
    const remembered: { purpose?: string; refresh: string } | undefined = text ? JSON.parse(text) : undefined;
    return remembered?.purpose === this.#purpose ? remembered.refresh : undefined;
  }

  #storeRefreshToken(refreshToken: string): Promise<void> {
    return this.keychain.set(
      key,
      this.properties.appName,
      JSON.stringify({ purpose: this.#purpose, refresh: refreshToken }),
    );
  }

  get #purpose(): string {
    const { tokenEndpoint, clientId, scope } = this.properties;
    // As JSON, the parts keep their borders: the scopes "a" and "b" differ from the single scope
    // "a b". A changed order of scopes also counts as another purpose, so the stored token is
    // ignored and the user signs in again.
    return JSON.stringify([tokenEndpoint, clientId, ...scope]);
  }
}
