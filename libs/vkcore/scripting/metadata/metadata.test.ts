/*
 * Tests the way of scripts from the server's answer to the texts that run at an event. The first
 * part checks selectScripts alone, with small tables of entries. The second part goes through the
 * provider with faked server answers: loadScriptData downloads, prepares and stores, and
 * fetchScripts reads back. The definition is set before each test, because preparing a script puts
 * the names of its features into the text.
 */
import { beforeEach, expect, test } from 'vitest';
import { Constants } from '../../constants/index.ts';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { ScriptMetadata } from './scriptData.ts';
import { ScriptingMetaDataProvider } from './scriptingMetaDataProvider.ts';
import { selectScripts } from './selectScripts.ts';

/**
 * An entry without a region counts as one of the app's own scripts; with a region it belongs to
 * the company.
 */
const entry = (scriptId: string, region?: string, active = true): ScriptMetadata => ({
  scriptId,
  active,
  isStandard: region === undefined,
  assignedRegions: region ? [region] : [],
});

// The expected order doesn't depend on the order of the entries: r1 is listed first but runs last.
// Only company scripts get the utility functions "u" in front.
test.for<[name: string, entries: readonly ScriptMetadata[], isCustomOn: boolean, texts: readonly string[]]>([
  [
    'standard, global, regional',
    [entry('r1', 'DE'), entry('g1', 'global'), entry('s1')],
    true,
    ['s1', 'u\ng1', 'u\nr1'],
  ],
  ['only one for a region', ['r1', 'r2', 'r3'].map((id) => entry(id, 'DE')), true, ['u\nr1']],
  ['no inactive or repeated ones', [entry('s1'), entry('s1'), entry('s2', undefined, false)], true, ['s1']],
  ['the standard ones when others are off', [entry('g1', 'global'), entry('s1')], false, ['s1']],
])('selects the scripts of an event: %s', ([, entries, isCustomOn, texts]) => {
  // The content equals the id, so the expected texts show directly which scripts were selected.
  const toScripts = (...ids: string[]) => ids.map((scriptId) => ({ scriptId, content: scriptId }));
  const custom = isCustomOn ? toScripts('g1', 'r1', 'r2', 'r3') : undefined;
  expect(selectScripts(entries, { standard: toScripts('s1', 's2'), custom, utilityFunctions: 'u' })).toEqual(texts);
});

const core = useCore();

const features = [{ id: 'd', name: 'Geschäfte', featureRestResource: 'deals' }];
const loadDefinition = () => setLoadedDefinition({ ...sampleDefinition('1'), features });

beforeEach(loadDefinition);

/**
 * btoa accepts only characters up to code 255, so the text becomes UTF-8 bytes first, as
 * decodeBase64 expects. Without this step, "ä" would come back damaged.
 */
const encode = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
const createAnswer = (content: string, version: string) => ({
  data: {
    scripts: [{ scriptId: '1', content }],
    events: [{ resource: 'deals', event: 'onCreate', scripts: [entry('1', 'global')] }],
    utilityFunctions: encode('shared();'),
  },
  headers: { 'x-mobile-script-version': version },
});
const getOnCreateScripts = () => ScriptingMetaDataProvider.getInstance().fetchScripts('deals', 'onCreate');
const loadScripts = () => ScriptingMetaDataProvider.getInstance().loadScriptData();
const storedVersion = () => WebStoreFactory.getLocalStore().get(Constants.STORED_SCRIPT_VERSION);

test('prepares scripts only once, and keeps them until new ones are stored', async () => {
  const name = Constants.SCRIPT_APPLICATION_ID;
  core.phone.answers[name] = createAnswer(encode('query("Geschäfte");'), 's1');
  await loadScripts();
  expect(storedVersion()).toBe('s1');
  // None of these answers may replace the stored scripts. The first three end before anything is
  // prepared; the last one fails while decoding, which happens before the store and the version
  // are written, so "s2" is never recorded.
  for (const failedAnswer of [
    { status: 204 },
    { data: { scripts: [] } },
    { status: 500 },
    createAnswer('no Base64!', 's2'),
  ]) {
    core.phone.answers[name] = failedAnswer;
    await loadScripts();
  }
  expect(storedVersion()).toBe('s1');
  await core.restart();
  loadDefinition();
  expect(await getOnCreateScripts()).toEqual(['shared();\nnameFeatures({"Geschäfte":"deals"});\nquery("Geschäfte");']);
  // The only event has no child, so asking for a child collection finds nothing, although resource
  // and event match.
  expect(await ScriptingMetaDataProvider.getInstance().fetchScripts('deals', 'onCreate', 'Note')).toBeUndefined();
});

test("uses the company's scripts as soon as they arrive, but does not replace those in use", async () => {
  // This early call caches a result without company scripts. loadScriptData has to drop it, or the
  // scripts that arrive next would stay unnoticed.
  expect(await getOnCreateScripts()).toBeUndefined();
  const name = Constants.SCRIPT_APPLICATION_ID;
  const { data, headers } = createAnswer(encode('first();'), 's1');
  // A script without content and missing utility functions are valid and must not stop the others
  // from being stored.
  const scripts = [...data.scripts, { scriptId: 'empty', content: null }];
  core.phone.answers[name] = { data: { ...data, scripts, utilityFunctions: null }, headers };
  await loadScripts();
  const first = await getOnCreateScripts();
  expect(first).toEqual([expect.stringContaining('first();')]);
  core.phone.answers[name] = createAnswer(encode('second();'), 's2');
  await loadScripts();
  expect(storedVersion()).toBe('s2');
  // The new version is on the device, but this runtime has already used company scripts and keeps
  // its cached ones.
  expect(await getOnCreateScripts()).toEqual(first);
});
