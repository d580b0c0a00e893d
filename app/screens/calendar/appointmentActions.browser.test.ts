/*
 * Checks that an offline user who deletes a series gets an error, and that its appointments stay
 * in the calendar.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import { AppointmentActions } from './appointmentActions.ts';

useOfflineApp();

it("shows an error when the series to delete can't be found", async () => {
  const visit = new ScreenVisit('calendar-1');
  const appointments = new AppointmentActions(visit, 'appointments', 'Appointment', () => {});
  const appointment = await sampleRecord('appointments', { ActivityId: 8, RecurSeriesId: 7 });
  const id = Constants.ACTION_CONFIRM_DELETE_APPT_SERIES;
  // Calls the method directly, because `contextualActionHandler` doesn't return its promise. The
  // checks below have to wait until the message is shown.
  await appointments.deleteSeriesAppt({ value: 'APPTRECURDELETE', childActionSelected: { id } }, appointment);
  expect(PageMessages.getInstance().shown.peek()).toMatchObject([
    { message: 'Couldn’t save your changes. Try again when you’re back online.' },
  ]);
  // Looks up series 7, which would be in the set if the deletion had gone ahead.
  expect(appointments.isDeleted(appointment)).toBe(false);
  visit.end();
});
