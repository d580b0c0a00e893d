import type { IdentityHeaders } from 'platform';
import { security } from 'vkcore';
import { VKErrors } from '../vocabulary/errors.ts';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager, formatUrl } from './authenticationManager.ts';
import { SignInError } from './signInError.ts';
import { withServerTimeout } from './withServerTimeout.ts';

/** Signs in from a browser. User name and password are sent with every request, and never stored. */
export class WebAuthManager extends AuthenticationManager {
  readonly loginUrl: string;

  constructor(
    host: string,
    /** User name and password, encoded for HTTP basic authentication. */
    private readonly loginCredentials: string,
  ) {
    super();
    this.loginUrl = formatUrl(host, Constants.WEB_AUTH_LOGIN_END_POINT);
  }

  async initializeFlow(): Promise<void> {
    this.authFlow = {
      login: () => this.#checkCredentials(),
      logout: async () => this.clearHeaders(),
      isAuthenticated: async () => this.isAuthenticated(),
      getHeaders: async () => this.getHeaders(),
    };
  }

  override getHeaders(): IdentityHeaders {
    this.headers = { Authorization: `Basic ${this.loginCredentials}` };
    return this.headers;
  }

  clearHeaders(): void {
    this.headers = undefined;
  }

  override isAuthenticated(): boolean {
    return this.headers !== undefined;
  }

  async #checkCredentials(): Promise<void> {
    try {
      const manager = security.AuthenticationManager.getInstance();
      const { ok, status } = await withServerTimeout(manager.checkWebAuthentication(this.loginUrl, this.getHeaders()));
      if (status === 401) {
        throw new SignInError(VKErrors.INVALID_CREDENTIALS, 'The server does not accept these credentials');
      }
      // The web server responds with 403 if it doesn't forward to this host, and with 404 if it doesn't forward at all.
      const isWrongAddress = status === 403 || status === 404;
      const code = isWrongAddress ? VKErrors.INVALID_BASIC_AUTH_URL : `VK-${status}`;
      if (!ok) throw new SignInError(code, `The sign-in failed with status ${status}`);
    } catch (error) {
      this.clearHeaders();
      throw error;
    }
  }
}
