import { log, Runtime, services, util, webstore } from 'vkcore';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import { VkRouter } from '../shell/router.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants, VKErrors } from '../vocabulary/index.ts';
import type { LoginService } from './loginService.ts';
import { readOAuthProperties } from './oAuthProperties.ts';
import { parsePasswordOption } from './passwordOption.ts';
import { errorCodeOf } from './signInError.ts';
import { isNoResponseError } from './signInFailureMessage.ts';
import { SignInPause } from './signInPause.ts';
import { parseEnvironment, type UserEnvironment } from './userEnvironment.ts';
import { withServerTimeout } from './withServerTimeout.ts';

/** Milliseconds after a successful sign-in during which refused requests don't start another sign-in. */
const renewalPause = 60_000;

class Renewal {
  finishedAt = Number.NEGATIVE_INFINITY;
}

type Preferences = Readonly<Record<string, unknown>>;

/** "unknown": someone has signed in, but the server doesn't say who. */
type Outcome = 'renewed' | 'put off' | 'another user' | 'unknown';

/** Checks who has signed in. The company's page accepts all employees, such as a colleague who has the phone now. */
async function checkSignedInUser(service: LoginService): Promise<Outcome> {
  try {
    const headers = await service.getHeaders();
    const isOwner = await withServerTimeout(services.UserSettingsProvider.getInstance().isSentByOwner(headers));
    if (isOwner === undefined) return 'unknown';
    return isOwner ? 'renewed' : 'another user';
  } catch {
    return 'unknown';
  }
}

/** Signs the user in again the same way as before, on top of the current screen. Asks only for the password. */
async function renew(
  service: LoginService,
  { hostUrl, hostSSO }: UserEnvironment,
  storedPreferences: Preferences,
): Promise<Outcome> {
  const isOAuth =
    util.Utility.isOnDevice() && storedPreferences[Constants.OAUTH_PROFILE_OPTION] === Constants.PROFILE_OPTION_YES;
  const properties = isOAuth ? await readOAuthProperties(storedPreferences[Constants.OAUTH_PROPS]) : undefined;
  if (properties) {
    await service.initiateOAuthFlow(properties);
    logGesture(Constants.LOGIN_SUBMIT_AUTH, 'OAuth');
  } else if (hostSSO) {
    const option = parsePasswordOption(storedPreferences[Constants.PASSWORD_PROFILE_OPTION]);
    await service.initiateFedAuthFlow(hostUrl, option?.value !== Constants.PROFILE_OPTION_NO);
    logGesture(Constants.LOGIN_SUBMIT_AUTH, 'sso');
  } else {
    const { askPasswordAgain } = await import('./passwordPrompt/index.ts');
    return (await askPasswordAgain(service, hostUrl)) ? 'renewed' : 'put off';
  }
  return checkSignedInUser(service);
}

/**
 * Signs the user in again when the server no longer accepts their requests. Their current work continues, and nothing
 * is lost.
 */
export async function signInAgain(service: LoginService): Promise<void> {
  const pause = SignInPause.getInstance();
  // The user has postponed signing in, and done nothing since.
  if (pause.isIdleSincePause) return;
  const renewal = Runtime.current.get(Renewal);
  // The server has just accepted the user, but still refuses the app's requests. Signing in again would never end.
  if (performance.now() - renewal.finishedAt < renewalPause) {
    pause.begin();
    return;
  }
  const keys = [
    Constants.USER_ENVIRONMENT_DETAILS,
    Constants.PASSWORD_PROFILE_OPTION,
    Constants.OAUTH_PROFILE_OPTION,
    Constants.OAUTH_PROPS,
  ];
  const storedPreferences = (await services.UserPreferencesProvider.getInstance().getPreferences(keys)) ?? {};
  const environment = parseEnvironment(storedPreferences[Constants.USER_ENVIRONMENT_DETAILS]);
  if (!environment) return;
  try {
    const outcome = await renew(service, environment, storedPreferences);
    if (outcome === 'another user') {
      // Starts a new session. Otherwise the previous user's session would continue with the new credentials, and send
      // pending writes as the new user's.
      triggerEvent(EVENTS.LOGIN_COMPLETE);
      return;
    }
    if (outcome !== 'unknown') await service.updateLoginHeaders();
    if (outcome !== 'renewed') {
      pause.begin();
      return;
    }
    renewal.finishedAt = performance.now();
    (await import('./resumeWrites.ts')).resumeWrites();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('loginService: handleAuthenticationException', errorCodeOf(error));
    // The server hasn't rejected the user, and going to the login would discard their unsaved input.
    if (isNoResponseError(error) || errorCodeOf(error) === VKErrors.AUTH_CANCELLED) {
      pause.begin();
      return;
    }
    webstore.WebStoreFactory.getSessionStore().set(Constants.NAVIGATE_TO_HOST_PAGE, Constants.TRUE_KEY);
    await VkRouter.getInstance().navigate(Constants.ROUTER_STATE_LOGIN);
  }
}
