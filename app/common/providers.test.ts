/*
 * Checks that the app's start configuration connects the core to the packaged layouts, definition
 * and texts. Each test asks the core's own services, not the app's providers, so a provider that
 * isn't registered makes it fail.
 */
import { applicationDefinition } from 'definition';
import { beforeEach, expect, it } from 'vitest';
import { screens, services, translation, webstore } from 'vkcore';
import { initialize } from '../start/coreConfig.ts';
import { useOfflineApp } from './offlineApp.testing.ts';

const app = useOfflineApp();

// Has to be registered after the call of `useOfflineApp`, whose hook starts the core that this
// configures.
beforeEach(initialize);

it("gives the core the app's layouts", async () => {
  const { privileges } = (await services.MetadataProviderFactory.getInstance()).getAppDefinition().connections ?? {};
  // Grants the user the very privileges that the definition lists, so that missing access can't be
  // the reason for a missing layout.
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: privileges ?? [] });
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  const layouts = screens.AppLayoutProviderHolder.getInstance();
  expect(await layouts.getLayout('accounts', 'Mobile.List')).toHaveProperty('0.kind', 'card');
  expect(await layouts.getChildLayout('accounts', 'Note', 'Mobile.List')).toHaveProperty('0.kind', 'card');
  // The core rejects with the bare code, not with an Error, so `toBe` can compare it directly.
  await expect(layouts.getLayout('unicorns', 'Mobile.List')).rejects.toBe('VKM-201');
  const describe = JSON.parse(String(await layouts.getDataVisualizationConfigDescribe()));
  expect(Object.keys(describe.Resources)).toEqual(['dataVisualizationConfigs']);
});

it('requests a definition that is compatible with this release, not with the previous one', async () => {
  const requests: string[] = [];
  app.phone.http.answer(({ url }) => {
    requests.push(decodeURIComponent(url));
    // The status 204 means that there is no content. That is enough, because the test looks only
    // at the addresses requested.
    return { status: 204 };
  });
  app.phone.network.goOnline();
  webstore.WebStoreFactory.getSessionStore().set('host', 'crm.test');
  // Leaves an outdated expression in the local store, as an update of the app would find it. The
  // request must carry the packaged one instead.
  webstore.WebStoreFactory.getLocalStore().set('versionCompatibilityExpression', 'of the release before');
  await services.MetadataProviderFactory.getInstance();
  const { versionCompatibilityExpression } = applicationDefinition();
  expect(requests).toContainEqual(expect.stringContaining(`versionCompatibilityExp=${versionCompatibilityExpression}`));
});

it("gives the core the app's texts", async () => {
  const texts = await translation.TranslationService.getInstance();
  expect(await texts.translate('kx-message.fatal')).toBe('Fatal error');
});
