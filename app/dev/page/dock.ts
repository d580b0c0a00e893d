/*
 * Runs the dock with its menu and global search on sample data. `follow` watches the ID of the
 * search in the store, and `answerSearch` dispatches a simulated answer with the outcome that the
 * user has chosen. The sample user and the offline flag are written to storage, so the returned
 * function has to undo that as well as stop the watching.
 */
import { model, services, state, util, webstore } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../../common/defaultAppDefinitionProvider.ts';
import { currentStateId as key } from '../../kestrix-composites/kx-vkm/ask-corvane/globalSearch.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { addDialogs } from '../addDialogs.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { follow } from '../records.ts';
import '../../kestrix-composites/kx-vkm/ask-corvane/index.ts';

/**
 * Each entry is a record type with its values. The second account repeats its text to get a very
 * long name and city.
 */
const records = [
  ['accounts', { OrganizationName: 'Ballymore Creamery', City: 'Mallow', County: 'Co. Cork' }],
  ['accounts', { OrganizationName: `Mallow ${'Grain and Feed and '.repeat(4)}Sons`, City: 'Cork '.repeat(20) }],
  ['contacts', { ContactName: 'Seamus Mallowney', JobTitle: 'Buyer', AccountName: 'Dunmore Bakery Group' }],
  ['opportunities', { Name: 'Freezer retrofit, Mallow plant', TargetPartyName: 'Ballymore Creamery' }],
] as const;

async function createRows(): Promise<model.Row[]> {
  const manager = new services.DataManager();
  // Keeps the order of `records`, whichever row is ready first.
  return Promise.all(
    records.map(async ([type, values]) => {
      const row = await manager.createRow(type, 'detail');
      row.setCurrentValues({ ...values });
      return row;
    }),
  );
}

/**
 * Answers the search in place of the core. Uses a slightly higher ID than the core's request, so that the store drops
 * the core's own answer.
 */
async function answerSearch(outcome: string, id: number): Promise<void> {
  const { dispatch } = state.store;
  // For request 7 the answer has the ID 7.5, which is above 7 but below 8, so the next request is
  // still the newer one.
  const requestParameters = { key, request: { id: id + 0.5 } };
  dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_LOADING', ...requestParameters, isLoading: true } as const, {
      stage: 'asked',
    }),
  );
  // The loading action has already been dispatched, and no action follows to end it.
  if (outcome === 'Never answers') return;
  const data = Object.assign(new model.CollectionOfRows(), {
    rows: outcome.startsWith('Finds some') ? await createRows() : [],
  });
  const ended = { ...requestParameters, isLoading: false, isRemoteLoading: false };
  dispatch(Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', ...ended, data } as const, { stage: 'final' }));
  // Matches both "Fails" and "Finds some, then fails". The success action comes first in either
  // case, with no rows for "Fails".
  if (/fails/i.test(outcome))
    dispatch(
      Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_ERROR', ...ended, error: 'Simulated failure' } as const, {
        stage: 'failed',
      }),
    );
}

/**
 * Signs in a sample user, unless a user is signed in. Returns a function that removes the sample user, because the app
 * uses the same storage.
 */
function addSampleUser(): () => void {
  const { FORCE_OFFLINE_KEY, USER_ACCESS_KEY, USER_SETTINGS_KEY } = util.Constants;
  const [local, session] = [webstore.WebStoreFactory.getLocalStore(), webstore.WebStoreFactory.getSessionStore()];
  // Has to be read before the sample settings are stored. Otherwise the sample user would count as
  // a signed-in one and would not be removed.
  const hasUser = services.UserSettingsProvider.getInstance().getLocalUserSettings() !== undefined;
  session.set(FORCE_OFFLINE_KEY, true);
  if (!hasUser) {
    local.set(USER_SETTINGS_KEY, { UserName: 'workbench' });
    // Gives a privilege such as "accounts.get" for the type of each record.
    local.set(USER_ACCESS_KEY, { privileges: records.map(([type]) => `${type}.get`) });
  }
  return () => {
    session.set(FORCE_OFFLINE_KEY, false);
    if (!hasUser) local.delete([USER_SETTINGS_KEY, USER_ACCESS_KEY]);
  };
}

export const piece: Piece = {
  title: 'Dock, menu and global search',
  render(host) {
    services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
    createNavigationTracker();
    const removeSampleUser = addSampleUser();
    // The returned function may not run when the page is closed or reloaded, so the storage is
    // also restored here.
    addEventListener('pagehide', removeSampleUser);
    let outcome = 'Finds some';
    // Takes the focus when the user selects something, like the screen that opens in the app.
    const screen = make('div', { id: 'globalBody', tabIndex: -1 });
    screen.addEventListener('navigationSelect', () => screen.focus({ preventScroll: true }));
    screen.append(
      make('p', { className: 'workbench-note' }, 'Choose what the search does, open it and type "mallow".'),
    );
    host.append(
      screen,
      choice([outcome, 'Finds some, then fails', 'Finds nothing', 'Fails', 'Never answers'], (chosen) => {
        outcome = chosen;
      }),
      make('kx-vkm-ask-corvane', { id: 'askCorvane' }),
    );
    const removeDialogs = addDialogs(host);
    // Comes after the append, since the call names the element by its `id`.
    callPageElement('askCorvane', 'populateNavigationItems');
    // The simulated answers have IDs that end in .5 and are skipped here, or each answer would
    // cause another. The microtask delays the answer until the running code has finished.
    const stop = follow(
      ({ search }) => search[key]?.id,
      (id = 0) => Number.isInteger(id) && queueMicrotask(() => void answerSearch(outcome, id)),
    );
    return () => {
      removeDialogs();
      stop();
      removeEventListener('pagehide', removeSampleUser);
      removeSampleUser();
    };
  },
};
