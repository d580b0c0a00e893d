import { security, services, util } from 'vkcore';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import { adviceFor } from '../advice.ts';
import type { LoginService } from '../loginService.ts';
import { errorCodeOf } from '../signInError.ts';
import { PasswordPrompt } from './prompt.ts';

const wrongPassword: readonly string[] = [VKErrors.INVALID_CREDENTIALS, VKErrors.MAX_LOGIN_ATTEMPTS_DONE];

/** Nobody else may take over what this user has before them. */
async function findUserName(): Promise<string> {
  // Who signed in last may have done so in another tab.
  const own = security.AuthenticationManager.getInstance().getVKCoreProperties()?.userName;
  if (own) return own;
  const name = await services.UserPreferencesProvider.getInstance().getPreference(Constants.LOGGED_IN_USER_NAME);
  return String(name || (services.UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName ?? ''));
}

/** Signs the user in with their password alone, over the current screen. False when they put it off. */
export async function askPasswordAgain(service: LoginService, host: string): Promise<boolean> {
  const username = await findUserName();
  const prompt = new PasswordPrompt(host, username);
  const tell = (error: unknown) => {
    const isWrong = wrongPassword.includes(errorCodeOf(error) ?? '');
    prompt.tell(isWrong ? prompt.translate('login.AGAIN_WRONG') : adviceFor(error, host));
  };
  const signIn = async () => {
    if (!util.Utility.isOnDevice()) return service.initiateWebAuthFlow(host, username, await prompt.ask());
    return service.initiateBasicAuthFlow((challenge, handler) => {
      // The one that the phone remembers may be out of date, and nobody has written it here.
      if (challenge.error && prompt.wasAnswered) tell(challenge.error);
      prompt.ask().then(
        (password) => handler.submit({ ...challenge, username_key: username, password_key: password }),
        () => handler.cancel(),
      );
    }, host);
  };
  try {
    for (;;) {
      try {
        await signIn();
        return true;
      } catch (error) {
        if (errorCodeOf(error) === VKErrors.AUTH_CANCELLED) return false;
        // A phone would go on with the password that it remembers, and never ask.
        service.disableAutoLogin();
        tell(error);
      }
    }
  } finally {
    prompt.close();
  }
}
