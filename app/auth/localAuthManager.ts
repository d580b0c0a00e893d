import type { LocalAuthenticators, LocalIdentityFlow, PinChallengeCallback } from 'platform';
import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager } from './authenticationManager.ts';

/** Lets the phone itself authenticate the user by PIN, fingerprint or face. */
export class LocalAuthManager extends AuthenticationManager<LocalIdentityFlow> {
  authManager: LocalAuthenticators | undefined;

  /** Pass true only for users who have signed in before and not signed out since. They count as authenticated. */
  constructor(private readonly hasUserloggedInBefore: boolean) {
    super();
  }

  /** Returns "Enrolled" for each method that the user has set up on the phone. */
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

  /** Call this only right after the user has signed in without the PIN. */
  forgetPin(): Promise<void> {
    return this.#authenticators.forget();
  }

  get #authenticators(): LocalAuthenticators {
    if (!this.authManager) throw new Error('The sign-in flow is not initialized');
    return this.authManager;
  }
}
