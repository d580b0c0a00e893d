/*
 * Runs the menu functions against a replaced application definition and a user whose only role is
 * REP. The features in the list take different paths through the filters: leads fails on its role,
 * products on showOnNavigator, and callReports on the wrap-up option. The entry unknownType passes
 * them but has no readable details, and link_Broken is dropped because "wiki" isn't a URL.
 */
import { applicationDefinition } from 'definition';
import { beforeEach, expect, it } from 'vitest';
import { services, webstore } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { getEntityDetails } from './entityDetails.ts';
import { getItems, getNavigationFeatures } from './navigatorItems.ts';

useOfflineApp();

const feature = (featureRestResource: string, properties: object = {}) => ({
  id: featureRestResource,
  name: featureRestResource,
  featureRestResource,
  enableGlobalSearch: true,
  ...properties,
});

const webLink = (id: string, link: string) => feature(id, { isWebLinkFeature: true, link, icon: 'domain' });

/**
 * A function, so each call builds new objects: getItems sets enableGlobalSearch to false on
 * features it rejects, and a shared array could carry that into the next test.
 */
const features = () => [
  feature('contacts', { icon: 'people' }),
  feature('leads', { assignedRoles: ['MANAGER'] }),
  feature('assets', { assignedRoles: ['MANAGER', 'REP'], showOnNavigator: true }),
  feature('products', { showOnNavigator: false }),
  feature('callReports'),
  feature('unknownType'),
  webLink('link_Wiki', 'https://wiki.test/?user={{user.UserName}}'),
  webLink('link_Broken', 'wiki'),
];

beforeEach(() => {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => ({ ...applicationDefinition(), features: features() }),
  });
  // The value Y hides callReports as long as enableNewFeatures isn't true.
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    UserRoles: 'REP',
    ProfileOptions: 'CRV_QHT_ENABLE_INTERACTIONS_CALL_WRAP_UPS:Y',
  });
});

const namesOf = (items: readonly { readonly name: string }[]) => items.map(({ name }) => name);

it('lists the features that the user can access, and excludes the others from the global search', async () => {
  expect(namesOf(await getItems())).toEqual(['home', 'contacts', 'assets', 'link_Wiki', 'settings']);
  // Has to follow getItems, which switches off the global search for rejected features as a side
  // effect.
  const searched = await services.FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures();
  expect(namesOf(searched)).not.toContain('leads');
  expect(namesOf(searched)).not.toContain('products');
  expect(namesOf(searched)).toContain('contacts');
});

it('lists call reports in addition to wrap-ups if new features are enabled', async () => {
  webstore.WebStoreFactory.getLocalStore().set('dev_settings', { enableNewFeatures: true });
  // With true, getItems returns before it adds the fixed items, so home and settings are missing.
  expect(namesOf(await getItems(true))).toEqual(['contacts', 'assets', 'callReports', 'link_Wiki']);
});

it('describes object types, child collections and web links', async () => {
  // Web links have no entity details, so they are absent here.
  expect(Object.keys(await getNavigationFeatures())).toEqual(['contacts', 'assets']);
  const [contacts, , link] = await getItems(true);
  expect(contacts).toMatchObject({ label: 'Contacts', labelSingular: 'Contact', icon: 'people' });
  expect(link).toMatchObject({ label: 'Wiki', icon: 'domain', link: 'https://wiki.test/?user=kim' });
  expect(await getEntityDetails('accounts', 'Address')).toMatchObject({ icon: 'location_pin', child: true });
});
