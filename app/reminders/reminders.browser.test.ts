import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { model, type Runtime, services, webstore } from 'vkcore';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { sampleRecord, startOffline } from '../navigation/sampleRecord.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { manageLifeCycle } from '../start/lifeCycleManager.ts';
import { Constants } from '../vocabulary/index.ts';
import { refreshAppointmentLocalNotifications as refresh } from './appointmentNotificationUtils.ts';

class Plain {
  dispose(): void {}
}

let phone: SimulatedPhone;
let runtime: Runtime;

const session = () => webstore.WebStoreFactory.getSessionStore();
const reading = () => vi.spyOn(services.DataManager.prototype, 'fetchObjects');
const scheduled = () =>
  [...phone.localNotifications.scheduled.values()].map(
    ({ at, extra }) => `${extra?.id} ${at.toISOString().slice(11, 16)}`,
  );

async function haveAppointments(...all: readonly [id: number, time: string, more?: object][]): Promise<void> {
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
  reading().mockResolvedValue(page);
}

beforeEach(async () => {
  phone = new SimulatedPhone();
  runtime = await startOffline(phone);
  phone.network.goOnline();
  runtime.fill(screenLoader, async () => ({ view: '', ViewModel: Plain }));
  createNavigationTracker();
  manageLifeCycle(runtime);
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2030-01-07T09:00:00Z'));
  vi.spyOn(services.AppSettingsProvider.prototype, 'getLocalNotificationSettings').mockResolvedValue({
    appointments: { enabled: true },
  });
  session().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  await haveAppointments([1, '08:00'], [2, '09:10'], [3, '11:00'], [4, '12:00', { ResponseCode: 'REJECT' }]);
});

afterEach(() => {
  runtime.end();
  vi.restoreAllMocks();
});

it('reminds from the start to the sign-out, and looks again when the user comes back', async () => {
  document.body.dispatchEvent(new CustomEvent('bootstrapComplete'));
  await expect.poll(scheduled).toEqual(['2 09:10', '3 10:45', '3 11:00']);
  await haveAppointments([3, '14:00']);
  phone.appLife.toBack();
  phone.appLife.toFront();
  await expect.poll(scheduled).toEqual(['3 13:45', '3 14:00']);
  document.dispatchEvent(new CustomEvent(EVENTS.LOGOUT_COMPLETE));
  await expect.poll(scheduled).toEqual([]);
});

it('loses no reminder to a failure, nor to a device that knows less than the server', async () => {
  await refresh();
  reading().mockRejectedValueOnce(new Error('No answer'));
  await refresh();
  expect(scheduled()).toHaveLength(3);
  phone.network.goOffline();
  await haveAppointments([3, '14:00']);
  await refresh();
  expect(scheduled()).toEqual(['2 09:10', '3 13:45', '3 14:00']);
});

it('reminds nobody who has switched that off, or has not allowed it', async () => {
  phone.permissions.answer('notifications', 'denied');
  await refresh();
  expect(scheduled()).toEqual([]);
  phone.permissions.set('notifications', 'granted');
  await refresh();
  expect(scheduled()).toHaveLength(3);
  await services.UserPreferencesProvider.getInstance().setPreference(Constants.PREFERENCE_LOCAL_NOTIF_APPT, 'false');
  await refresh();
  expect(scheduled()).toEqual([]);
});

it('opens the appointment of a tapped reminder, or keeps that until the app has started', async () => {
  const reminder = { id: 1, title: 'Visit', body: '', at: new Date(), extra: { id: 3 } };
  const router = VkRouter.getInstance();
  phone.localNotifications.tap(reminder);
  await expect
    .poll(() => router.localStore.get(router.getCurrentStateId()))
    .toMatchObject({ objectName: 'appointments', queryParams: { $key: '3' } });
  session().flushAll();
  phone.localNotifications.tap(reminder);
  await expect.poll(() => ApplicationCacheService.getInstance().get(Constants.LOCAL_NOTIFICATION_KEY)).toBe(reminder);
});
