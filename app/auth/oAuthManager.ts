import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { AuthenticationManager } from './authenticationManager.ts';
import type { OAuthProperties } from './oAuthProperties.ts';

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
