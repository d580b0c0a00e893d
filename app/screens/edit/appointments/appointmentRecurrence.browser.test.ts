import { expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../../common/sampleRecord.testing.ts';
import { RecordForm } from '../../../records/form/recordForm.ts';
import { ScreenVisit } from '../../../records/screenVisit.ts';
import { generateApptRecurPattern } from '../../../reminders/recurrence.ts';
import { AppointmentRecurrence } from './appointmentRecurrence.ts';

useOfflineApp();

it('keeps the time zone of a series that is edited abroad', async () => {
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: ['activities.get', 'appointments.get'] });
  const visit = new ScreenVisit('edit-1');
  const row = await sampleRecord('appointments', {
    // Monday morning in Auckland, and Sunday in most other places.
    ...{ ActivityStartDate: '2038-03-28T19:00:00+00:00', ActivityEndDate: '2038-03-28T20:00:00+00:00' },
    ...{ RecurRecType: 'S', RecurTypeCode: 'WEEKLY', RecurMonFlag: true, RecurFrequency: 1, RecurNumberOfInstances: 2 },
    ...{ ActivityId: 7, Subject: 'Round', RecurTimeZone: 'Pacific/Auckland' },
  });
  row.setIsNewRow(false);
  row.createSnapshot(true);
  const form = await RecordForm.load(visit, { request: { objectName: 'appointments' } });
  form.edit(row);
  const recurrence = new AppointmentRecurrence();
  recurrence.follow(form, visit);
  form.change({ name: 'RecurNumberOfInstances', value: 3 });
  recurrence.update();
  form.change({ name: 'ActivityStartDate', value: '2038-03-29T19:00:00+00:00' });
  recurrence.handleMoved();
  expect(row.getChanges()).toMatchObject({ RecurMonFlag: { value: false }, RecurTueFlag: { value: true } });
  expect(row.get('RecurTimeZone')).toBe('Pacific/Auckland');
  expect(row.get('RecurEndDate')).toBe('2038-04-13');
  expect(generateApptRecurPattern(row.currentValues)).toEqual([
    'Every week on Tuesday',
    'From March 30, 2038 until April 13, 2038, 8:00 AM to 9:00 AM (New Zealand Time)',
  ]);
  form.change({ name: 'ActivityEndDate', value: '2038-03-29T21:00:00+00:00' });
  recurrence.updateSummary();
  expect(recurrence.summary.peek()).toEqual(generateApptRecurPattern(row.currentValues));
  visit.end();
});
