import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';

/** The user's settings that scripts can read. */
export class UserPreferencesWrapper {
  /** Returns the default business unit of the user's records. */
  getDefaultBU(): Promise<string | undefined> {
    return UserSettingsProvider.getInstance().getProfileOption('QZ_DEFAULT_BU_CRM');
  }
}
