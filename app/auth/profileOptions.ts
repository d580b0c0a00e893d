import { log, Runtime, services } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import type { LoginService } from './loginService.ts';
import { parsePasswordOption, updatePasswordOption } from './passwordOption.ts';
import { FedAuthManager } from './phoneSignIns.ts';
import { parseEnvironment } from './userEnvironment.ts';

const preferences = () => services.UserPreferencesProvider.getInstance();
const optionOf = (name: string) => services.UserSettingsProvider.getInstance().getProfileOption(name);

/** Signing out deletes the user's settings. The stored options must then stay unchanged. */
const areOptionsKnown = () => services.UserSettingsProvider.getInstance().getLocalUserSettings() !== undefined;

/**
 * Does nothing after a single sign-on: without its cookies, the company's page would ask for the password every hour.
 */
async function clearCookies(service: LoginService): Promise<void> {
  if (service.getAuthInstance() instanceof FedAuthManager) return;
  await Runtime.current.platform.identity.clearCookies();
}

/** Stores whether the company allows users to store their password, for the next sign-in. */
export async function savePasswordProfileOption(): Promise<void> {
  const stored = parsePasswordOption(await preferences().getPreference(Constants.PASSWORD_PROFILE_OPTION));
  if (!areOptionsKnown()) return;
  const next = updatePasswordOption(await optionOf(Constants.SERVER_PASSWORD_PROFILE_OPTION), stored);
  if (next) await preferences().setPreference(Constants.PASSWORD_PROFILE_OPTION, JSON.stringify(next));
}

/** Stores whether and how the next sign-in uses OAuth. */
export async function saveOAuthProfileOptionAndProps(service: LoginService): Promise<void> {
  if (!areOptionsKnown()) return;
  if (/^y(es)?$/i.test((await optionOf(Constants.SERVER_OAUTH_PROFILE_OPTION)) ?? '')) {
    const keys = [Constants.OAUTH_PROFILE_OPTION, Constants.OAUTH_FETCH_TRIED, Constants.USER_ENVIRONMENT_DETAILS];
    const stored = (await preferences().getPreferences(keys)) ?? {};
    await preferences().setPreference(Constants.OAUTH_PROFILE_OPTION, Constants.PROFILE_OPTION_YES);
    const isNew = stored[Constants.OAUTH_PROFILE_OPTION] !== Constants.PROFILE_OPTION_YES;
    if (isNew || stored[Constants.OAUTH_FETCH_TRIED] !== Constants.TRUE_KEY) {
      await fetchProperties(service, parseEnvironment(stored[Constants.USER_ENVIRONMENT_DETAILS])?.hostUrl);
    }
  } else {
    await clearCookies(service);
    await preferences().setPreference(Constants.OAUTH_PROFILE_OPTION, Constants.PROFILE_OPTION_NO);
  }
  if (!service.isOAuthLogin) return;
  service.isOAuthLogin = false;
  await clearCookies(service);
}

async function fetchProperties(service: LoginService, host: string | undefined): Promise<void> {
  try {
    if (host) await service.fetchOAuthProps(host);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to fetch the OAuth settings: ', error);
  }
  await preferences().setPreference(Constants.OAUTH_FETCH_TRIED, Constants.TRUE_KEY);
}
