import type { LocalAuthenticators, LocalIdentityFlow, PinChallengeCallback } from 'platform';
import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager } from './authenticationManager.ts';

/** The phone itself knows its user, by a PIN, a finger or a face. */
export class LocalAuthManager extends AuthenticationManager<LocalIdentityFlow> {
  authManager: LocalAuthenticators | undefined;

  /** Who has signed in before, and not out, may count as known. */
  constructor(private readonly hasUserloggedInBefore: boolean) {
    super();
  }

  /** "Enrolled" for each way that the user has set up on the phone. */
  static getLocalAuthSupportInfo(): Promise<Readonly<Record<string, string>>> {
    return Runtime.current.platform.identity.getLocalAuthenticationSupportInfo();
  }

  async initializeFlow(challenge: PinChallengeCallback): Promise<LocalAuthenticators> {
    this.authFlow = await Runtime.current.platform.identity.init({
      type: 'local',
      appName: Constants.APPNAME + Constants.LOCAL_AUTH,
      challenge,
      maxLoginAttempts: Constants.MAX_LOGIN_ATTEMPTS,
    });
    this.authManager = this.authFlow.getManager();
    return this.authManager;
  }

  override isAuthenticated(): boolean | Promise<boolean> {
    return this.hasUserloggedInBefore || super.isAuthenticated();
  }

  enablePin(): Promise<void> {
    return this.#authenticators.enable('PIN');
  }

  disablePin(): Promise<void> {
    return this.#authenticators.disable('PIN');
  }

  enableBiometric(): Promise<void> {
    return this.#authenticators.enable('Biometric');
  }

  disableBiometric(): Promise<void> {
    return this.#authenticators.disable('Biometric');
  }

  getEnabledAuthTypes(): Promise<readonly string[]> {
    return this.#authenticators.getEnabled();
  }

  changePin(): Promise<void> {
    return this.#authenticators.changePin();
  }

  /** To be called only right after the user has signed in without the PIN. */
  forgetPin(): Promise<void> {
    return this.#authenticators.forget();
  }

  get #authenticators(): LocalAuthenticators {
    if (!this.authManager) throw new Error('The flow was not initialised');
    return this.authManager;
  }
}
