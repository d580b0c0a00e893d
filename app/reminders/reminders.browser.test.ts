/*
 * Tests reminders from their triggers to the notifications on a simulated phone. Stubbed pages of
 * appointments go in, and the phone's schedule is read back as short strings. Calls of `refresh`
 * are awaited directly, whereas the effects of events, store actions and taps are polled, because
 * those triggers return no promise to wait for.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { model, services, state, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { manageLifeCycle } from '../start/lifeCycleManager.ts';
import { Constants } from '../vocabulary/index.ts';
import { refreshAppointmentLocalNotifications as refresh } from './appointmentNotificationUtils.ts';

const app = useOfflineApp();

const session = () => webstore.WebStoreFactory.getSessionStore();
const spyOnFetch = () => vi.spyOn(services.DataManager.prototype, 'fetchPage');
/**
 * Shows each notification as the appointment's id and the UTC time, so 09:10 for appointment 2
 * becomes "2 09:10".
 */
const getScheduled = () =>
  [...app.phone.localNotifications.scheduled.values()].map(
    ({ at, extra }) => `${extra?.id} ${at.toISOString().slice(11, 16)}`,
  );

/**
 * Replaces the answer to all later fetches, since spying on a method again returns the existing
 * spy. `more` comes last so that it can override the defaults.
 */
async function provideAppointments(...all: readonly [id: number, time: string, more?: object][]): Promise<void> {
  const rows = await Promise.all(
    all.map(([ActivityId, time, more]) =>
      sampleRecord('appointments', {
        ActivityId,
        Subject: 'Visit',
        ActivityStartDate: `2030-01-07T${time}:00Z`,
        ...more,
      }),
    ),
  );
  const page = new model.CollectionOfRows();
  page.setRows(rows);
  spyOnFetch().mockResolvedValue(page);
}

beforeEach(async () => {
  app.phone.network.goOnline();
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  manageLifeCycle(app.runtime);
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  // Only `Date.now` is fixed, so `new Date()` still returns the real time.
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2030-01-07T09:00:00Z'));
  vi.spyOn(services.AppSettingsProvider.prototype, 'getLocalNotificationSettings').mockResolvedValue({
    appointments: { enabled: true },
  });
  session().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  // At 09:00 this leaves three reminders: 1 is over, the early one for 2 was due at 08:55, 3 gets
  // both, and 4 is rejected.
  await provideAppointments([1, '08:00'], [2, '09:10'], [3, '11:00'], [4, '12:00', { ResponseCode: 'REJECT' }]);
});

afterEach(() => vi.restoreAllMocks());

it('schedules reminders from the start until the sign-out, and updates them when the user returns to the app', async () => {
  // The event is sent to the body and doesn't bubble, so only a capturing listener on the document
  // receives it.
  document.body.dispatchEvent(new CustomEvent('bootstrapComplete'));
  // Each appointment gets two reminders, 15 minutes before it and at its start, unless that time has passed.
  await expect.poll(getScheduled).toEqual(['2 09:10', '3 10:45', '3 11:00']);
  const own = expect.objectContaining({ id: 'RecordSet', value: 'RECORDS_RESOURCE' });
  expect(spyOnFetch()).toHaveBeenCalledWith(expect.objectContaining({ dynamicParams: expect.arrayContaining([own]) }));
  // Appointment 2 is missing from this answer. Online, that is enough to cancel its reminder.
  await provideAppointments([3, '14:00']);
  app.phone.appLife.toBack();
  app.phone.appLife.toFront();
  await expect.poll(getScheduled).toEqual(['3 13:45', '3 14:00']);
  document.dispatchEvent(new CustomEvent(EVENTS.LOGOUT_COMPLETE));
  await expect.poll(getScheduled).toEqual([]);
});

it('updates reminders when an appointment is saved, and cancels those of a deleted one offline', async () => {
  await refresh();
  const data = await sampleRecord('appointments', { ActivityId: 3 });
  // `followAppointments` ignores the saved record while it counts as new.
  data.setIsNewRow(false);
  await provideAppointments([3, '14:00']);
  state.store.dispatch({ type: 'COMMIT_SUCCESS', key: 'edit-1-commit', data });
  await expect.poll(getScheduled).toEqual(['3 13:45', '3 14:00']);
  app.phone.network.goOffline();
  // An empty answer doesn't cancel reminders while offline, so it must be the queued deletion that
  // removes them.
  await provideAppointments();
  const deletion = {
    seqNo: 1,
    type: 'd',
    objectType: 'appointments',
    primaryKey: 3,
    transactionStatus: 'pending',
  } as const;
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [deletion] });
  await expect.poll(getScheduled).toEqual([]);
});

it('keeps reminders when fetching fails, and when the device has fewer appointments than the server', async () => {
  await refresh();
  // Fails only the next fetch; later ones get the stubbed page again.
  spyOnFetch().mockRejectedValueOnce(new Error('No answer'));
  await refresh();
  expect(getScheduled()).toHaveLength(3);
  app.phone.network.goOffline();
  await provideAppointments([3, '14:00']);
  await refresh();
  // Appointment 2 keeps its reminder although the offline answer lacks it, while those of 3 still
  // move to the new time.
  expect(getScheduled()).toEqual(['2 09:10', '3 13:45', '3 14:00']);
});

it('schedules no reminders if the user has turned them off or denied permission', async () => {
  app.phone.permissions.answer('notifications', 'denied');
  await refresh();
  expect(getScheduled()).toEqual([]);
  app.phone.permissions.set('notifications', 'granted');
  await refresh();
  expect(getScheduled()).toHaveLength(3);
  // Three reminders are scheduled by now, so this also checks that turning them off cancels
  // existing ones.
  await services.UserPreferencesProvider.getInstance().setPreference(Constants.PREFERENCE_LOCAL_NOTIF_APPT, 'false');
  await refresh();
  expect(getScheduled()).toEqual([]);
});

it('opens the appointment of a tapped reminder, or stores the reminder until the app has started', async () => {
  const reminder = { id: 1, title: 'Visit', body: '', at: new Date(), extra: { id: 3 } };
  const router = VkRouter.getInstance();
  app.phone.localNotifications.tap(reminder);
  // The numeric id 3 of the reminder arrives in the route as the string "3".
  await expect
    .poll(() => router.localStore.get(router.getCurrentStateId()))
    .toMatchObject({ objectName: 'appointments', queryParams: { $key: '3' } });
  // Removes the flag set before each test, so the app no longer counts as started and the tap has
  // to be stored.
  session().flushAll();
  app.phone.localNotifications.tap(reminder);
  await expect.poll(() => ApplicationCacheService.getInstance().get(Constants.LOCAL_NOTIFICATION_KEY)).toBe(reminder);
});
