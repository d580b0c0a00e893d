/*
 * Checks which definition a start of the core ends up with: the server's, the stored one or the
 * packaged one. Tests set the answers of a simulated phone, call `load` once per simulated start,
 * and compare the version with the status and the values in the local store. What one load stores
 * is the starting point of the next within a test, so the order of the loads matters.
 */
import { expect, test, vi } from 'vitest';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { reportUnusableSetup } from './hooks.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';
import { sampleDefinition, useCore } from './server.testing.ts';
import { UserSettingsProvider } from './user/userSettingsProvider.ts';

const core = useCore();

/**
 * Without the release, `getInstance` would return the instance that is already registered, and the
 * new answers would never be requested. Stored documents and local values survive it.
 */
async function load() {
  MetadataProviderFactory.release();
  return (await MetadataProviderFactory.getInstance()).getAppDefinition().applicationVersion;
}

const status = () => store.getState().common.appDefStatus;
/**
 * The keys are written out instead of taken from `Constants`, so changing a stored key makes these
 * tests fail.
 */
const local = (key: string) => WebStoreFactory.getLocalStore().get(key);

test('uses a new definition from the server, and keeps it when there is nothing newer or no response', async () => {
  core.phone.answers.definitions = { data: sampleDefinition('new'), headers: { 'x-mobile-script-version': '5' } };
  expect([await load(), status(), local('script_version'), local('prev_script_version')]).toEqual([
    'new',
    'SUCCESS',
    '5',
    '',
  ]);
  expect(MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion).toBe('new');

  core.phone.answers.definitions = { status: 204, headers: { 'x-mobile-script-version': '6' } };
  expect([await load(), status(), local('script_version'), local('prev_script_version')]).toEqual([
    'new',
    'NO_CONTENT',
    '6',
    '5',
  ]);
  expect(local('fetch_elastic_entities')).toBe('false');

  // No response differs from an error status: the download ends before it sets a status, so
  // NO_CONTENT remains from the load before, and the definition comes from the store.
  core.phone.answers.definitions = new Error('The line is dead');
  expect([await load(), status()]).toEqual(['new', 'NO_CONTENT']);
  core.phone.network.goOffline();
  expect(await load()).toBe('new');
});

/**
 * Each faulty case below copies this library and breaks one part of it, so the reported reason can
 * only come from that part.
 */
const { typeLib } = sampleDefinition('');
const [deals] = typeLib.types;

test.each([
  ['has no types', { typeLib: { ...typeLib, types: [] } }, '"typeLib.types" must be a list'],
  ['has types without attributes', { typeLib: { ...typeLib, resources: { deals: {} } } }, '"typeLib.types[0]" (deals)'],
  [
    'has a type without shapes',
    { typeLib: { ...typeLib, types: [{ type: { ...deals?.type, shapes: undefined } }] } },
    '"type.shapes" must be a list',
  ],
  [
    'contains null instead of a type',
    { typeLib: { ...typeLib, types: [...typeLib.types, null] } },
    '"typeLib.types[1]" (without a name)',
  ],
  ['has features that are not a list', { features: 'all' }, '"features" is not a list'],
])('a definition that %s is reported, and does not replace the current one', async (_, faulty, reason) => {
  core.phone.answers.definitions = { data: sampleDefinition('good') };
  await load();
  const report = vi.fn();
  Runtime.current.provide(reportUnusableSetup, report);
  const log = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  core.phone.answers.definitions = { data: { ...sampleDefinition('faulty'), ...faulty } };
  // Rejecting a definition sets no status, so SUCCESS is still that of "good". The version is also
  // "good", because it is written from the definition that was finally chosen, not from the
  // answer.
  expect([await load(), local('app_version'), status()]).toEqual(['good', 'good', 'SUCCESS']);
  expect([report.mock.calls.length, local('app_def_unusable')]).toEqual([1, true]);
  expect(log.mock.calls.join()).toContain(reason);
  // Offline, the definition is read from the store, which shows that the faulty one was not saved
  // there.
  core.phone.network.goOffline();
  expect(await load()).toBe('good');
});

test('reports malformed documents, but not the sign-in page of a hotel', async () => {
  const report = vi.fn();
  Runtime.current.provide(reportUnusableSetup, report);
  const answerWith = async (type: string) => {
    const answer = { data: '{"applicationId":', headers: { 'content-type': type } };
    Object.assign(core.phone.answers, { definitions: answer, settings: answer });
    await load();
    return report.mock.calls.length;
  };
  // The count accumulates, so the HTML answer must come first. The JSON answer then adds two
  // reports, one for the definition and one for the settings.
  expect([await answerWith('text/html'), await answerWith('application/json')]).toEqual([0, 2]);
});

test('keeps the previous values of invalid app settings, and uses the valid new ones', async () => {
  const settings = async () => {
    await load();
    return (await MetadataProviderFactory.getInstance()).getAppSettings();
  };
  const good = { homePage: [{ resource: 'deals' }], offline: { readEnabled: true }, feedbackURL: 'a@b.test' };
  core.phone.answers.settings = { data: good };
  expect(await settings()).toEqual(good);
  // Each load creates a new factory without settings in memory, so the earlier values must come
  // from storage. The `features` entry must not appear in the result.
  core.phone.answers.settings = { data: { homePage: [null], offline: 'yes', feedbackURL: 'c@d.test', features: [] } };
  expect(await settings()).toEqual({ ...good, feedbackURL: 'c@d.test' });
});

test.each([
  [418, 'INCOMPATIBLE'],
  [500, 'FAIL'],
])(
  'after a response with status %s, uses the packaged definition and sets the status %s',
  async (answered, expected) => {
    // "packed" is expected only because no definition is stored yet. A stored one would be
    // preferred after a failed download.
    core.phone.answers.definitions = { status: answered };
    expect([await load(), status(), local('app_def_download_status')]).toEqual(['packed', expected, expected]);
  },
);

test.each(['WSO', 'vkp', 'other'])(
  'the internal configuration "%s" decides whether the packaged definition is used',
  async (value) => {
    UserSettingsProvider.getInstance().setUserSettings({
      UserName: 'Kim',
      ProfileOptions: `A:1;VKM_USE_INTERNAL_CONFIG:${value}`,
    });
    expect(await load()).toBe(value === 'other' ? 'new' : 'packed');
  },
);

test('never uses a definition again after reverting it', async () => {
  core.phone.answers.definitions = { data: sampleDefinition('good') };
  await load();
  core.phone.answers.definitions = { data: sampleDefinition('bad') };
  await load();
  const factory = await MetadataProviderFactory.getInstance();
  expect(await factory.revertToPrevAppDefinition()).toBe(true);
  expect([factory.getAppDefinition().applicationVersion, local('app_version')]).toEqual(['good', 'good']);
  // The server still answers with "bad", but that version is now marked as bad, so the download
  // yields nothing and the stored "good" is used.
  expect(await load()).toBe('good');
  // There is no version before "good", so the packaged one replaces it.
  await (await MetadataProviderFactory.getInstance()).revertToPrevAppDefinition();
  core.phone.network.goOffline();
  expect(await load()).toBe('packed');
});

test('loads one definition for parallel callers, and tries again after a failure', async () => {
  const both = await Promise.all([MetadataProviderFactory.getInstance(), MetadataProviderFactory.getInstance()]);
  expect(both[0]).toBe(both[1]);
  // One request of each kind also shows that the later steps reuse the answers that were requested
  // in advance.
  expect(core.phone.requestedNames).toEqual(['definitions', 'settings']);

  MetadataProviderFactory.release();
  core.phone.network.goOffline();
  // A load fails only if every source does, so the server, the packaged definition and the store
  // are all taken away. The provider rejects instead of being unset, which would fail earlier, at
  // the check in `#load`.
  MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: () => Promise.reject(new Error()),
  });
  await (await MetadataProviderFactory.getAppDefinitionStore())?.clearAll();
  await expect(MetadataProviderFactory.getInstance()).rejects.toThrow();
  core.phone.network.goOnline();
  // The provider still rejects and the store was cleared, so "new" can only come from the server.
  expect(await load()).toBe('new');
});
