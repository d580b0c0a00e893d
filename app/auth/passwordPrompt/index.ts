import { security, services, util } from 'vkcore';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import type { LoginService } from '../loginService.ts';
import { errorCodeOf } from '../signInError.ts';
import { signInFailureMessage } from '../signInFailureMessage.ts';
import { PasswordPrompt } from './prompt.ts';

const wrongPassword: readonly string[] = [VKErrors.INVALID_CREDENTIALS, VKErrors.MAX_LOGIN_ATTEMPTS_DONE];

/** Returns the name of the user whose session has expired. Nobody else may continue it. */
async function findUserName(): Promise<string> {
  // The stored name may be that of a user who has signed in in another tab.
  const sessionUser = security.AuthenticationManager.getInstance().getVKCoreProperties()?.userName;
  if (sessionUser) return sessionUser;
  const name = await services.UserPreferencesProvider.getInstance().getPreference(Constants.LOGGED_IN_USER_NAME);
  return String(name || (services.UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName ?? ''));
}

/** Asks for the user's password on top of the current screen, and signs them in. Returns false if they postpone it. */
export async function askPasswordAgain(service: LoginService, host: string): Promise<boolean> {
  const username = await findUserName();
  const prompt = new PasswordPrompt(host, username);
  const showError = (error: unknown) => {
    const isWrongPassword = wrongPassword.includes(errorCodeOf(error) ?? '');
    prompt.showError(isWrongPassword ? prompt.translate('login.AGAIN_WRONG') : signInFailureMessage(error, host));
  };
  const signIn = async () => {
    if (!util.Utility.isOnDevice()) return service.initiateWebAuthFlow(host, username, await prompt.ask());
    return service.initiateBasicAuthFlow((challenge, handler) => {
      // The error may be about the outdated password that the phone remembers, not about one that the user entered
      // here.
      if (challenge.error && prompt.wasAnswered) showError(challenge.error);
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
        // Otherwise the phone would try its stored password again, and never ask the user.
        service.disableAutoLogin();
        showError(error);
      }
    }
  } finally {
    prompt.close();
  }
}
