import type { IdentityHeaders } from 'platform';
import { security } from 'vkcore';
import { VKErrors } from '../vocabulary/errors.ts';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager, formatUrl } from './authenticationManager.ts';
import { inTime } from './inTime.ts';
import { SignInError } from './signInError.ts';

/** In a browser: user name and password go with every request, and are kept nowhere. */
export class WebAuthManager extends AuthenticationManager {
  readonly loginUrl: string;

  constructor(
    host: string,
    /** User name and password as HTTP basic authentication writes them. */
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
      const { ok, status } = await inTime(manager.checkWebAuthentication(this.loginUrl, this.getHeaders()));
      if (status === 401) {
        throw new SignInError(VKErrors.INVALID_CREDENTIALS, 'The server does not accept these credentials');
      }
      // By 403 the web server says that it leads to no such host, and by 404 that it leads nowhere.
      const isElsewhere = status === 403 || status === 404;
      const code = isElsewhere ? VKErrors.INVALID_BASIC_AUTH_URL : `VK-${status}`;
      if (!ok) throw new SignInError(code, `The server answered ${status} where users sign in`);
    } catch (error) {
      this.clearHeaders();
      throw error;
    }
  }
}
