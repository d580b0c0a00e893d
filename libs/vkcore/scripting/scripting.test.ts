/*
 * Tests what scripts can do to records, screens and conversations by running them in a real
 * QuickJS engine. The helpers provide script texts for an event of deals, and the tests then
 * trigger that event through the runScripts hook or a dispatched field change. Results are read
 * from the row, from the store's scripts state, from spies on notifiers and the logger, and from
 * the names that the simulated phone was asked for. Scripts must be provided before the event is
 * triggered.
 */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { Constants } from '../constants/index.ts';
import { DataManager } from '../data/manager/dataManager.ts';
import { runScripts } from '../data/scripts.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { AppSettingsProvider } from '../definition/appSettingsProvider.ts';
import { setLoadedDefinition } from '../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../definition/server.testing.ts';
import { ScriptError } from '../errors/vkCoreError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { sampleShape } from '../model/library.testing.ts';
import { Row } from '../model/row.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { QuickJSSandbox } from './engine/quickJSSandbox.ts';
import { ScriptRunner } from './engine/scriptRunner.ts';
import { AssistantFieldUpdateNotifier } from './events/assistantFieldUpdateNotifier.ts';
import { DefaultFieldUpdateNotifier } from './events/defaultFieldUpdateNotifier.ts';
import { FieldUpdateNotifierRegistry } from './events/fieldUpdateNotifierRegistry.ts';
import { fieldValueChange } from './events/fieldValueChange.ts';
import { ScriptingMetaDataProvider } from './metadata/scriptingMetaDataProvider.ts';
import { registerScripting } from './register.ts';

/**
 * An ES module has no require of its own, so one is created to find the path of the engine's file
 * in the installed package.
 */
const engineFile = createRequire(import.meta.url).resolve('@jitl/quickjs-wasmfile-release-asyncify/wasm');
/**
 * One sandbox serves all tests, while each test gets its own ScriptRunner. The file is read and
 * compiled only when the sandbox calls this function.
 */
const sandbox = new QuickJSSandbox(async () => WebAssembly.compile(await readFile(engineFile)));

const core = useCore();

beforeEach(() => {
  // Fills the runScripts hook that the helper below calls through `current`.
  registerScripting(core.runtime);
  core.runtime.set(ScriptRunner, new ScriptRunner(core.runtime, sandbox));
  setLoadedDefinition(sampleDefinition('1'));
});

// Undoes the spies on shared prototypes and instances, such as the enabled feature settings, which
// would otherwise stay in place for later tests.
afterEach(() => vi.restoreAllMocks());

/** Makes these scripts run at an event of deals. */
function provideScripts(event: string, texts: readonly string[], child?: string): void {
  // The position of a text becomes its script ID, so two texts get the IDs "0" and "1". The IDs
  // must differ, because a repeated ID is skipped when scripts are selected.
  const scripts = texts.map((content, index) => ({ scriptId: String(index), content }));
  const entries = scripts.map(({ scriptId }) => ({ scriptId, active: true, isStandard: true }));
  // Without a child, the entry has no `child` member at all, rather than one that is undefined.
  const events = [{ resource: 'deals', event, scripts: entries, ...(child && { child }) }];
  ScriptingMetaDataProvider.setAppScriptsProvider({ getAppScripts: async () => ({ scripts, events }) });
}

/**
 * Creates a new row for each call, because scripts change the row they run on.
 */
const newDeal = () => new Row(sampleShape(), { Name: 'Boat', Amount: 5 }, true);
const run = (event: string, row: Row) => runScripts.current({ key: 'screen', event, row, resource: 'deals' });

test('a script reads and changes the record, its child items and how screens show them', async () => {
  provideScripts('onCreate', [
    `const note = row.addNewChildRow('Note');
     note.setColumn('Text', row.getColumn('Name') + ' by ' + getDeviceInformation().getOs());
     const other = new ScriptNewRow(context, row).createNewRow(true, 'deals', 'Note');
     other.setColumn('Text', 'second');
     row.setColumn('Note', other);
     row.setColumnMandatory('CloseDate', true);
     row.setColumnDisplayType('Name', 'textScan');
     row.setColumnDisplayType('Amount', 'picture');
     row.disableAction('Save', true);`,
    `row.setColumn('Amount', row.getColumn('Amount') * query('deals').getParameters().length);`,
  ]);
  // The second script sees the row as the first one left it. Amount becomes 10, which is the
  // initial 5 times the two parameters of the query.
  const row = newDeal();
  expect(await run('onCreate', row)).toBe(row);
  expect([row.get('Amount'), row.getChildRow('Note', 0)?.Text, row.getChildRow('Note', 1)?.Text]).toEqual([
    10,
    'Boat by android',
    'second',
  ]);
  // Both notes report their text under the same path, Note.Text, so the state is expected to hold
  // the value of the second one.
  const { fieldUpdates, actionUpdates } = store.getState().scripts;
  expect(fieldUpdates?.deals?.data?.fields).toMatchObject({
    CloseDate: { mandatory: true },
    Name: { displayType: 'textScan' },
    'Note.Text': { value: 'second' },
    Amount: { value: 10 },
  });
  // The display type "picture" must not reach the state, unlike "textScan". This needs its own
  // check, because toMatchObject ignores additional properties.
  expect(fieldUpdates?.deals?.data?.fields.Amount).not.toHaveProperty('displayType');
  expect(actionUpdates?.deals?.Save?.disable).toBe(true);
});

test("runs the scripts of the app, the company and the region in this order, and deletes the downloaded ones with the user's data", async () => {
  vi.spyOn(AppSettingsProvider.prototype, 'getFeatureSettings').mockResolvedValue({ enabled: true });
  // DE comes first here on purpose: the expected result has global before DE, which shows that the
  // order depends on the scope of a script and not on its position in the list.
  const regions = ['DE', 'global'];
  const entries = regions.map((scriptId) => ({ scriptId, active: true, assignedRegions: [scriptId] }));
  // The service sends script texts in Base64. Both scripts call `sign`, which only the utility
  // functions define, so they work only if that text is put in front of each of them.
  core.phone.answers[Constants.SCRIPT_APPLICATION_ID] = {
    data: {
      scripts: regions.map((scriptId) => ({ scriptId, content: btoa(`sign('${scriptId}')`) })),
      events: [{ resource: 'deals', event: 'onCreate', scripts: entries }],
      utilityFunctions: btoa(`const sign = (name) => row.setColumn('Name', row.getColumn('Name') + ' ' + name);`),
    },
  };
  await ScriptingMetaDataProvider.getInstance().loadScriptData();
  // This script comes from the app and gets no utility functions, so it changes the column
  // directly.
  provideScripts('onCreate', [`row.setColumn('Name', row.getColumn('Name') + ' standard')`]);
  expect((await run('onCreate', newDeal())).get('Name')).toBe('Boat standard global DE');
  // Deletes the downloaded scripts but not the app's own, so the next run adds only "standard".
  await AppCacheManager.getInstance().flushAll();
  expect((await run('onCreate', newDeal())).get('Name')).toBe('Boat standard');
});

// Looks for each name in the script's own global object and in the one that the Function
// constructor of an API method returns, since a method could lead to a different global object.
// The names found are written to the Name column, so a failure shows which of them were reachable.
test('a script can access only its API', async () => {
  provideScripts('onCreate', [
    `const names = ['fetch', 'window', 'self', 'localStorage', 'process', 'require', 'WebAssembly', 'postMessage', 'call'];
     const outside = row.getColumn.constructor.constructor('return this')();
     const found = names.filter((name) => name in globalThis || name in outside);
     for (const forbidden of ['getRow', 'constructor', 'row', '__proto__']) {
       try { if (typeof row[forbidden]?.call(row) === 'function') found.push(forbidden); } catch {}
     }
     row.setColumn('Name', found.join());`,
  ]);
  expect((await run('onCreate', newDeal())).get('Name')).toBe('');
});

// Each row holds a script that fails in its own way and a pattern for the error it must cause. The
// third one fills memory through the API with messages of a million characters, the fourth one
// with arrays inside the engine.
test.for<[name: string, text: string, logged: RegExp]>([
  ['never ends', 'for (;;) {}', /interrupted/],
  ['calls itself endlessly', '(function again() { again(); })();', /stack/i],
  ["fills the page's memory", 'for (;;) outcome.setMessage("INFO", "", "x".repeat(1e6));', /memory/],
  ['fills the memory', 'const all = []; for (;;) all.push(new Array(10000).fill(1));', /memory/],
  ['is faulty', 'row.missing();', /not a function/],
])('logs a script that %s, and runs the next one', async ([, text, loggedError]) => {
  // The spy must exist before the scripts run, because the error is logged during the run.
  const error = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  provideScripts('onCreate', [text, `row.setColumn('Name', 'fine')`]);
  expect((await run('onCreate', newDeal())).get('Name')).toBe('fine');
  // The first argument of the logger is a text and the second one is the error itself.
  expect(String(error.mock.calls[0]?.[1])).toMatch(loggedError);
});

test('a script can prevent a save only by its outcome', async () => {
  provideScripts('beforeSave', [`outcome.setErrorMessage('No budget')`]);
  // The run starts once, and both expectations look at the same rejected promise: one at its
  // message, the other at its class.
  const save = run('beforeSave', newDeal());
  await expect(save).rejects.toThrow('No budget');
  await expect(save).rejects.toBeInstanceOf(ScriptError);
});

test('a script can query records on the device, and lists of values', async () => {
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  vi.spyOn(RESTVersionProvider.getInstance(), 'getRESTFwkVersion').mockReturnValue(7);
  core.phone.answers.deals = { data: { items: [{ DealId: 1, Name: 'Crane', Status: 'OPEN' }], hasMore: false } };
  core.phone.answers.Country = { data: { items: [{ LookupCode: 'DE', Meaning: 'Germany' }] } };
  core.phone.answers.Region = { data: { items: [{ LookupCode: 'BE', Meaning: 'Berlin' }] } };
  // Fetches the deal from the simulated service first, so that the device has a record for the
  // script to find.
  await new DataManager().fetchObjects('deals', 'list', ['default'], {}, '', 0, 50, 'remote');
  // Forgets the names requested by the fetch above, so that the check below sees only what the
  // script requests.
  core.phone.requestedNames = [];
  // "Chances" is a name that the script itself gives to deals, so the query must be resolved to
  // deals before it can find Crane.
  provideScripts('onFetch', [
    `nameFeatures({ Chances: 'deals' });
     const chances = query('Chances');
     chances.addDynamicParam({ field: 'Amount', operator: 'eq', value: 0 });
     const lists = ['Country', 'Region'].map((name) => getLovDataProvider().getLovData(name)[0].Meaning);
     row.setColumn('Name', [...chances.execute().map((found) => found.getColumn('Name')), ...lists].join());`,
  ]);
  const row = newDeal();
  row.put('Country', 'DE');
  expect((await run('onFetch', row)).get('Name')).toBe('Crane,Germany,Berlin');
  // Proves that Crane came from the device and not from another request.
  expect(core.phone.requestedNames).not.toContain('deals');
  // In a second tab, or if the company stores no records on devices.
  WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
  // The result must stay the same, but the deals now have to be requested from the service.
  expect((await run('onFetch', row)).get('Name')).toBe('Crane,Germany,Berlin');
  expect(core.phone.requestedNames).toContain('deals');
});

test('reports a changed field of a child item under its path to all notifiers', async () => {
  // The expected rank of 4 is the length of "Text". The script therefore gets the attribute
  // without its child's name, as "Note.Text" would give 9.
  provideScripts('onFieldValueChange', [`childRow.setColumn('Rank', context.getAttribute().length)`], 'Note');
  const row = newDeal();
  row.addNewChildRow('Note');
  const registry = FieldUpdateNotifierRegistry.getIntance();
  const notifier = new DefaultFieldUpdateNotifier();
  const calls = vi.spyOn(notifier, 'fieldUpdateValue');
  const remove = registry.addNotifier(notifier);
  // The last argument is the index of the changed child item, here the note added above.
  await store.dispatch(fieldValueChange('screen', { objectName: 'deals' }, 'Note.Text', row, 0));
  remove();
  expect(calls.mock.calls).toEqual([['deals_Note.Text', 'deals', 'Note.Rank', 4]]);
  // Only the notifier added by this test is gone after its removal.
  expect(registry.notifiers).toHaveLength(1);
  // The progress is stored under the key of the screen, but the changed values under the resource
  // and the path of the field that triggered the script.
  expect(store.getState().scripts.fieldUpdates).toMatchObject({
    screen: { isProcessing: false, success: true },
    'deals_Note.Text': { data: { fields: { 'Note.Rank': { value: 4 } } } },
  });
});

test('reports the effects of scripts to a conversation, whose errors do not affect the scripts', async () => {
  const error = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  provideScripts('onCreate', [
    `row.setColumnVisible('Amount', false);
     row.setColumnMandatory('CloseDate', true);
     row.addNewChildRow('Note').setColumn('Text', 'first');
     row.setColumn('Name', 'Yacht');
     outcome.setErrorMessage('Check the price');
     outcome.setOutcomeQualifier('OUTCOME_TYPE_SUCCESS');
     outcome.getScriptOutcome().getOutcomeMessages()[0].setAttribute('Amount');`,
  ]);
  // The conversation has a row of its own, separate from the one the script runs on. Its
  // fieldUpdateVisible throws, and the script's later effects must still arrive.
  const conversation = {
    row: newDeal(),
    fieldUpdateMandatory: vi.fn(),
    fieldUpdateVisible: vi.fn().mockThrow(new Error('No such question')),
    setScriptOutcomeMessages: vi.fn(),
  };
  const remove = FieldUpdateNotifierRegistry.getIntance().addNotifier(new AssistantFieldUpdateNotifier(conversation));
  await run('onCreate', newDeal());
  remove();
  // Runs the script again without the notifier. The expectations below list each effect once, so
  // this run must not reach the conversation.
  await run('onCreate', newDeal());
  expect(conversation.row.get('Name')).toBe('Yacht');
  // The text of the child item isn't copied to the conversation's row, whereas the changed name
  // is.
  expect(conversation.row.get('Note.Text')).toBeUndefined();
  expect(conversation.fieldUpdateMandatory.mock.calls).toEqual([['deals', 'deals', 'CloseDate', true]]);
  expect(conversation.setScriptOutcomeMessages.mock.calls).toMatchObject([
    [{ messages: [{ message: 'Check the price', resource: 'deals', attribute: 'Amount' }] }],
  ]);
  // Exactly one error is logged: the failure of fieldUpdateVisible in the first run.
  expect(error.mock.calls.map(([text]) => text)).toEqual([
    'Failed to report the effect of a script to the assistant: ',
  ]);
  expect(store.getState().scripts.fieldUpdates?.deals?.data?.fields.Name).toEqual({ value: 'Yacht' });
});
