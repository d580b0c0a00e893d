/*
 * Lets the app's real sign-in flows run without a browser window or a sensor. The flows come from
 * `createFlow`; this code supplies their dependencies: pages that are followed by HTTP requests,
 * and a sensor that obeys the test. Both read the same `IdentityControl` at the moment of use, so
 * a test can change the account or the recognition between two steps of a flow.
 */
import type { Http, HttpRequest } from '../http/index.ts';
import { type AnyAuthProperties, createFlow, type IdentityDependencies } from '../identity/flows.ts';
import {
  IdentityError,
  type IdentityFlow,
  type IdentityFlows,
  type LocalAuthProperties,
  type LocalIdentityFlow,
} from '../identity/index.ts';
import type { BiometricSensor } from '../identity/local.ts';
import type { ReachedPage, SignInPages } from '../identity/pages.ts';
import type { Keychain } from '../storage/keychain.ts';
import type { Cookies } from './cookies.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** The person who holds the phone, as far as sign-in is concerned. */
export class IdentityControl {
  /** Sensors that the user has set up in the phone's settings. */
  enrolled: readonly ('biometric' | 'fingerprint')[] = [];
  /** Whether the phone recognizes the user's finger or face. */
  isRecognized = true;
  /** Entered into sign-in pages. If undefined, the user closes their window. */
  account: { readonly username: string; readonly password: string } | undefined;
}

class SimulatedSensor implements BiometricSensor {
  constructor(private readonly control: IdentityControl) {}

  async enrolled(): Promise<readonly ('biometric' | 'fingerprint')[]> {
    return this.control.enrolled;
  }

  async register(): Promise<string> {
    // Registration needs a recognized user, as verification does, and rejects otherwise.
    await this.verify();
    return 'registered';
  }

  async verify(): Promise<void> {
    if (!this.control.isRecognized) throw new Error('Not recognized');
  }
}

/** Follows the pages as a browser would. Works only in Node, since browsers don't reveal where a redirect leads. */
class SimulatedSignInPages implements SignInPages {
  constructor(
    private readonly control: IdentityControl,
    private readonly http: Http,
  ) {}

  getRedirectUrl(appUrl: string): string {
    return appUrl;
  }

  /**
   * Requests one page after another until the destination is reached. For example, a login page
   * with a form gets the account by POST, its answer redirects to the app's own scheme, and that
   * address is returned after two requests.
   */
  async visit(url: string, isDestination: (address: URL) => boolean): Promise<ReachedPage> {
    let request: HttpRequest = { url };
    // Ten requests at most, so that redirects in a circle, or a form that comes back after each
    // POST, end in an error and not in an endless loop.
    for (let step = 0; step < 10; step++) {
      // Redirects must stay manual, because the loop has to see each `location` itself: an address
      // with the app's scheme can't be requested.
      const { headers, data } = await this.http.request({ ...request, redirect: 'manual', responseType: 'text' });
      const address = new URL(headers.location ?? '', request.url);
      const text = String(data);
      const isApp = address.protocol !== 'https:';
      // An address of the app is returned straight from the redirect. An https destination is
      // first requested in the next step, because `text` still belongs to the page that redirected
      // to it.
      if (isDestination(address) && (isApp || !headers.location)) return { address, text };
      // The new request replaces the old one completely, so the password isn't posted again to the
      // redirect's target.
      if (headers.location) request = { url: address.href };
      else request = { url: address.href, method: 'POST', ...this.#fillIn(text) };
    }
    throw new Error(`The sign-in pages from ${url} do not lead back to the app`);
  }

  /**
   * Checks for a form before it looks at the account, so an unexpected page is reported as such
   * even if the user would have closed the window.
   */
  #fillIn(page: string): Pick<HttpRequest, 'data' | 'headers'> {
    if (!page.includes('<form')) throw new Error(`This page has no sign-in form: ${page}`);
    const { account } = this.control;
    if (!account) throw new IdentityError('cancelled', 'The window for signing in was closed');
    return {
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      data: `${new URLSearchParams({ ...account })}`,
    };
  }
}

export class SimulatedIdentity implements IdentityFlows {
  readonly #dependencies: IdentityDependencies;

  constructor(
    private readonly control: IdentityControl,
    private readonly run: Run,
    private readonly cookies: Cookies,
    http: Http,
    keychain: Keychain,
  ) {
    // The pages and the flows share one `http`, so cookies set during sign-in also count for the
    // flow's own requests.
    const pages = new SimulatedSignInPages(control, http);
    this.#dependencies = { http, keychain, pages, sensor: new SimulatedSensor(control) };
  }

  init(properties: LocalAuthProperties): Promise<LocalIdentityFlow>;
  init(properties: AnyAuthProperties): Promise<IdentityFlow>;
  init(properties: AnyAuthProperties): Promise<IdentityFlow> {
    return perform(this.run, () => createFlow(properties, this.#dependencies));
  }

  getLocalAuthenticationSupportInfo(): Promise<Readonly<Record<string, string>>> {
    // An enrolled fingerprint gives `{ fingerprint: 'Enrolled' }`. Sensors that aren't enrolled
    // have no entry.
    return perform(this.run, () => Object.fromEntries(this.control.enrolled.map((name) => [name, 'Enrolled'])));
  }

  clearCookies(): Promise<void> {
    return perform(this.run, () => this.cookies.clear());
  }
}
