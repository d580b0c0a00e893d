import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';

/** What scripts see of the user's settings. */
export class UserPreferencesWrapper {
  /** The business unit that the user's records belong to unless they say otherwise. */
  getDefaultBU(): Promise<string | undefined> {
    return UserSettingsProvider.getInstance().getProfileOption('QZ_DEFAULT_BU_CRM');
  }
}
