import type { BasicChallengeCallback } from 'platform';
import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager, formatUrl } from './authenticationManager.ts';

/** User name and password, which the phone can remember. */
export class BasicAuthManager extends AuthenticationManager {
  readonly loginUrl: string;

  constructor(host: string) {
    super();
    this.loginUrl = formatUrl(host, Constants.BASIC_AUTH_LOGIN_END_POINT);
  }

  /** Without `autoLogin` the user is asked, though the phone may remember them. */
  async initializeFlow(challenge: BasicChallengeCallback, autoLogin = true): Promise<void> {
    this.authFlow = await Runtime.current.platform.identity.init({
      type: 'basic',
      appName: Constants.APPNAME + Constants.BASIC_AUTH,
      loginUrl: this.loginUrl,
      challenge,
      autoLogin,
      maxLoginAttempts: Constants.MAX_LOGIN_ATTEMPTS,
      isOfflineAuthAllowed: true,
    });
  }
}
