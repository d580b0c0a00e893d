import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { actions, model, services, state, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { getCurrentRow } from '../navigation/rowStack.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { resumeApplication } from '../start/applicationHandler.ts';
import { placeDialogs } from '../start/placeDialogs.ts';
import { itemsOf, type Values } from '../templates/record.ts';
import { Constants } from '../vocabulary/index.ts';
import {
  type ActionParameters,
  type ChosenAction,
  getPrimaryFieldMapping,
  handleAction,
  handleApptInvite,
  handleRecommendationOverlayContactCardActions,
  onActionRecommendation,
  onActionSuggestion,
  toggleFavorite,
  toggleObjective,
  toggleTask,
} from './handleAction.ts';

const app = useOfflineApp();
let host: HTMLElement;
let router: VkRouter;
let visit: model.Row;
let contact: model.Row;
/** Values of the record at each save. */
let savedValues: unknown[];

/**
 * The store reports a write to the record itself under this ID, and a changed child item under the
 * ID followed by "-commit". Some tests spell out "screen-commit", so change them together with
 * this value.
 */
const stateId = 'screen';
const longTimeout = { timeout: 20_000 };
/**
 * Points to one item of the appointment's contacts: 1 is Ann, 2 is Ben. Without isParentEdit, a
 * change to the item is saved at once; tests add that flag to imitate an open form.
 */
const invitee = (value: number) => ({ name: 'ActivityContact', itemKey: { name: 'ActivityContactId', value } });

async function createStoredRecord(type: string, values: Values): Promise<model.Row> {
  const row = await sampleRecord(type, values);
  // The snapshot comes after the values, so that getChanges later lists what an action changed and
  // not the sample values.
  row.createSnapshot(true);
  return row;
}

beforeEach(async () => {
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    PartyName: 'Kim Lee',
    ProfileOptions: 'QHS_LOG_CALLS:AUTOMATIC',
  });
  // Every screen loads as the same empty one, so tests can check which screen was chosen and its
  // parameters without running its code.
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  router = VkRouter.getInstance();
  host = document.body.appendChild(document.createElement('div'));
  // Dialogs live inside the host element, so removing the host after a test also removes them.
  placeDialogs(host);
  contact = await createStoredRecord('contacts', {
    PartyId: 3,
    ContactName: 'Ciara Quinn',
    EmailAddress: 'ciara@c.ie',
  });
  // The items differ on purpose. Ann is the primary contact and has an email address; Ben has none
  // and doesn't want calls. Kim owns the appointment and Tom doesn't. Item keys (1, 2) differ from
  // the people's IDs (11, 12, 22), so a mix-up of the two shows up in the expected values.
  visit = await createStoredRecord('appointments', {
    ActivityId: 9,
    Subject: 'Q&A on site',
    RecurSeriesId: 90,
    ActivityContact: {
      items: [
        { ActivityContactId: 1, ContactId: 11, ContactName: 'Ann', ContactEmail: 'ann@c.ie', PrimaryContactFlag: true },
        { ActivityContactId: 2, ContactId: 12, ContactName: 'Ben', DoNotCallFlag: true, links: [] },
      ],
    },
    ActivityAssignee: {
      items: [
        { ActivityAssigneeId: 1, PrimaryEmail: 'kim@us.ie', PrimaryAssigneeFlag: 'Y' },
        { ActivityAssigneeId: 2, AssigneeId: 22, AssigneeName: 'Tom', PrimaryEmail: 'tom@us.ie' },
      ],
    },
    ActivityObjectives: { items: [{ ObjectiveId: 1, CompletedFlag: false }] },
  });
  savedValues = [];
  // The spy sits on the prototype, so it works for whichever DataManager instance the actions
  // obtain. Tests that need a refused or slow save replace this implementation.
  vi.spyOn(services.DataManager.prototype, 'commitRow').mockImplementation(async (row) => {
    // Copies the values, because the same row goes on changing after the save. Otherwise an entry
    // for ACCEPT could turn into REJECT once the next answer is given.
    savedValues.push(structuredClone(row.getCurrentValues()));
    return row;
  });
});

// Restoring the spies keeps a test's own stubs, such as those of deleteRow and fetchObjects, from
// reaching the next test.
afterEach(() => {
  host.remove();
  vi.restoreAllMocks();
});

/**
 * Passes no user action ID, so handleAction logs no gesture. The parameters are spread last and
 * may replace the state ID.
 */
const runAction = (action: ChosenAction, parameters: Partial<ActionParameters> = {}) =>
  handleAction(action, 'appointments', visit, undefined, { stateId, ...parameters });
/**
 * Gives the name of the current screen and the parameters stored for it. Both are undefined as
 * long as no action has opened a screen.
 */
const getScreen = () => [router.getCurrentStateName(), router.localStore.get(router.getCurrentStateId())];
/**
 * This is a function because the contact is created before each test, whereas tables of cases are
 * built earlier, when the variable is still unset.
 */
const relatedContact = () => ({ relatedObject: { name: 'contacts', rowObject: contact } });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const expectText = (text: string | RegExp) => expect.element(page.getByText(text), longTimeout).toBeVisible();
/**
 * Refuses just the next save. Later ones go to the recording implementation again.
 */
const refuseSave = () => vi.mocked(services.DataManager.prototype.commitRow).mockRejectedValueOnce(new Error('Locked'));
/**
 * Reads one field from each item of a child collection, in order. It also serves for names and
 * keys; a field that an item lacks gives undefined.
 */
const flags = (child: string, name: string) => itemsOf(visit.getCurrentValues(), child).map((item) => item[name]);

describe('actions that open a screen', () => {
  const fieldMapping = [{ sourceKey: 'ActivityId', targetKey: 'ParentId' }];
  const wrapUp = { source: 'appointments', target: { name: 'interactions' } };

  it('closes the action sheet of the previous screen', async () => {
    const callback = vi.fn();
    openActionSheet({ items: [{ label: 'By date' }], callback });
    await expectText('By date');
    runAction({ value: 'EDIT' });
    await expect.poll(() => page.getByText('By date').elements(), longTimeout).toEqual([]);
    // Closing the sheet because of a new action must not count as a choice, or its opener would
    // act on something the user never picked.
    expect(callback).not.toHaveBeenCalled();
  });

  // Each case holds an action, extra parameters, the expected screen and a part of its stored
  // parameters. CREATE without a context and SUMMARY without a child object open nothing. Editing
  // a series takes the key from RecurSeriesId, hence 90 and not the appointment's own 9. Logging a
  // call for item 1 passes Ann's ContactId, 11, and not the item key.
  it.each<[ChosenAction, Partial<ActionParameters>, string | undefined, object | undefined]>([
    [{ value: 'CREATE' }, {}, undefined, undefined],
    [
      { value: 'CREATE', name: 'createTask', context: { target: { name: 'tasks' }, fieldMapping } },
      {},
      'edit',
      { objectName: 'tasks', relatedObject: { props: { fieldMapping } }, contextParams: { action: 'createTask' } },
    ],
    [{ value: 'CREATE', context: { target: { name: 'Note', isChild: true } } }, {}, 'note', { actionType: 'create' }],
    [{ value: 'EDIT' }, {}, 'edit', { objectName: 'appointments' }],
    [{ value: 'EDIT' }, { childObject: invitee(1) }, 'edit', { type: 'edit', childObject: invitee(1) }],
    [
      { value: 'APPTRECUREDIT', childActionSelected: { id: 'apptRecurEdit.series' } },
      {},
      'edit',
      { queryParams: { $key: 90 } },
    ],
    [{ value: 'SUMMARY' }, {}, undefined, undefined],
    [{ value: 'SUMMARY' }, { childObject: invitee(1) }, 'childDetail', { childObject: invitee(1) }],
    [
      { value: 'LOGACALL' },
      { childObject: invitee(1) },
      'edit',
      {
        objectName: 'tasks',
        contextParams: { action: 'logACall', params: { contactId: 11, subject: 'Call with Ann' } },
      },
    ],
    [
      { value: 'LOGANINTERACTION', name: 'createWrapUpForAppt', context: wrapUp },
      { outbound: true, params: { contactId: 5 } },
      'interactionEdit',
      {
        contextParams: { params: { contactId: 5 }, logOutbound: true, source: 'appointments', target: 'interactions' },
      },
    ],
    [
      { value: 'LOGANEMAIL' },
      { storeType: 'list', params: { contactEmail: 'a@b.ie' } },
      'conversationMessages',
      { type: 'create', contextParams: { view: 'list', parentStateId: stateId, childContextEmail: 'a@b.ie' } },
    ],
    [{ value: 'LOGOUTBOUND' }, { type: 'CALL' }, 'edit', { contextParams: { action: 'logOutbound', type: 'CALL' } }],
    [{ value: 'RETIRELEAD', name: 'retire' }, {}, 'leadRetireRejectReasonEdit', { actionName: 'retire' }],
    [{ value: 'CUSTOMACTION', name: 'rejectLead' }, {}, 'leadRetireRejectReasonEdit', { actionName: 'rejectLead' }],
    [{ value: 'NOTIFYRUNNINGLATE' }, {}, 'notifyPicker', { actionMetadata: { value: 'NOTIFYRUNNINGLATE' } }],
  ])('opens the right screen for %o with %o', (action, parameters, screen, expected) => {
    runAction(action, parameters);
    expect(getScreen()).toMatchObject([screen, expected]);
  });

  it("edits the related record, not the record under which it's listed", () => {
    runAction({ value: 'EDIT' }, relatedContact());
    expect(getScreen()).toMatchObject(['edit', { objectName: 'contacts' }]);
    // The current row must be the very same object, since the edit screen works on the current row
    // and not on a copy found by key.
    expect(getCurrentRow()).toBe(contact);
  });

  it('logs a call with a related contact for the record, and an email for the related opportunity', async () => {
    runAction({ value: 'LOGACALL' }, relatedContact());
    expect(getScreen()).toMatchObject(['edit', { contextParams: { params: { contactId: 3 } } }]);
    // For a call, the appointment stays the current row and the contact travels along as contactId
    // 3, its PartyId. For an email, the related opportunity itself becomes the current row.
    expect(getCurrentRow()).toBe(visit);
    const deal = await createStoredRecord('opportunities', { OptyId: 5 });
    runAction({ value: 'LOGANEMAIL' }, { relatedObject: { name: 'opportunities', rowObject: deal } });
    expect(getCurrentRow()).toBe(deal);
  });

  // An update opens the existing lead, with the key 4 taken from LeadId. A creation opens a form
  // for tasks, which is the resource passed by the caller, although the suggestion itself names
  // activities.
  it.each([
    ['update', 'leads', { navigationType: 'primaryKey', objectName: 'leads', queryParams: { $key: 4 } }],
    ['create', 'activities', { type: 'create', objectName: 'tasks' }],
  ])('opens the form for a suggestion to %s %s', async (type, resource, form) => {
    const userActionData = { LeadId: 4 };
    // The record holds its suggestion as JSON in base64, so the test encodes it in the same way.
    const Suggestion = btoa(JSON.stringify({ userAction: { type }, resource, userActionData }));
    const suggestionRow = await createStoredRecord('salesSuggestions', { SalesSuggestionId: 8, Suggestion });
    onActionSuggestion(stateId, { value: 8, suggestionRow, userActionData, userActionResource: 'tasks' }, 'accounts');
    const contextParams = { fromSalesSuggestions: true, suggestionPayload: userActionData, keyValue: 8 };
    expect(getScreen()).toMatchObject(['edit', { ...form, contextParams }]);
    // The row is kept in the cache under the suggestion's key, here 8, so that it can be found
    // again after the form has opened.
    expect(ApplicationCacheService.getInstance().get('8-suggestionRow')).toBe(suggestionRow);
    // Opening the form also saves that the suggestion was viewed. The array must match in length,
    // so a second save would fail the test.
    await expect.poll(() => savedValues).toMatchObject([{ RecipientResponseCode: 'VIEWED' }]);
  });

  it('opens the form that a recommendation proposes', () => {
    onActionRecommendation(
      stateId,
      { value: 8, suggestionRow: {}, userActionData: {}, userActionResource: 'tasks' },
      '',
    );
    expect(getScreen()).toMatchObject(['edit', { objectName: 'tasks', contextParams: { fromRecommendations: true } }]);
  });
});

describe('actions that change records', () => {
  it('deletes a record if the action asks no question, or after the user has confirmed the deletion', async () => {
    const deleteRow = vi.spyOn(services.DataManager.prototype, 'deleteRow').mockResolvedValue(true);
    expect(runAction({ value: 'DELETE', childActionSelected: { id: 'delete.cancel' } })).toBeUndefined();
    expect(runAction({ value: 'DELETE' }, relatedContact())).toBeUndefined();
    expect(runAction({ value: 'DELETE', childActionSelected: { id: 'delete.confirm' } })).toBe('deleted');
    // Key 3 is the related contact, deleted instead of the appointment above it, and 9 is the
    // confirmed appointment. The cancelled attempt came first and has left no call.
    await expect.poll(() => deleteRow.mock.calls.map(([row]) => row.getPrimaryKeyValue())).toEqual([3, 9]);
  });

  it('deletes a whole series from one of its appointments, and removes all of them from the list', async () => {
    const pageOf = (rows: model.Row[]) => Object.assign(new model.CollectionOfRows(), { rows });
    const series = await createStoredRecord('appointments', { ActivityId: 90, RecurRecType: 'S' });
    const next = await createStoredRecord('appointments', { ActivityId: 10, RecurSeriesId: 90 });
    vi.spyOn(services.DataBroker.prototype, 'fetchObjects').mockResolvedValue(pageOf([series]));
    const deleteRow = vi.spyOn(services.DataManager.prototype, 'deleteRow').mockResolvedValue(true);
    // The list holds two appointments of series 90, with the keys 9 and 10, and the contact with
    // key 3, which belongs to no series and must stay.
    state.store.dispatch(
      actions.fetchObjectsSuccess(stateId, pageOf([visit, next, contact]), { objectName: 'appointments' }),
    );
    app.phone.network.goOnline();
    const childActionSelected = { id: Constants.ACTION_CONFIRM_DELETE_APPT_SERIES };
    runAction({ value: 'APPTRECURDELETE', childActionSelected }, { storeType: 'list' });
    const keysOf = (rows: readonly model.Row[] = []) => rows.map((row) => row.getPrimaryKeyValue());
    await expect.poll(() => keysOf(state.store.getState().list[stateId]?.data?.rows)).toEqual([3]);
    // One deletion of the series record, 90, is enough. The appointments 9 and 10 leave the list
    // without being deleted one by one.
    expect(keysOf(deleteRow.mock.calls.map(([row]) => row))).toEqual([90]);
  });

  it('shows that a slow deletion is in progress, and then why the server refused it', async () => {
    const messages = () => PageMessages.getInstance().shown.value.map(({ message }) => message);
    // A placeholder until the promise below hands over its reject function. That happens while the
    // promise is constructed, so the real function is in place before it is called.
    let refuse = (_reason: Error) => {};
    const answer = new Promise<true>((_resolve, reject) => {
      refuse = reject;
    });
    vi.spyOn(services.DataManager.prototype, 'deleteRow').mockReturnValue(answer);
    runAction({ value: 'DELETE' });
    await expect.poll(messages).toEqual(['Deleting…']);
    refuse(new Error('It has open orders'));
    // The lists are compared as a whole, so the message about the progress must have been replaced
    // and not merely joined by the reason.
    await expect.poll(messages).toEqual(['It has open orders']);
  });

  it('moves the primary flag to another item with a single save, and removes it if that item is chosen again', async () => {
    runAction({ value: 'PRIMARY' }, { childObject: invitee(2) });
    await expect.poll(() => state.store.getState().row['screen-commit']?.success).toBe(true);
    const items = [{ PrimaryContactFlag: false }, { PrimaryContactFlag: true }];
    // One save carries both flags and the copied contact fields. Saving the flags separately would
    // leave a moment with two primary contacts or none. The ID is Ben's ContactId, 12, and not his
    // item key, 2.
    expect(savedValues).toMatchObject([
      { PrimaryContactId: 12, PrimaryContactName: 'Ben', ActivityContact: { items } },
    ]);
    // With isParentEdit the change is made in memory before the call returns, so the flags can be
    // checked without polling. Ben has the mark already, so choosing him again leaves nobody
    // marked.
    expect(runAction({ value: 'PRIMARY' }, { childObject: { ...invitee(2), isParentEdit: true } })).toBe(true);
    expect(flags('ActivityContact', 'PrimaryContactFlag')).toEqual([false, false]);
  });

  it('clears the main contact of a record when that person is removed from its contacts', () => {
    const remove = (key: number) =>
      runAction({ value: 'DELETE' }, { childObject: { ...invitee(key), isParentEdit: true } });
    // Makes Ben the main contact. Removing Ann, whose ContactId is 11, must leave the 12 alone;
    // removing Ben must clear it to null.
    visit.put('PrimaryContactId', 12);
    remove(1);
    expect(visit.get('PrimaryContactId')).toBe(12);
    remove(2);
    expect(visit.get('PrimaryContactId')).toBeNull();
  });

  it('does not save changes while a form edits the parent record, since the form saves them', () => {
    const childObject = {
      name: 'ActivityAssignee',
      itemKey: { name: 'ActivityAssigneeId', value: 2 },
      isParentEdit: true,
    };
    expect(runAction({ value: 'OWNER' }, { childObject })).toBe(true);
    // This collection marks its owner with the letters Y and N, while the contacts use true and
    // false. The old owner gets an explicit N.
    expect(flags('ActivityAssignee', 'PrimaryAssigneeFlag')).toEqual(['N', 'Y']);
    expect(visit.getCurrentValues()).toMatchObject({ OwnerId: 22, OwnerName: 'Tom' });
    expect(runAction({ value: 'DELETE' }, { childObject })).toBe(true);
    expect(flags('ActivityAssignee', 'ActivityAssigneeId')).toEqual([1]);
    // No entry in the store means that no save was even started, not just that none has finished.
    expect(state.store.getState().row['screen-commit']).toBeUndefined();
  });

  // The changes are functions, because the appointment doesn't exist yet when this table is built.
  // The second value is the key under which the store reports the failure.
  it.each<[string, string, () => unknown]>([
    ['a removed item', 'screen-commit', () => runAction({ value: 'DELETE' }, { childObject: invitee(1) })],
    ['a moved flag', 'screen-commit', () => runAction({ value: 'PRIMARY' }, { childObject: invitee(2) })],
    ['a submitted call report', stateId, () => runAction({ value: 'SUBMITCR' })],
    [
      'an answer to an invitation',
      stateId,
      () => handleApptInvite('ACCEPTAPPT', visit, { objectName: 'appointments' }, stateId, 'list'),
    ],
    [
      'a completed objective',
      stateId,
      () => toggleObjective(stateId, 'appointments', visit.getChildRow('ActivityObjectives', 0) ?? {}, visit),
    ],
  ])('reverts %s when the save fails, and shows no success message', async (_what, key, change) => {
    const before = structuredClone(visit.getCurrentValues());
    // The refusal must be set up first, because the change may start its save right away.
    refuseSave();
    change();
    // The change shows on the row at once, before the save is answered. That is why a failure has
    // to undo it.
    expect(visit.getCurrentValues()).not.toEqual(before);
    await expect.poll(() => state.store.getState().row[key]?.error).toBe('Locked');
    await expect.poll(() => visit.getCurrentValues()).toEqual(before);
    // Restored values alone aren't enough: if the row still listed changes, the next save would
    // send the refused ones again.
    expect(visit.getChanges()).toEqual({});
    expect(document.body.textContent).not.toContain('Submitted');
  });

  it.each([
    ['is saved', 22],
    ['is refused', undefined],
  ])('saves later changes when an earlier change %s', async (outcome, OwnerId) => {
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    const sent: string[][] = [];
    vi.mocked(services.DataManager.prototype.commitRow).mockImplementation(async (row) => {
      // push returns the new length, so this is true for the first save only. The names of the
      // changed fields are noted before the wait, as they stand when the save begins.
      const isFirst = sent.push(Object.keys(row.getChanges())) === 1;
      // All saves wait for the same promise. Once it is resolved, later saves pass without a
      // further answer.
      await answered;
      if (isFirst && outcome === 'is refused') throw new Error('Locked');
      return row;
    });
    runAction(
      { value: 'OWNER' },
      { childObject: { name: 'ActivityAssignee', itemKey: { name: 'AssigneeId', value: 22 } } },
    );
    // Waits until the first save is under way, so that the next two changes are made while it is
    // still unanswered.
    await expect.poll(() => sent).toHaveLength(1);
    runAction({ value: 'DELETE' }, { childObject: invitee(1) });
    toggleObjective(stateId, 'appointments', visit.getChildRow('ActivityObjectives', 0) ?? {}, visit);
    answer();
    // Each save sends its own fields only, in the order of the changes. The first one also
    // contains fields other than OwnerId, so it is matched loosely; the later two must match
    // exactly.
    await expect
      .poll(() => sent)
      .toEqual([expect.arrayContaining(['OwnerId']), ['ActivityContact'], ['ActivityObjectives']]);
    // A refusal takes back just the first change: OwnerId returns to undefined, as the sample has
    // none. Ann stays removed in both cases.
    expect([visit.get('OwnerId'), flags('ActivityContact', 'ContactName')]).toEqual([OwnerId, ['Ben']]);
  });

  it('saves a repeated answer to an invitation only once', async () => {
    // Answers from the screen of an account, with the appointment as the related record, so the
    // answer must go to the appointment and not to the contact passed as the row.
    const answer = (value: string) =>
      handleAction({ value }, 'accounts', contact, undefined, {
        stateId,
        relatedObject: { name: 'appointments', rowObject: visit },
      });
    answer('ACCEPTAPPT');
    await expect.poll(() => savedValues).toHaveLength(1);
    answer('ACCEPTAPPT');
    answer('REJECTAPPT');
    // Three answers lead to two saves: the second ACCEPT changes nothing, while REJECT differs
    // from the stored answer.
    await expect.poll(() => savedValues).toMatchObject([{ ResponseCode: 'ACCEPT' }, { ResponseCode: 'REJECT' }]);
  });

  // Unchecking a completed task sets it to IN_PROGRESS. It doesn't return to NOT_STARTED.
  it.each([
    ['NOT_STARTED', 'COMPLETE'],
    ['COMPLETE', 'IN_PROGRESS'],
  ])('changes a task from %s to %s when the user taps its box', async (from, StatusCode) => {
    await toggleTask(
      await createStoredRecord('tasks', { ActivityId: 1, StatusCode: from }),
      { objectName: 'tasks' },
      stateId,
      'list',
    );
    await expect.poll(() => savedValues).toMatchObject([{ StatusCode }]);
  });

  it('while offline, shows a task as completed only after the device has stored the change', async () => {
    const task = await createStoredRecord('tasks', { ActivityId: 1, StatusCode: 'NOT_STARTED' });
    const data = Object.assign(new model.CollectionOfRows(), { rows: [task] });
    // The list is filled before the test starts to follow it, so this first change isn't noted.
    state.store.dispatch(actions.fetchObjectsSuccess(stateId, data, { objectName: 'tasks' }));
    const commitRow = vi.mocked(services.DataManager.prototype.commitRow);
    const writtenWhenShown: number[] = [];
    const unsubscribe = state.follow(
      ({ list }) => list[stateId]?.data,
      () => writtenWhenShown.push(commitRow.mock.settledResults.length),
    );
    await toggleTask(task, { objectName: 'tasks' }, stateId, 'list');
    unsubscribe();
    // Each change of the list notes how many results commitRow has by then. A change shown before
    // the save would note 0, and a list that never changes would leave the set empty; both fail
    // here.
    expect(new Set(writtenWhenShown)).toEqual(new Set([1]));
  });

  it('reopens a task that is tapped again while its completion is being saved', async () => {
    const task = await createStoredRecord('tasks', { ActivityId: 1, StatusCode: 'NOT_STARTED' });
    // Neither call is awaited, so the second tap comes while the first save is still open. It must
    // start from the new status, COMPLETE, and not from the stored one.
    void toggleTask(task, { objectName: 'tasks' }, stateId, 'list');
    void toggleTask(task, { objectName: 'tasks' }, stateId, 'list');
    await expect.poll(() => savedValues).toMatchObject([{ StatusCode: 'COMPLETE' }, { StatusCode: 'IN_PROGRESS' }]);
  });

  it("marks a related record as a favorite of its own type, not of the screen's", () => {
    const mapping = getPrimaryFieldMapping([{ sourceKey: 'PartyId', targetKey: 'AccountPartyId' }]);
    // The mapping is turned around: the target field becomes the key and the source field its
    // value.
    expect(mapping).toEqual({ AccountPartyId: 'PartyId' });
    toggleFavorite(contact, { objectName: 'accounts' }, stateId, undefined, { name: 'contacts' }, mapping, {});
    // The key in the store is made of the related type and the contact's PartyId, 3, although the
    // screen shows accounts. The promise is returned so that the test waits for it.
    return expect.poll(() => state.store.getState().row.favorite_contacts_3?.isLoading).toBe(false);
  });
});

describe('actions that open another app', () => {
  const callAction = { value: 'CALL', actionTargetValue: '061 555 010' };

  // Here the name is the type of the contact, and childName tells which collection holds the item.
  // The name must follow the spread, or it would remain ActivityContact.
  const listedContact = { ...invitee(1), name: 'contacts', props: { childName: 'ActivityContact' } };

  it.each([
    ['a related contact', relatedContact, { contactId: 3 }],
    ['an item of a collection', () => ({ childObject: listedContact }), { contactName: 'Ann' }],
  ])(
    'calls %s after a confirmation, and opens one form to log the call when the user returns',
    async (_who, getParameters, params) => {
      runAction(callAction, getParameters());
      await press('Call');
      await expect.poll(() => app.phone.links.opened).toEqual(['tel:061555010']);

      webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
      // Returning twice must not ask twice. offerContact forgets the contact before it opens the
      // form, so a second return finds nothing to offer.
      resumeApplication();
      resumeApplication();
      await expect.poll(getScreen).toMatchObject(['interactionEdit', { contextParams: { params, logOutbound: true } }]);
      expect([router.depth, getCurrentRow()]).toEqual([0, visit]);
    },
  );

  it("doesn't offer to call people who don't want calls", async () => {
    const box = host.querySelector('kx-vkm-alert-box');
    // The method can be spied on only once the element has it, so the test first waits for the
    // class that marks the component as ready.
    await expect.poll(() => box?.classList.contains('kx-complete')).toBe(true);
    const showConfirm = box && vi.spyOn(box, 'showConfirm').mockReturnValue();
    runAction(callAction, { childObject: invitee(1) });
    runAction(callAction, { childObject: invitee(2) });
    visit.put('ContactDoNotContactFlag', true);
    runAction(callAction);
    // Only the call to Ann is offered. Ben is ruled out by his own DoNotCallFlag, and the last
    // call by the flag on the appointment itself.
    expect(showConfirm).toHaveBeenCalledOnce();
  });

  it("offers a text message even to people who don't want calls", async () => {
    runAction({ value: 'MOBILE', actionTargetValue: '087 1' }, { childObject: invitee(2) });
    await press('Text message');
    await expect.poll(() => app.phone.links.opened).toEqual(['sms:0871']);
  });

  it("writes to all invitees except the owner, in the company's mail app", async () => {
    runAction({ value: 'EMAILALLINVITEES' });
    // Tom comes from the assignees and Ann from the contacts. Kim is left out as the owner, and
    // Ben has no address. The subject is encoded because a bare & would end it after the Q.
    await expect.poll(() => app.phone.links.opened).toEqual(['mailto:tom@us.ie,ann@c.ie?subject=Q%26A%20on%20site']);
    ApplicationCacheService.getInstance().set(Constants.EMM_MAIL_CLIENT_KEY, 'outlook');
    handleRecommendationOverlayContactCardActions({ id: 'EMAIL' }, stateId, undefined, contact, 'accounts');
    await expect.poll(() => app.phone.links.opened[1]).toBe('ms-outlook://emails/new?to=ciara%40c.ie');
  });

  it('logs no email if no app could open it', async () => {
    app.phone.fail('links.openExternal', new Error('No app'));
    runAction({ value: 'EMAIL', actionTargetValue: 'ann@c.ie' });
    await expectText(/No app on this device/);
    // No pending contact may remain, or the app would offer to log an email that was never
    // written.
    expect(ApplicationCacheService.getInstance().contains(Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION)).toBe(false);
    await press('OK');
  });

  it('shares the links to the app and to the web application, and informs the user if that fails', async () => {
    webstore.WebStoreFactory.getSessionStore().set('host', 'crm.test');
    runAction({ value: 'SHARE' }, { key: 9, labelSingular: 'Appointment' });
    // The first link carries the type and key as they are. In the second, the equals sign is
    // encoded twice: = becomes %3D, and then %253D.
    const text = expect.stringMatching(/Appointment \n.*entity=appointments&key=9 \n.*ActivityId%253D9/);
    await expect.poll(() => app.phone.shareSheet.shared).toEqual([{ title: 'Share via', text }]);
    app.phone.fail('shareSheet.share', new Error('Busy'));
    runAction({ value: 'SHARE' });
    await expectText(/Couldn’t share/);
    await press('OK');
  });

  it("refuses to share a record that is only on the phone, because its link wouldn't work", async () => {
    // The key passed with the action decides, although the row itself has the ordinary ActivityId
    // 9.
    runAction({ value: 'SHARE' }, { key: 'local_9_key' });
    await expectText(/after it syncs/);
    expect(app.phone.shareSheet.shared).toEqual([]);
    await press('OK');
  });
});
