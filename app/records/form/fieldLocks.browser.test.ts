/*
 * Drives a loaded opportunity form through changes of status and checks that the locks on its
 * fields follow the record's current values. Changes go through `form.change`, and the locks are
 * read back from the fields themselves.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../screenVisit.ts';
import { RecordForm } from './recordForm.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: ['opportunities.get'] });
  visit = new ScreenVisit('edit-1');
});

afterEach(() => visit.end());

it('makes fields read-only while the updatable expression of their attribute is false', async () => {
  const row = await sampleRecord('opportunities', { OptyId: 7, Name: 'Boat', StatusCode: 'OPEN', Revenue: 500 });
  const { attributes } = row.getDefinition().typeDefinition;
  for (const name of ['Revenue', 'TargetPartyId'])
    Object.assign(attributes.get(name) ?? {}, { updatableExpression: "@StatusCode == 'OPEN'" });
  // The sample passes no CriticalFlag, and Comments is expected to be locked right after `edit`,
  // before any change.
  Object.assign(attributes.get('Comments') ?? {}, { updatableExpression: '@CriticalFlag' });
  const form = await RecordForm.load(visit, { request: { objectName: 'opportunities' } });
  form.edit(row);
  const readLocks = () => {
    // This selector writes TargetPartyId, so its lock is the observable in `selectorReadOnly`
    // instead of `readonly`.
    const account = form.findField('TargetPartyName')?.selectorReadOnly;
    return [form.findField('Revenue')?.readonly.peek(), typeof account === 'object' && account.peek()];
  };
  expect(readLocks()).toEqual([false, false]);
  expect(form.findField('Comments')?.readonly.peek()).toBe(true);
  // Revenue changes while the deal is still open, so the lock that follows must keep 700.
  form.change({ name: 'Revenue', value: 700 });
  form.change({ name: 'StatusCode', value: 'WON' });
  expect([readLocks(), row.get('Revenue')]).toEqual([[true, true], 700]);
  form.refresh();
  expect(readLocks()).toEqual([true, true]);
  form.change({ name: 'StatusCode', value: 'OPEN' });
  expect(readLocks()).toEqual([false, false]);
});
