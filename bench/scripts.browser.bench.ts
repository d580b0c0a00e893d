import { applicationDefinition, standardScripts } from 'definition';
import { createBrowserPlatform } from 'platform';
import { actions, scripting, services, startCore, state, util, webstore } from 'vkcore';
import { measure } from './harness.ts';

startCore(await createBrowserPlatform());
const session = webstore.WebStoreFactory.getSessionStore();
session.set(util.Constants.FORCE_OFFLINE_KEY, true);
session.set(util.Constants.USE_DEFAULT_APP_DEF, true);
services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
  getDefaultAppDefinition: async () => applicationDefinition(),
});

const { scripts, events } = standardScripts();
const endless = { scriptId: 'endless', content: 'for (;;) {}', active: true, isStandard: true };
scripting.ScriptingMetaDataProvider.setAppScriptsProvider({
  getAppScripts: async () => ({
    scripts: [...scripts, endless],
    events: [...events, { resource: 'opportunities', event: 'loop', scripts: [endless] }],
  }),
});

const deals = { objectName: 'opportunities' };
const row = await new services.DataManager().createRow(deals.objectName, 'edit');
const lineIndex = row.addNewChildRow('ChildRevenue');
Object.assign(row.getChildRow('ChildRevenue', lineIndex) ?? {}, { UnitPrice: 120 });

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const change = (attribute: string, index?: number) =>
  state.store.dispatch(actions.fieldValueChange('form', deals, attribute, row, index));

/** Waits between two changes, as users do. In the meantime, the core prepares the next interpreter. */
const betweenChanges = () => pause(100);

// Baseline of the next two measurements: changing a field without scripts.
measure({
  name: 'scripts/one script on a field change',
  limit: 10,
  prepare: betweenChanges,
  work: () => change('ChildRevenue.Quantity', lineIndex),
  baseline: () => change('Note.NoteTxt', 0),
});

measure({
  name: 'scripts/two scripts on a status change',
  limit: 50,
  prepare: betweenChanges,
  work: () => change('StatusCode'),
  baseline: () => change('Note.NoteTxt', 0),
});

/** Returns the longest gap between two timer ticks, an upper limit for the longest task on the main thread. */
async function findLongestGap(work: Promise<unknown>): Promise<number> {
  let [longest, last] = [0, performance.now()];
  const check = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  };
  const timer = setInterval(check, 0);
  await work.finally(() => clearInterval(timer));
  check();
  return longest;
}

/**
 * Blocks for as long as the longest gap that `prepare` has measured, because the harness can only report how long
 * `work` takes.
 */
function blockFor(milliseconds: number): void {
  const end = performance.now() + milliseconds;
  while (performance.now() < end);
}

// Baseline: a page without any work.
measure({
  name: 'scripts/longest task while a script loops',
  rounds: 3,
  limit: 100,
  prepare: (side) =>
    findLongestGap(
      side === 'work' ? state.store.dispatch(actions.onPageEvent('form', 'loop', { ...deals, row })) : pause(500),
    ),
  work: blockFor,
  baseline: blockFor,
});
