import { services } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

export type UserSettings = NonNullable<ReturnType<services.UserSettingsProvider['getLocalUserSettings']>>;

export type Operation = 'get' | 'create' | 'update' | 'delete';

/** Throws before the bootstrap, when the user's settings aren't known yet. */
export function getUserSettingsObject(): UserSettings {
  const settings = services.UserSettingsProvider.getInstance().getLocalUserSettings();
  if (!settings) throw new Error("The user's settings are not known yet");
  return settings;
}

export function getUserInfo(field: string): string | undefined {
  return getUserSettingsObject()[field];
}

const codesOf = (list: string | undefined): readonly string[] => (list ? list.split(',') : []);

export function getRolesInfo(): readonly string[] {
  return codesOf(getUserInfo('UserRoles'));
}

export function getRegionsInfo(): readonly string[] {
  return codesOf(getUserInfo('Territory'));
}

/**
 * Returns the value of the first profile option whose name contains the code, for example after a prefix. The core's
 * `getProfileOption` only finds whole names. Servers send the text "null" for options without a value.
 */
export function getUserProfileOption(code: string): string | null {
  const option = getUserInfo('ProfileOptions')
    ?.split(';')
    .find((entry) => entry.split(':', 1)[0]?.includes(code));
  const value = option?.slice(option.indexOf(':') + 1);
  return value === undefined || value === 'null' ? null : value;
}

/** Whether calls and appointments are wrapped up as interactions instead of call reports. */
export function isWrapUpAppointmentPOEnabled(): boolean {
  return /^(y|yes)$/i.test(getUserProfileOption(Constants.ENABLE_INTERACTIONS_CALL_WRAPUPS) ?? '');
}

export function getAccessControl() {
  return services.AccessControlProvider.getInstance().getUserAccessAsync();
}

export function checkUserAccessPrivileges(objectType: string, operation: Operation): boolean {
  return objectType === 'languagesLOV' || services.AccessControlProvider.getInstance().hasAccess(objectType, operation);
}

export function hasIntersection(a: readonly string[], b: readonly string[]): boolean {
  return a.some((entry) => b.includes(entry));
}

export function checkIfAllRegionsAreAllowed(regions: readonly string[]): boolean {
  return regions.includes('all');
}
