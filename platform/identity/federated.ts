/*
 * Gets a bearer token from a web sign-in and holds it in memory only. `login` visits `loginUrl`,
 * waits for an address with the same path, and takes the token from the text found there. Nothing
 * renews it: once it's no longer fresh, `isAuthenticated` returns false and `login` is needed
 * again.
 */
import type { Http } from '../http/index.ts';
import { type FederatedAuthProperties, IdentityError, type IdentityFlow, type IdentityHeaders } from './index.ts';
import type { SignInPages } from './pages.ts';
import { sendRequest } from './request.ts';
import { isFresh, readToken, type Token } from './token.ts';

/** The company's own page signs the user in, and leads back to `loginUrl`, which then returns a token. */
export class FederatedFlow implements IdentityFlow {
  #token: Token | undefined;

  constructor(
    private readonly properties: FederatedAuthProperties,
    private readonly http: Http,
    private readonly pages: SignInPages,
  ) {}

  async login(): Promise<void> {
    const { loginUrl } = this.properties;
    if (!URL.canParse(loginUrl)) throw new IdentityError('addressInvalid', 'This is not the address of a server');
    const { pathname } = new URL(loginUrl);
    const { text } = await this.pages.visit(loginUrl, (address) => address.pathname === pathname);
    // Other text may surround the JSON: the match runs from the first opening brace to the last
    // closing one, across line breaks.
    this.#token = readToken(/\{.*\}/s.exec(text)?.[0]);
    if (!this.#token) throw new IdentityError('addressInvalid', 'The sign-in page returned no token');
  }

  async logout(forgets: boolean): Promise<void> {
    const { logoutUrl: url, endsSession } = this.properties;
    // Must come before the token is cleared, or the sign-out request would carry no authorization.
    const headers = await this.getHeaders({});
    this.#token = undefined;
    if (forgets || endsSession) await sendRequest(this.http, { url, headers, responseType: 'text', withCookies: true });
  }

  async isAuthenticated(): Promise<boolean> {
    return isFresh(this.#token);
  }

  async getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    return { ...extra, ...(this.#token && { Authorization: `Bearer ${this.#token.value}` }) };
  }
}
