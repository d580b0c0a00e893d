import { BotInitializationService } from '../assistant/startClient.ts';
import { LoginService } from '../auth/loginService.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';

/**
 * Gives access to the app's services, with one instance of each per run. Importing this module loads all of them, so
 * the login page must not do it.
 */
export const ServiceManager = {
  getLoginServiceInstance: () => LoginService.getInstance(),
  getFormattingServiceInstance: () => FormattingService.getInstance(),
  getApplicationCacheServiceInstance: () => ApplicationCacheService.getInstance(),
  getBotServiceInstance: () => BotInitializationService.getInstance(),
};
