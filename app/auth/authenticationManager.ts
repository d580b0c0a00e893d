import type { IdentityFlow, IdentityHeaders } from 'platform';

/** Returns the https URL of a path. `host` can also be a URL, whose scheme and path are ignored. */
export function formatUrl(host: string, path: string): string {
  const text = host.trim().toLowerCase();
  const address = /^https?:\/\//.test(text) ? text : `https://${text}`;
  return `https://${address.split('/')[2]}${path}`;
}

/** Base class of all sign-in methods. It neither logs nor catches errors: callers handle them by their `errorCode`. */
export class AuthenticationManager<Flow extends IdentityFlow = IdentityFlow> {
  protected authFlow: Flow | undefined;
  /** Headers that the last call to `getHeaders` returned. */
  headers: IdentityHeaders | undefined;

  login(): Promise<void> {
    return this.flow.login();
  }

  /** If `deletesCredentials` is true, also deletes the stored credentials or session. */
  async logout(deletesCredentials = false): Promise<void> {
    await this.authFlow?.logout(deletesCredentials);
  }

  isAuthenticated(): boolean | Promise<boolean> {
    return this.flow.isAuthenticated();
  }

  getHeaders(extra: IdentityHeaders = {}): IdentityHeaders | Promise<IdentityHeaders> {
    return this.#fetchHeaders(extra);
  }

  async getHeader(name: string): Promise<string | undefined> {
    return (await this.getHeaders())[name];
  }

  formatUrl(host: string, path: string): string {
    return formatUrl(host, path);
  }

  protected get flow(): Flow {
    if (!this.authFlow) throw new Error('The sign-in flow is not initialized');
    return this.authFlow;
  }

  async #fetchHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    // There is no flow if the user could open the app offline without signing in.
    this.headers = (await this.authFlow?.getHeaders(extra)) ?? extra;
    return this.headers;
  }
}
