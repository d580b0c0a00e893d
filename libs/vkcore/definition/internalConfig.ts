import { UserSettingsProvider } from './user/userSettingsProvider.ts';

/**
 * Returns a profile option of the user. If it's "vny", "wso" or "vkp", in upper or lower case, the app uses the
 * definition that is packaged with it.
 */
export function getVKMUseInternalConfig(): Promise<string | undefined> {
  return UserSettingsProvider.getInstance().getProfileOption('VKM_USE_INTERNAL_CONFIG');
}

export async function isPackagedDefinitionChosen(): Promise<boolean> {
  return ['vny', 'wso', 'vkp'].includes((await getVKMUseInternalConfig())?.toLowerCase() ?? '');
}
