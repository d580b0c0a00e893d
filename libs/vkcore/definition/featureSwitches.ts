import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { FeatureSettings } from './appSettings.ts';
import { AppSettingsProvider } from './appSettingsProvider.ts';
import { getLoadedDefinition } from './loadedDefinition.ts';
import { getUserCodes } from './user/userSettingsProvider.ts';

/** Whether a list of regions or roles includes one of the user's. An empty or missing list includes everyone. */
export function includesAny(list: readonly string[] | undefined, userCodes: readonly string[] = []): boolean {
  if (!list || list.length === 0) return true;
  const acceptedCodes = new Set(['all', ...userCodes.map((code) => code.toLowerCase())]);
  return list.some((code) => acceptedCodes.has(code.toLowerCase()));
}

export async function isUserRegionEnabled(regions?: readonly string[]): Promise<boolean> {
  return includesAny(regions, await getUserCodes('Territory'));
}

export async function isUserRoleEnabled(roles?: readonly string[]): Promise<boolean> {
  return includesAny(roles, await getUserCodes('UserRoles'));
}

async function isForUser({ assignedRegions, assignedRoles }: FeatureSettings): Promise<boolean> {
  return (await isUserRegionEnabled(assignedRegions)) && (await isUserRoleEnabled(assignedRoles));
}

interface SwitchDefaults {
  /** Whether the feature is on if there are no settings for it. */
  readonly withoutSettings?: boolean;
  /** Whether the feature is on if its settings don't contain `enabled`. */
  readonly withoutEnabled?: boolean;
}

/** Never rejects: if the settings can't be read, the feature is off. */
async function isOn(
  read: (settings: AppSettingsProvider) => Promise<FeatureSettings | undefined>,
  { withoutSettings = false, withoutEnabled = false }: SwitchDefaults = {},
): Promise<boolean> {
  try {
    const settings = await read(AppSettingsProvider.getInstance());
    if (!settings) return withoutSettings;
    return (settings.enabled ?? withoutEnabled) && (await isForUser(settings));
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to read a feature switch: ', error);
    return false;
  }
}

export const isNotificationFeatureActive = () => isOn((settings) => settings.getNotificationSettings());

export const isToastBannerFeatureActive = () =>
  isOn((settings) => settings.getToastBannerSettings(), { withoutSettings: true });

/** Company news. */
export const isLumafactFeatureActive = () =>
  isOn((settings) => settings.getLumafactSettings(), { withoutSettings: true, withoutEnabled: true });

export const isAppointmentLocalNotificiationEnabled = () =>
  isOn(async (settings) => (await settings.getLocalNotificationSettings())?.appointments);

export const isRecommendationFeatureActive = () => isOn((settings) => settings.getFeatureSettings('recommendations'));
export const isNewRecommendationEnabled = () => isOn((settings) => settings.getFeatureSettings('newRecommendations'));
export const isNextBestActionsEnabled = () => isOn((settings) => settings.getFeatureSettings('nextBestActions'));
export const isSalesInsightsEnabled = () => isOn((settings) => settings.getFeatureSettings('salesInsights'));
export const isSalesSuggestionsEnabled = () => isOn((settings) => settings.getFeatureSettings('salesSuggestions'));
export const isCpqSettingsActive = () => isOn((settings) => settings.getFeatureSettings('cpq'));

/**
 * The company's own business scripts. Records must follow their rules, so they run unless the settings turn them off.
 */
export const isScriptEnabled = () =>
  isOn((settings) => settings.getFeatureSettings('scripts'), { withoutSettings: true, withoutEnabled: true });

/** Whether records of an object type get recommendations. */
export const isRecommendationObjectEnabled = (entry: FeatureSettings) => isOn(async () => entry);

const isBlank = (text: string | undefined) => !text?.trim();

/** Whether the assistant is available. It needs its own server. */
export async function isBotEnabled(): Promise<boolean> {
  try {
    const provider = AppSettingsProvider.getInstance();
    const [settings, channel] = await Promise.all([provider.getBotSettings(), provider.getBotChannelIdAndServerUrl()]);
    if (channel && (isBlank(channel.serverUrl) || isBlank(channel.channelId))) return false;
    return settings?.enabled === true && (await isForUser(settings));
  } catch (error) {
    VKCoreLogger.getLogger().error('Error while checking isBotEnabled. ', error);
    return false;
  }
}

/** Whether users can mark records as favorites. */
export async function isFavoritesEnabled(): Promise<boolean> {
  return getLoadedDefinition()?.settings?.favoritesEnabled === true;
}
