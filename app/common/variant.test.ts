/*
 * Sets the profile options of a user and checks that the definition and the scripts follow the
 * same choice. The lower-case "wso" shows that case doesn't matter, and "vny" that another name
 * selects the default content.
 */
import { expect, test } from 'vitest';
import { services } from 'vkcore';
import { AppScriptsProvider } from './appScriptsProvider.ts';
import { DefaultAppDefinitionProvider } from './defaultAppDefinitionProvider.ts';
import { useOfflineApp } from './offlineApp.testing.ts';

useOfflineApp();

test.for<[options: string, isVariant: boolean]>([
  ['VKM_USE_INTERNAL_CONFIG:VKP', true],
  ['VKM_USE_INTERNAL_CONFIG:wso', true],
  ['VKM_USE_INTERNAL_CONFIG:vny', false],
  ['', false],
])('chooses the packaged content by the profile options "%s"', async ([ProfileOptions, isVariant]) => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
  const { features = [] } = await DefaultAppDefinitionProvider.getDefaultAppDefinition();
  const { events = [] } = await AppScriptsProvider.getAppScripts();
  expect(features.some(({ id }) => id === 'salesSuggestions')).toBe(!isVariant);
  expect(events.some(({ resource }) => resource === 'opportunities')).toBe(!isVariant);
  // This script belongs to both variants. Without this check, an empty list of scripts would pass
  // for the variant.
  expect(events.map(({ event }) => event)).toContain('copyAccountAddress');
});
