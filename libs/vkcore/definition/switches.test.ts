/*
 * Tests how feature settings, the user's regions and roles, and values in the session store decide
 * whether a feature is on, and when a user owns a record. The tests place the server's answers in
 * `core.phone.answers`, and `load` makes the app take up new settings from there. Every test
 * starts with the same signed-in user, whose codes the first table relies on.
 */
import { beforeEach, expect, test } from 'vitest';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import type { AppSettings, FeatureSettings } from './appSettings.ts';
import * as features from './featureSwitches.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';
import * as offline from './offlineSwitches.ts';
import { useCore } from './server.testing.ts';
import { userOwnsRow } from './user/recordRights.ts';
import { UserSettingsProvider } from './user/userSettingsProvider.ts';

const core = useCore();

beforeEach(() => {
  UserSettingsProvider.getInstance().setUserSettings({ UserName: 'Kim', Territory: 'EMEA', UserRoles: 'REP,LEAD' });
});

/**
 * The release has to come before the new request for the instance, so that the new answer is
 * loaded instead of settings from an earlier call.
 */
async function load(settings: AppSettings): Promise<void> {
  core.phone.answers.settings = { data: { ...settings } };
  MetadataProviderFactory.release();
  await MetadataProviderFactory.getInstance();
}

// Only an explicit `enabled: true` turns the feature on. Empty lists restrict nothing, "ALL"
// admits every region, and codes match in any case: the user's territory EMEA satisfies "emea",
// but not "APAC".
test.each<[FeatureSettings, boolean]>([
  [{}, false],
  [{ enabled: false }, false],
  [{ enabled: true }, true],
  [{ enabled: true, assignedRegions: [], assignedRoles: [] }, true],
  [{ enabled: true, assignedRegions: ['apac', 'emea'] }, true],
  [{ enabled: true, assignedRegions: ['APAC'] }, false],
  [{ enabled: true, assignedRegions: ['ALL'], assignedRoles: ['lead'] }, true],
  [{ enabled: true, assignedRoles: ['MANAGER'] }, false],
])('a feature with the settings %j is on: %s', async (settings, expected) => {
  expect(await features.isRecommendationObjectEnabled(settings)).toBe(expected);
});

test('each feature has its own default for missing or incomplete settings', async () => {
  await load({});
  const states = () =>
    Promise.all([
      features.isToastBannerFeatureActive(),
      features.isLumafactFeatureActive(),
      features.isNotificationFeatureActive(),
      features.isAppointmentLocalNotificiationEnabled(),
    ]);
  expect(await states()).toEqual([true, true, false, false]);
  // An empty object differs from a missing one: it turns the toast banner off, whereas the second
  // feature stays on.
  await load({ features: { toastBanner: {}, lumafact: {} } });
  expect(await states()).toEqual([false, true, false, false]);
});

// Without a `botChannel`, the switch alone decides. If there is one, its server URL must not be
// blank, so two spaces turn the assistant off.
test.each<[AppSettings, boolean]>([
  [{}, false],
  [{ features: { bot: { enabled: true } } }, true],
  [{ features: { bot: { enabled: true } }, botChannel: { serverUrl: '  ', channelId: '1' } }, false],
  [{ features: { bot: { enabled: true } }, botChannel: { serverUrl: 'https://bot', channelId: '1' } }, true],
])('with the settings %j, the assistant is on: %s', async (settings, expected) => {
  await load(settings);
  expect(await features.isBotEnabled()).toBe(expected);
});

// The settings provider converts the key to text, so 7 and "7" are both stored as "7". The owner's
// key in the record is converted too before the comparison, which is why `owns(7)` and `owns('7')`
// agree.
test.each([7, '7'])('users own the records with their key, even if the server sends the key as %j', async (PartyId) => {
  core.phone.answers.userSettings = { data: { UserName: 'Kim', PartyId } };
  await UserSettingsProvider.getInstance().getAndStoreRemoteUserSettings();
  const owns = (OwnerPartyId: unknown) => userOwnsRow({ currentValues: { OwnerPartyId } });
  expect([owns(7), owns('7'), owns(8)]).toEqual([true, true, false]);
});

test('keeps the offline settings for the session, and lets the database turn them off', async () => {
  const session = WebStoreFactory.getSessionStore();
  await load({ offline: { readEnabled: false, writeEnabled: true } });
  expect([await offline.isOfflineWriteEnabled(), session.get('offline_writeEnabled')]).toEqual([false, '']);
  // The settings now allow reading, yet the answer stays false, because the session still holds
  // the value from the first load.
  await load({ offline: { readEnabled: true, writeEnabled: true } });
  expect(await offline.isOfflineReadEnabled()).toBe(false);

  // The call starts while the stored value is unusable, and the value becomes false before the
  // call has finished. The pending call has to respect that, although the settings loaded last
  // would allow reading.
  session.set('offline_readEnabled', 'no boolean');
  const answer = offline.isOfflineReadEnabled();
  session.set('offline_readEnabled', false);
  expect(await answer).toBe(false);
});
