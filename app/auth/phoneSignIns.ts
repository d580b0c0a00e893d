import type { BasicChallengeCallback } from 'platform';
import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager, formatUrl } from './authenticationManager.ts';
import type { OAuthProperties } from './oAuthProperties.ts';

/** Signs in with user name and password, which the phone can remember. */
export class BasicAuthManager extends AuthenticationManager {
  readonly loginUrl: string;

  constructor(host: string) {
    super();
    this.loginUrl = formatUrl(host, Constants.BASIC_AUTH_LOGIN_END_POINT);
  }

  /** If `autoLogin` is false, asks the user even if the phone remembers them. */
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

/** Signs in through the company's single sign-on. */
export class FedAuthManager extends AuthenticationManager {
  constructor(
    private readonly host: string,
    /** If false, signing out also has to end the session of the company's single sign-on. */
    readonly isSaveSSOPasswordAllowed: boolean,
  ) {
    super();
  }

  /** `endsSession`: whether signing out also ends the session of the company's single sign-on. */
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

export class OAuthManager extends AuthenticationManager {
  async initializeFlow({ logoutURL, ...properties }: OAuthProperties): Promise<void> {
    this.authFlow = await Runtime.current.platform.identity.init({
      ...properties,
      type: 'oauth',
      appName: Constants.APPNAME + Constants.OAUTH2,
      redirectEndpoint: 'vkm://?oAuth=true',
      logoutUrl: logoutURL,
    });
  }
}
