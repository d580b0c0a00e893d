/*
 * Tries out the app's record actions on records that it fetches from the server. A button finds a
 * suitable record, runs the action on it and returns a report for the log, while the progress of
 * saving is followed in the store and shown above the buttons. Both sides meet through one state
 * id, under which the actions work and the outcome is looked up. As long as the piece is shown,
 * each screen loads as an empty one, so that navigation can be reported without the real screens.
 */
import { actions, type model, Runtime, services, state, util } from 'vkcore';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import {
  type ActionParameters,
  type ChosenAction,
  handleAction,
  handleApptInvite,
  setRecommendationFeedbackResponseCode,
  toggleTask,
} from '../../recordActions/handleAction.ts';
import { findReminders } from '../../reminders/appointmentNotificationUtils.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { handleStateUpdate } from '../../templates/storeSlice.ts';
import { Constants } from '../../vocabulary/index.ts';
import { actionsWithLog } from '../actions.ts';
import { addDialogs } from '../addDialogs.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { follow } from '../records.ts';

/**
 * Key of this piece's entries in the store. Rows are also followed under this name with "-commit"
 * appended.
 */
const stateId = 'workbench-actions';

class NoScreen {
  dispose(): void {}
}

const { DETAIL_VIEW, LIST_VIEW, DATA_FETCH_SOURCE_REMOTE: server } = util.Constants;

/**
 * Asks for one page of at most 25 records, so a search in the result misses a suitable record that
 * comes later on the server.
 */
async function fetchRecords(objectName: string, view: string): Promise<readonly model.Row[]> {
  const request = { resource: objectName, viewType: view, source: server, queryNames: ['default'], limit: 25 };
  return (await new services.DataManager().fetchPage(request)).rows;
}

/**
 * Returns the first record of a type that has items in the child collection, or the first record if no collection is
 * given.
 */
async function findRecord(objectName: string, childName?: string): Promise<model.Row> {
  // The next line counts child items, so a search for them requests the detail view. Without a
  // child name, the list view is enough.
  const rows = await fetchRecords(objectName, childName ? DETAIL_VIEW : LIST_VIEW);
  const row = rows.find((each) => !childName || each.getChildRowCount(childName) > 0);
  // Reached if the server returns no records, or if none on the page has an item in the
  // collection. The log shows the error as a failed entry.
  if (!row) throw new Error(`Found no suitable record among the server's ${objectName}`);
  return row;
}

/**
 * Identifies the last item of a collection by the name and value of its key. With three items, it
 * reads the one at index 3 - 1 = 2. The collection must not be empty, which `findRecord` ensures
 * when it is given the same name.
 */
function lastItemOf(row: model.Row, name: string): ActionParameters['childObject'] {
  const keyName = row.getDefinition().typeDefinition.children.get(name)?.primaryKey ?? '';
  return { name, itemKey: { name: keyName, value: row.getChildRow(name, row.getChildRowCount(name) - 1)?.[keyName] } };
}

/**
 * Returns a function that runs the action on one of the server's records. It reports the record, and the screen that
 * the action opens.
 */
const run =
  (objectName: string, action: ChosenAction, target: { readonly child?: string; readonly field?: string } = {}) =>
  async () => {
    const row = await findRecord(objectName, target.child);
    const router = VkRouter.getInstance();
    // Forgets earlier navigation, so that the screen reported below doesn't come from a previous
    // button.
    router.clearStates();
    const key = row.getPrimaryKeyValue();
    const childObject = target.child ? lastItemOf(row, target.child) : undefined;
    // Without a field, the value stays undefined. A field that is empty in the record gives an
    // empty string instead, so the action can be tried with a missing phone number, for instance.
    const actionWithTarget = { ...action, actionTargetValue: target.field && String(row.get(target.field) ?? '') };
    const result = handleAction(actionWithTarget, objectName, row, undefined, {
      stateId,
      key,
      childObject,
      storeType: 'detail',
    });
    // Reads the router as soon as the action has returned, without waiting. The report therefore
    // shows what the action has opened up to then.
    return {
      record: `${row.getPrimaryDisplayAttributeName()} (${key})`,
      result,
      screen: router.getCurrentStateName(),
      parameters: router.localStore.get(router.getCurrentStateId()),
    };
  };

/**
 * Goes through the accounts one at a time, because not all of them need to have recommendations.
 * It dismisses the first one found and stops, so one press answers a single recommendation.
 */
async function dismissRecommendation() {
  for (const account of await fetchRecords('accounts', LIST_VIEW)) {
    const recommendationQuery = { objectName: 'Account', itemId: String(account.get('PartyId')), sourceType: '' };
    await state.store.dispatch(actions.fetchRecommendation(stateId, { recommendationQuery }));
    const found = handleStateUpdate(state.store.getState().detail[stateId]?.recommendations, 'recommendations');
    // A text in place of the recommendations counts as none, and the search goes on with the next
    // account.
    const [first] = typeof found === 'string' ? [] : found;
    if (!first) continue;
    setRecommendationFeedbackResponseCode(stateId, first, Constants.RECIPIENT_RESPONSE_CODE.DISMISSED, 'accounts');
    return { recommendation: `${first.RecommendationText} (${first.ObjectId})` };
  }
  throw new Error('The server has no recommendations for these accounts');
}

/**
 * Makes `run` choose an appointment with at least one contact and pass the last of them as the
 * child object.
 */
const invitee = { child: 'ActivityContact' };

/**
 * `run` looks for its record at every press, so after a deletion or a change of status the same
 * button can meet another record.
 */
const samples = {
  Edit: run('accounts', { value: Constants.ACTION_EDIT }),
  'New task': run('accounts', { value: Constants.ACTION_CREATE, context: { target: { name: 'tasks' } } }),
  'Log a call': run('contacts', { value: Constants.ACTION_LOG_A_CALL }),
  'Retire a lead': run('leads', { value: Constants.ACTION_RETIRE_LEAD, name: 'retireLead' }),
  'Qualify a lead': run('leads', { value: Constants.ACTION_QUALIFY_LEAD }),
  'Unqualify a lead': run('leads', { value: Constants.ACTION_UNQUALIFY_LEAD }),
  'Call a method of the server': run('leads', { value: Constants.ACTION_CUSTOM, name: 'scoreLead' }),
  'Submit a call report': run('callReports', { value: Constants.ACTION_SUBMIT_CR }),
  'Set the main contact': run('appointments', { value: Constants.ACTION_MARK_PRIMARY }, invitee),
  'Remove an invitee': run('appointments', { value: Constants.ACTION_DELETE }, invitee),
  'Delete a task': run('tasks', { value: Constants.ACTION_DELETE }),
  'Complete a task': async () => toggleTask(await findRecord('tasks'), { objectName: 'tasks' }, stateId, 'detail'),
  'Accept an invitation': async () => {
    // Nothing is returned here, so the log only says "Done" and doesn't name the record.
    const objectName = 'appointments';
    handleApptInvite(Constants.ACTION_ACCEPT_APPT, await findRecord(objectName), { objectName }, stateId, 'detail');
  },
  'Dismiss a recommendation': dismissRecommendation,
  Call: run('contacts', { value: Constants.ACTION_CALL }, { field: 'WorkPhoneNumber' }),
  Mobile: run('contacts', { value: Constants.ACTION_MOBILE }, { field: 'MobileNumber' }),
  Mail: run('contacts', { value: Constants.ACTION_EMAIL }, { field: 'EmailAddress' }),
  'Email all invitees': run('appointments', { value: Constants.ACTION_EMAIL_ALL_INVITEES }, invitee),
  Share: run('accounts', { value: Constants.ACTION_SHARE }),
  'Reminders of this week': () => findReminders([]),
};

export const piece: Piece = {
  title: 'Actions on records',
  needsCore: true,
  render(host) {
    const runtime = Runtime.current;
    // Has to be read before the next line replaces it, because the piece puts this loader back at
    // its end.
    const loader = screenLoader.current;
    runtime.provide(screenLoader, async () => ({ view: '', ViewModel: NoScreen }));
    createNavigationTracker();
    const outcome = make('p', { className: 'workbench-note', role: 'status' });
    host.append(outcome, actionsWithLog(samples));
    const removeDialogs = addDialogs(host);
    // Both entries write to the same paragraph, so it shows whichever changed last. An error takes
    // precedence over "Saved", and "Saving" over both.
    const ends = [stateId, `${stateId}-commit`].map((key) =>
      follow(
        ({ row }) => row[key],
        (write) => outcome.replaceChildren(write?.isLoading ? 'Saving' : (write?.error ?? 'Saved')),
      ),
    );
    // Undoes what reaches beyond the host element. Without it, the core would go on loading empty
    // screens, and the store would keep updating a paragraph that is no longer shown.
    return () => {
      removeDialogs();
      runtime.provide(screenLoader, loader);
      for (const end of ends) end();
    };
  },
};
