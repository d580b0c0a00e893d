/*
 * Runs business scripts on an unsaved opportunity and shows the updates that a form would get.
 * Rendering first registers a provider that adds the trials to the standard scripts, and then
 * drops the script data held so far. The buttons share one opportunity, which is created when
 * first needed and replaced by 'New opportunity'. An action does its work, and `getFormUpdates`
 * then collects what the scripts left in the store and clears it for the next action.
 */
import { actions, type model, scripting, services, state } from 'vkcore';
import { AppScriptsProvider } from '../../common/appScriptsProvider.ts';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const key = 'workbench-scripts';
const { store } = state;
const deals = { objectName: 'opportunities' };

/** Scripts to try out in addition to the standard ones. Each runs on an event with its name. */
const trials = {
  'Endless loop': 'for (;;) {}',
  'Try to leave the sandbox': `
    const outside = row.getColumn.constructor.constructor('return this')();
    const found = ['fetch', 'window', 'localStorage'].filter((name) => name in outside);
    row.setColumn('Comments', found.join() || 'None found');`,
};

const withTrials: scripting.AppScriptsProvider = {
  async getAppScripts() {
    const { scripts, events = [] } = await AppScriptsProvider.getAppScripts();
    // A trial's name is at once the ID of its script, the name of its event and the label of its
    // button. A new entry in `trials` therefore needs no other change.
    const ownScripts = Object.entries(trials).map(([scriptId, content]) => ({ scriptId, content }));
    const ownEvents = ownScripts.map(({ scriptId }) => ({
      resource: deals.objectName,
      event: scriptId,
      scripts: [{ scriptId, active: true, isStandard: true }],
    }));
    return { scripts: [...scripts, ...ownScripts], events: [...events, ...ownEvents] };
  },
};

/** Returns the updates that a form would receive. */
async function getFormUpdates(work: Promise<unknown>): Promise<object> {
  // The updates are read from the store, so the work has to be finished first. Without the reset
  // after reading, they would turn up again in the result of the next action.
  await work;
  const { fieldUpdates = {}, actionUpdates } = store.getState().scripts;
  store.dispatch(actions.resetScriptState());
  // Merges the fields of all updates into one object. If two updates contain the same field, the
  // later one wins, and an action update with that key wins over both.
  const fields = Object.values(fieldUpdates).flatMap(({ data }) => Object.entries(data?.fields ?? {}));
  return { ...Object.fromEntries(fields), ...actionUpdates?.opportunities };
}

async function copyAddress(): Promise<unknown> {
  const [account] = (await new services.DataManager().searchStoredRecords({ searchText: '', resources: ['accounts'] }))
    .rows;
  if (!account) return 'There is no account on the device.';
  await store.dispatch(actions.fetchDetail(key, { objectName: 'accounts', row: account.currentValues }));
  const row = await store.dispatch(actions.fetchNewRow(key, { objectName: 'contacts' }));
  // The event gets the contact's row but not the account, so the row must refer to the account
  // before the event is dispatched.
  row.put('AccountPartyId', account.getPrimaryKeyValue());
  return getFormUpdates(
    store.dispatch(actions.onPageEvent(key, 'copyAccountAddress', { objectName: 'contacts', row })),
  );
}

export const piece: Piece = {
  title: 'Business scripts',
  needsCore: true,
  render(host) {
    scripting.ScriptingMetaDataProvider.setAppScriptsProvider(withTrials);
    scripting.ScriptingMetaDataProvider.getInstance().forgetScriptData();

    // Holds the promise instead of the row, so that an action started while the row is being
    // created waits for that row and doesn't create a second one.
    let deal: Promise<model.Row> | undefined;
    const create = () => {
      deal = store.dispatch(actions.fetchNewRow(key, deals));
      return deal;
    };
    // Returns a handler, so nothing runs before the click. Changes add up on the shared row: 'Mark
    // it as lost' after 'Make a proposal' works on a row whose sales stage is already PROPOSAL.
    const withDeal = (work: (row: model.Row) => Promise<unknown>) => () =>
      getFormUpdates((deal ?? create()).then(work));
    const change = (attribute: string, value: string) =>
      withDeal((row) => {
        // The action gets the attribute's name but not its value, so the row must contain the new
        // value by then.
        row.put(attribute, value);
        return store.dispatch(actions.fieldValueChange(key, deals, attribute, row));
      });
    const raise = (event: string) =>
      withDeal((row) =>
        scripting.ScriptProcessorFactory.getScriptProcessor(key, row, event, deals.objectName).process(),
      );

    host.append(
      make('p', { className: 'workbench-note' }, 'Shows the updates that scripts send to a form. Nothing is saved.'),
      actionsWithLog({
        'New opportunity': () => getFormUpdates(create()),
        'Make a proposal': change('SalesStage', 'PROPOSAL'),
        'Mark it as lost': change('StatusCode', 'LOST'),
        'Give a reason': change('ReasonWonLostCode', 'RIVAL'),
        'Check before saving': raise('beforeSave'),
        'Copy an address': copyAddress,
        ...Object.fromEntries(Object.keys(trials).map((name) => [name, raise(name)])),
      }),
    );
    return undefined;
  },
};
