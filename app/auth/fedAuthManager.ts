/*
 * Prepares the federated flow for one host, on which the inherited methods then work, so `login`
 * needs `initializeFlow` first.
 */
import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager, formatUrl } from './authenticationManager.ts';

/** The company's single sign-on. */
export class FedAuthManager extends AuthenticationManager {
  constructor(
    private readonly host: string,
    /** Otherwise a logout has to end the company's session, too. */
    readonly isSaveSSOPasswordAllowed: boolean,
  ) {
    super();
  }

  /**
   * Each call replaces the flow. `LoginService` passes true before a logout that must end the
   * company's session, and false for signing in.
   */
  async initializeFlow(endsSession: boolean): Promise<void> {
    this.authFlow = await Runtime.current.platform.identity.init({
      type: 'federated',
      appName: Constants.APPNAME + Constants.FED_AUTH,
      loginUrl: formatUrl(this.host, Constants.FED_AUTH_LOGIN_END_POINT),
      logoutUrl: formatUrl(this.host, Constants.FED_AUTH_LOGOUT_END_POINT),
      endsSession,
    });
  }
}
