import { log, Runtime, services, util, webstore } from 'vkcore';
import { VkRouter } from '../shell/router.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';
import type { LoginService } from './loginService.ts';
import { readOAuthProperties } from './oAuthProperties.ts';
import { parsePasswordOption } from './passwordOption.ts';
import { errorCodeOf } from './signInError.ts';
import { SignInPause } from './signInPause.ts';
import { parseEnvironment, type UserEnvironment } from './userEnvironment.ts';

/** Milliseconds in which a server that has accepted a user is taken at its word. */
const trust = 60_000;

class Renewal {
  last = Number.NEGATIVE_INFINITY;
}

type Preferences = Readonly<Record<string, unknown>>;

/**
 * Signs the user in by the way they came, over the screen that they are on. Asks for the password alone: false when they
 * put that off.
 */
async function renew(
  service: LoginService,
  { hostUrl, hostSSO }: UserEnvironment,
  kept: Preferences,
): Promise<boolean> {
  const isOAuth = util.Utility.isOnDevice() && kept[Constants.OAUTH_PROFILE_OPTION] === Constants.PROFILE_OPTION_YES;
  const properties = isOAuth ? await readOAuthProperties(kept[Constants.OAUTH_PROPS]) : undefined;
  if (properties) {
    await service.initiateOAuthFlow(properties);
    logGesture(Constants.LOGIN_SUBMIT_AUTH, 'OAuth');
  } else if (hostSSO) {
    const option = parsePasswordOption(kept[Constants.PASSWORD_PROFILE_OPTION]);
    await service.initiateFedAuthFlow(hostUrl, option?.value !== Constants.PROFILE_OPTION_NO);
    logGesture(Constants.LOGIN_SUBMIT_AUTH, 'sso');
  } else {
    const { askPasswordAgain } = await import('./passwordPrompt/index.ts');
    return askPasswordAgain(service, hostUrl);
  }
  return true;
}

/** The server no longer accepts the user's requests. What they do goes on, and nothing of it is lost. */
export async function signInAgain(service: LoginService): Promise<void> {
  const pause = SignInPause.getInstance();
  if (pause.isUntouched) return;
  const renewal = Runtime.current.get(Renewal);
  // The server knows the user, and refuses what the app asks for all the same. It would go round for ever.
  if (performance.now() - renewal.last < trust) {
    pause.begin();
    return;
  }
  const keys = [
    Constants.USER_ENVIRONMENT_DETAILS,
    Constants.PASSWORD_PROFILE_OPTION,
    Constants.OAUTH_PROFILE_OPTION,
    Constants.OAUTH_PROPS,
  ];
  const kept = (await services.UserPreferencesProvider.getInstance().getPreferences(keys)) ?? {};
  const environment = parseEnvironment(kept[Constants.USER_ENVIRONMENT_DETAILS]);
  if (!environment) return;
  try {
    const isRenewed = await renew(service, environment, kept);
    await service.updateLoginHeaders();
    if (!isRenewed) {
      pause.begin();
      return;
    }
    renewal.last = performance.now();
    (await import('./resumeWrites.ts')).resumeWrites();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('loginService: handleAuthenticationException', errorCodeOf(error));
    webstore.WebStoreFactory.getSessionStore().set(Constants.NAVIGATE_TO_HOST_PAGE, Constants.TRUE_KEY);
    await VkRouter.getInstance().navigate(Constants.ROUTER_STATE_LOGIN);
  }
}
