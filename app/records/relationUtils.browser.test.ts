/*
 * Checks which screen opens when the user adds an entry to a record, and what is kept for their
 * return. The tests call `onCardCreate` or `pickInEdit`, wait for the router's new state, read its
 * parameters, and then take the parked values by the caller's state ID.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { onCardCreate, pickInEdit, type Relation } from './relationUtils.ts';
import { joiningName, parkedRow, pickedFor } from './saving/returnedRecords.ts';

const app = useOfflineApp();

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  // With this right, a many-to-many relation asks the user. The test of the missing right
  // overrides it.
  vi.spyOn(services.AccessControlProvider.getInstance(), 'hasAccess').mockReturnValue(true);
});
// `answer` adds its sheet to the page's body, where it would otherwise remain for the next test.
afterEach(() => document.querySelector('kx-vkm-action-sheet')?.remove());

const people: Relation = {
  name: 'OpportunityContact',
  isChild: true,
  props: {
    relationship: 'M2M',
    targetEntity: 'contacts',
    childName: 'OpportunityContact',
    fieldMapping: [{ sourceKey: 'PERPartyId', targetKey: 'PartyId' }],
  },
};

/** Chooses an answer when the user is asked whether to pick or to create a record. */
function answer(id: string): void {
  const sheet = document.createElement('kx-vkm-action-sheet');
  sheet.classList.add('kx-complete');
  // Answers at once, with the offered item that has this ID, or with undefined if there is none.
  const open = (items: readonly { id: string }[], callback: (choice: unknown) => void) =>
    callback(items.find((item) => item.id === id));
  document.body.append(Object.defineProperty(sheet, 'open', { value: open }));
}

/**
 * Navigation goes on after the tested call has returned, so the tests poll this function.
 */
const getOpenedParameters = () => {
  const router = VkRouter.getInstance();
  return router.localStore.get(router.getCurrentStateId());
};

const opportunity = () =>
  sampleRecord('opportunities', { OptyId: 7, OpportunityContact: { items: [{ PERPartyId: 3 }, { PERPartyId: 5 }] } });

it('hides linked contacts in the picker, and stores the record until the user returns', async () => {
  const row = await opportunity();
  answer('pick');
  onCardCreate({ stateId: 'summary-3', objectName: 'opportunities', row }, people, []);
  // The values are read from the items by `PERPartyId`, the source key, but the filter names
  // `PartyId`, the key in the picker's own records.
  const filterItems = { key: 'PartyId', values: [3, 5] };
  await expect
    .poll(getOpenedParameters)
    .toMatchObject({ objectName: 'contacts', mode: 'multi', filterItems, parentStateId: 'summary-3' });
  expect([parkedRow.take('summary-3'), pickedFor.take('summary-3')]).toEqual([row, people.props]);
});

// The relation to tasks isn't many-to-many, so there is nothing to choose and no answer is
// prepared before the first call.
it('opens the form for a new task without asking, and links a new contact to the record', async () => {
  const row = await opportunity();
  const caller = { stateId: 'summary-3', objectName: 'opportunities', row };
  onCardCreate(caller, { name: 'tasks' }, []);
  await expect.poll(getOpenedParameters).toMatchObject({ objectName: 'tasks', type: 'create' });
  // Only a many-to-many child parks the record on creation. A task needs no link to be added to it
  // afterwards.
  expect(parkedRow.take('summary-3')).toBeUndefined();
  answer('create');
  onCardCreate(caller, people, []);
  await expect.poll(getOpenedParameters).toMatchObject({ objectName: 'contacts', type: 'create' });
  expect([parkedRow.take('summary-3'), joiningName.take('summary-3')]).toEqual([row, 'OpportunityContact']);
});

// No answer is prepared here either: without the right to create, picking is the only choice left,
// and the sheet is skipped.
it("opens the picker without asking if the user isn't allowed to create contacts", async () => {
  vi.mocked(services.AccessControlProvider.getInstance().hasAccess).mockReturnValue(false);
  onCardCreate({ stateId: 'summary-3', objectName: 'opportunities', row: await opportunity() }, people, []);
  await expect
    .poll(getOpenedParameters)
    .toMatchObject({ objectName: 'contacts', mode: 'multi', parentStateId: 'summary-3' });
});

// The name counts as typed only while the key is empty. With `CustomerId` 5 an account has been
// chosen, so its name must not become a search.
it.for([
  [{ CustomerPartyName: 'Clonakilty' }, 'Clonakilty'],
  [{ CustomerPartyName: 'Clonakilty Dairies', CustomerId: 5 }, undefined],
] as const)('for a lead with %j, the picker of its account searches for %j', async ([values, typedName]) => {
  const row = await sampleRecord('leads', values);
  // The order matters: the first pair is taken as the link, the second as the title.
  const fieldMapping = [
    { sourceKey: 'CustomerId', targetKey: 'PartyId' },
    { sourceKey: 'CustomerPartyName', targetKey: 'OrganizationName' },
  ];
  // The mode must be "single", or no typed name is passed on.
  const props = { targetEntity: 'accounts', mode: 'single', fieldMapping };
  pickInEdit({ stateId: 'edit-3', objectName: 'leads', row }, { name: 'accounts', props });
  await expect.poll(getOpenedParameters).toMatchObject({ objectName: 'accounts', mode: 'single' });
  expect(getOpenedParameters()).toHaveProperty('typedName', typedName);
});
