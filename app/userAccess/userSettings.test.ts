/*
 * Stores user settings through the core's provider and checks how the helpers parse them:
 * comma-separated codes, and profile options as "name:value" entries separated by semicolons.
 */
import { expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import {
  getRegionsInfo,
  getRolesInfo,
  getUserProfileOption,
  isWrapUpAppointmentPOEnabled,
  type UserSettings,
} from './userSettings.ts';

useOfflineApp();

const setSettings = (settings: Partial<UserSettings>) =>
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ...settings });

// The throwing call must come before setSettings. An empty Territory gives no regions, not one
// empty code.
it('throws until the settings are known, then returns roles and regions', () => {
  expect(getRolesInfo).toThrow('not known yet');
  setSettings({ UserRoles: 'REP,MANAGER', Territory: '' });
  expect([getRolesInfo(), getRegionsInfo()]).toEqual([['REP', 'MANAGER'], []]);
});

// In the first row, MY_DATE_FORMAT contains DATE and comes first, so it wins over the exact name.
// FLAG has no colon: indexOf gives -1, and slice(0) returns the whole entry.
it.each([
  ['MY_DATE_FORMAT:a;DATE:b', 'DATE', 'a'],
  ['MAIL:x;LINK:https://crm.example', 'LINK', 'https://crm.example'],
  ['MAIL:DATE;DATE:b', 'DATE', 'b'],
  ['FLAG;MAIL:x', 'FLAG', 'FLAG'],
  ['MAIL:x', 'LINK', null],
  ['MAIL:x;LINK:null', 'LINK', null],
  [undefined, 'LINK', null],
])('in the profile options %j, the code %s finds %j', (ProfileOptions, code, value) => {
  setSettings(ProfileOptions === undefined ? {} : { ProfileOptions });
  expect(getUserProfileOption(code)).toBe(value);
});

it.each([
  ['YES', true],
  ['y', true],
  ['true', false],
])('if the option for wrap-ups is %s, they are enabled: %s', (value, isEnabled) => {
  setSettings({ ProfileOptions: `CRV_QHT_ENABLE_INTERACTIONS_CALL_WRAP_UPS:${value}` });
  expect(isWrapUpAppointmentPOEnabled()).toBe(isEnabled);
});
