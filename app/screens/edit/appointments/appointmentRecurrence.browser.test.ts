/*
 * Drives the recurrence controls against a loaded form and a sample appointment, checking what
 * ends up in the row. The controls subscribe only to the form's sections, so after each direct
 * form change the tests call the matching update method themselves. Choices made in the controls
 * go through valueChanged instead, which writes to the row and adapts the end in one step.
 */
import { expect, it, onTestFinished } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../../common/sampleRecord.testing.ts';
import { RecordForm } from '../../../records/form/recordForm.ts';
import { ScreenVisit } from '../../../records/screenVisit.ts';
import { generateApptRecurPattern } from '../../../reminders/recurrence.ts';
import { AppointmentRecurrence } from './appointmentRecurrence.ts';

useOfflineApp();

async function openForm(values: object) {
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: ['activities.get', 'appointments.get'] });
  const visit = new ScreenVisit('edit-1');
  onTestFinished(() => visit.end());
  const row = await sampleRecord('appointments', { ActivityId: 7, Subject: 'Round', RecurRecType: 'S', ...values });
  row.setIsNewRow(false);
  // The snapshot marks the row as an existing series, which is what makes the recurrence keep the
  // stored time zone.
  row.createSnapshot(true);
  const form = await RecordForm.load(visit, { request: { objectName: 'appointments' } });
  form.edit(row);
  const recurrence = new AppointmentRecurrence();
  // Must come after the row is being edited, since following reads the start and the end choice
  // from it.
  recurrence.follow(form, visit);
  return { row, form, recurrence };
}

it('keeps the time zone of a series that is edited abroad', async () => {
  const { row, form, recurrence } = await openForm({
    // Monday morning in Auckland, and Sunday in most other places.
    ...{ ActivityStartDate: '2038-03-28T19:00:00+00:00', ActivityEndDate: '2038-03-28T20:00:00+00:00' },
    ...{ RecurTypeCode: 'WEEKLY', RecurMonFlag: true, RecurFrequency: 1, RecurNumberOfInstances: 2 },
    RecurTimeZone: 'Pacific/Auckland',
  });
  form.change({ name: 'RecurNumberOfInstances', value: 3 });
  recurrence.update();
  form.change({ name: 'ActivityStartDate', value: '2038-03-29T19:00:00+00:00' });
  // The only chosen day matches the old start, Monday in Auckland, so the rule moves along to
  // Tuesday.
  recurrence.handleMoved();
  expect(row.getChanges()).toMatchObject({ RecurMonFlag: { value: false }, RecurTueFlag: { value: true } });
  expect(row.get('RecurTimeZone')).toBe('Pacific/Auckland');
  // Three weekly appointments from March 30 fall on March 30, April 6 and April 13.
  expect(row.get('RecurEndDate')).toBe('2038-04-13');
  expect(generateApptRecurPattern(row.currentValues)).toEqual([
    'Every week on Tuesday',
    'From March 30, 2038 until April 13, 2038, 8:00 AM to 9:00 AM (New Zealand Time)',
  ]);
  form.change({ name: 'ActivityEndDate', value: '2038-03-29T21:00:00+00:00' });
  recurrence.updateSummary();
  expect(recurrence.summary.peek()).toEqual(generateApptRecurPattern(row.currentValues));
});

it('rejects moving a series past its last day, unless it ends after a number of appointments', async () => {
  const { row, form, recurrence } = await openForm({
    ...{ ActivityStartDate: '2038-03-01T10:00:00+00:00', ActivityEndDate: '2038-03-01T11:00:00+00:00' },
    ...{ RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true, RecurFrequency: 1, RecurEndDate: '2038-03-03' },
  });
  form.change({ name: 'ActivityStartDate', value: '2038-03-04T10:00:00+00:00' });
  recurrence.handleMoved();
  // The series still ends on March 3, a day before its new start, so there is nothing to
  // summarize.
  expect([form.errorCount.peek(), recurrence.summary.peek()]).toEqual([1, []]);
  for (const value of ['AFTER_NUMBER_OF_OCCURRENCES', 'BY_DATE']) {
    recurrence.valueChanged(new CustomEvent('change', { detail: { name: 'setRecurEnd', value } }));
    // No count fits an end before the start, so the default of 10 applies: March 4 plus nine days.
    // Switching to BY_DATE then keeps that date and clears the count.
    expect([form.errorCount.peek(), row.get('RecurEndDate')]).toEqual([0, '2038-03-13']);
  }
});

it('keeps the last day that the user has chosen, also when the form opens again and the rhythm changes', async () => {
  const { row, form, recurrence } = await openForm({
    ...{ ActivityStartDate: '2038-03-05T10:00:00+00:00', ActivityEndDate: '2038-03-05T11:00:00+00:00' },
    ...{ RecurTypeCode: 'WEEKLY', RecurFriFlag: true, RecurFrequency: 1, RecurNumberOfInstances: 5 },
    RecurEndDate: '2038-04-02',
  });
  const change = (view: AppointmentRecurrence, name: string, value: unknown) =>
    view.valueChanged(new CustomEvent('change', { detail: { name, value } }));
  // Five Fridays from March 5 end on April 2. This clears the count but leaves that date.
  change(recurrence, 'setRecurEnd', 'BY_DATE');
  const visit = new ScreenVisit('edit-2');
  // A fresh instance has only the row to go by: an end date without a count means BY_DATE.
  const reopened = new AppointmentRecurrence();
  reopened.follow(form, visit);
  change(reopened, 'RecurFrequency', 2);
  expect([row.get('RecurEndDate'), row.get('RecurNumberOfInstances')]).toEqual(['2038-04-02', null]);
  change(reopened, 'setRecurEnd', 'AFTER_NUMBER_OF_OCCURRENCES');
  // Every second Friday until April 2 gives March 5, March 19 and April 2.
  expect(row.get('RecurNumberOfInstances')).toBe(3);
  visit.end();
});
