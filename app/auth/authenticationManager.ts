import type { IdentityFlow, IdentityHeaders } from 'platform';

/** The https address of a path on a host, whether that was given bare, with a scheme, a port or a path. */
export function formatUrl(host: string, path: string): string {
  const text = host.trim().toLowerCase();
  const address = /^https?:\/\//.test(text) ? text : `https://${text}`;
  return `https://${address.split('/')[2]}${path}`;
}

/** One way to sign in. It logs nothing and catches nothing: failures are the caller's, by their `errorCode`. */
export class AuthenticationManager<Flow extends IdentityFlow = IdentityFlow> {
  protected authFlow: Flow | undefined;
  /** Those that a request got last. */
  headers: IdentityHeaders | undefined;

  login(): Promise<void> {
    return this.flow.login();
  }

  /** With `forgets`, what was remembered of the user goes too. */
  async logout(forgets = false): Promise<void> {
    await this.authFlow?.logout(forgets);
  }

  isAuthenticated(): boolean | Promise<boolean> {
    return this.flow.isAuthenticated();
  }

  getHeaders(extra: IdentityHeaders = {}): IdentityHeaders | Promise<IdentityHeaders> {
    return this.#askForHeaders(extra);
  }

  async getHeader(name: string): Promise<string | undefined> {
    return (await this.getHeaders())[name];
  }

  formatUrl(host: string, path: string): string {
    return formatUrl(host, path);
  }

  protected get flow(): Flow {
    if (!this.authFlow) throw new Error('The flow was not initialised');
    return this.authFlow;
  }

  async #askForHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    // Who got in offline without being asked has no flow.
    this.headers = (await this.authFlow?.getHeaders(extra)) ?? extra;
    return this.headers;
  }
}
