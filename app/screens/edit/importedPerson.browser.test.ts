/*
 * Runs the imported-contact path of `findSubject` against an offline app whose address book is
 * faked. Each test gets a new visit, which is ended afterwards, so nothing that waits for its end
 * stays pending.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { findSubject } from './subject.ts';

const app = useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  createNavigationTracker();
  visit = new ScreenVisit('edit-1');
});

afterEach(() => visit.end());

const create = (objectName: string) =>
  findSubject(visit, { objectName, type: 'create', contextParams: { importContact: true } });

// `DoNotContactFlag` and `Rank` aren't in the picked person, so they show that the new record's
// other values survive the import.
it.each([
  ['contacts', { PersonFirstName: 'Ann', PersonLastName: 'Byrne', DoNotContactFlag: false }],
  ['leads', { Name: 'Ann Byrne, Harbour Ice', Rank: 'WARM' }],
])('fills in new %s with a person from the address book', async (objectName, values) => {
  app.phone.addressBook.picked = { givenName: 'Ann', familyName: 'Byrne', organization: 'Harbour Ice' };
  expect((await create(objectName))?.row.currentValues).toMatchObject(values);
});

it('creates nothing when the user picks nobody', async () => {
  const subject = create('contacts');
  // After an empty pick, `pickPerson` resolves only when the visit ends.
  setTimeout(() => visit.end());
  expect(await subject).toBeUndefined();
});
