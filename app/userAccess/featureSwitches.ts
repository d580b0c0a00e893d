/*
 * Answers whether optional features are available to the user. Several switches just pass on the
 * answer of `util.Utility`, while card scans and reminders combine it with the company's settings
 * and with the user's regions or preferences.
 */
import { services, util } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { checkIfAllRegionsAreAllowed, getRegionsInfo, hasIntersection } from './userSettings.ts';

export const isRecommendationAllowed = () => util.Utility.isRecommendationFeatureActive();
export const isNewRecommendationEnabled = () => util.Utility.isNewRecommendationEnabled();
export const isSalesSuggestionsEnabled = () => util.Utility.isSalesSuggestionsEnabled();
export const isSalesInsightsEnabled = () => util.Utility.isSalesInsightsEnabled();
export const isNextBestActionsEnabled = () => util.Utility.isNextBestActionsEnabled();

export const isContactFromAddressBookAllowed = () => util.Utility.isOnDevice();

/** Whether users can create records of this type from a photo of a business card. */
export async function isCardScanEnabled(objectType: string): Promise<boolean> {
  // Checked first, so that the settings aren't read where a scan is impossible anyway.
  if (!util.Utility.isOnDevice() || !['contacts', 'leads'].includes(objectType)) return false;
  const settings = await services.AppSettingsProvider.getInstance().getCardScanSettings();
  if (!settings?.enableCardScan) return false;
  const regions = settings.enableCardScanInRegion ?? [];
  // No regions means no restriction. Otherwise one region in common with the user is enough:
  // ['FR', 'AT'] allows a user with DE and AT.
  return regions.length === 0 || checkIfAllRegionsAreAllowed(regions) || hasIntersection(regions, getRegionsInfo());
}

/** If the company allows reminders, they are on until the user turns them off. */
export async function isAppointmentLocalNotificiationEnabled(): Promise<boolean> {
  if (!(await util.Utility.isAppointmentLocalNotificiationEnabled())) return false;
  const preferences = services.UserPreferencesProvider.getInstance();
  // Anything but the string 'false' counts as on, including a preference that was never set.
  return (await preferences.getPreference(Constants.PREFERENCE_LOCAL_NOTIF_APPT)) !== 'false';
}
