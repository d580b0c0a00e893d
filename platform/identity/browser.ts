import type { Http } from '../http/index.ts';
import type { Keychain } from '../storage/keychain.ts';
import type { AnyAuthProperties, IdentityDependencies } from './flows.ts';
import type { IdentityFlow, IdentityFlows, LocalAuthProperties, LocalIdentityFlow } from './index.ts';

export interface BrowserIdentityOptions {
  /**
   * A host whose pages this origin also serves. Sign-in windows load them from this origin, since the host's name may
   * not resolve.
   */
  readonly ownHost?: string;
}

/** Loads the code of sign-in flows when the first one is created. */
export class BrowserIdentity implements IdentityFlows {
  #dependencies: Promise<IdentityDependencies> | undefined;

  constructor(
    private readonly http: Http,
    private readonly keychain: Keychain,
    private readonly options: BrowserIdentityOptions = {},
  ) {}

  init(properties: LocalAuthProperties): Promise<LocalIdentityFlow>;
  init(properties: AnyAuthProperties): Promise<IdentityFlow>;
  async init(properties: AnyAuthProperties): Promise<IdentityFlow> {
    const [{ createFlow }, dependencies] = await Promise.all([import('./flows.ts'), this.#getDependencies()]);
    return createFlow(properties, dependencies);
  }

  async getLocalAuthenticationSupportInfo(): Promise<Readonly<Record<string, string>>> {
    const { sensor } = await this.#getDependencies();
    return Object.fromEntries((await sensor.enrolled()).map((name) => [name, 'Enrolled']));
  }

  /** Does nothing: pages can't access the cookies that identify users. */
  async clearCookies(): Promise<void> {}

  #getDependencies(): Promise<IdentityDependencies> {
    this.#dependencies ??= this.#loadDependencies();
    return this.#dependencies;
  }

  async #loadDependencies(): Promise<IdentityDependencies> {
    const [{ BrowserSignInPages }, { WebAuthnSensor }] = await Promise.all([
      import('./window.ts'),
      import('./webAuthn.ts'),
    ]);
    const pages = new BrowserSignInPages(this.options.ownHost);
    return { http: this.http, keychain: this.keychain, pages, sensor: new WebAuthnSensor() };
  }
}
