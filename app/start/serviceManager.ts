import { BotInitializationService } from '../assistant/startClient.ts';
import { LoginService } from '../auth/loginService.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';

/** Hands out the app's services, one of each in a run. Who imports it loads them all, which the login page must not. */
export const ServiceManager = {
  getLoginServiceInstance: () => LoginService.getInstance(),
  getFormattingServiceInstance: () => FormattingService.getInstance(),
  getApplicationCacheServiceInstance: () => ApplicationCacheService.getInstance(),
  getBotServiceInstance: () => BotInitializationService.getInstance(),
};
