import { UserSettingsProvider } from './user/userSettingsProvider.ts';

/** With "vny", "wso" or "vkp", in upper or lower case, the app uses the definition that is packaged with it. */
export function getVKMUseInternalConfig(): Promise<string | undefined> {
  return UserSettingsProvider.getInstance().getProfileOption('VKM_USE_INTERNAL_CONFIG');
}

export async function isPackagedDefinitionChosen(): Promise<boolean> {
  return ['vny', 'wso', 'vkp'].includes((await getVKMUseInternalConfig())?.toLowerCase() ?? '');
}
