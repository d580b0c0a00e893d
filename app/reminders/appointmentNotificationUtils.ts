import type { LocalNotification } from 'platform';
import { log, model, Runtime, services, util } from 'vkcore';
import { say } from '../i18n/reminders.ts';
import { isAppReady } from '../navigation/arrival.ts';
import { handleNotificationNavigation } from '../navigation/notificationUtils.ts';
import { ownRecords } from '../records/list/listRequest.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { listAppointments } from '../templates/occurrences.ts';
import { readWholeDays } from '../templates/values/activityDates.ts';
import { getTypeDefinition } from '../userAccess/entityDetails.ts';
import { isAppointmentLocalNotificiationEnabled } from '../userAccess/featureSwitches.ts';
import { Constants } from '../vocabulary/index.ts';
import { findDeletedAppointments } from './followAppointments.ts';
import { cancelNotifications, getPendingNotifications, scheduleNotifications } from './localNotificationUtils.ts';

type Reminder = Omit<LocalNotification, 'id'>;

const minutesBefore = [Constants.LOCAL_NOTIFICATION_REMINDER_ONE_TIME, Constants.LOCAL_NOTIFICATION_REMINDER_TWO_TIME];

/** Maximum number of reminders. Phones limit them per app, and silently drop the rest. */
const maxReminders = 64;

/** Uses whole days, so that the query stays the same all day. The device can then find the stored answer offline. */
const thisWeek = new model.QueryParam({
  id: 'ActivityStartDate',
  operator: 'between',
  value: '[$sysdatetime+0D0H0M0S]::[$sysdatetime+7D23H59M59S]',
});

async function readAppointments(isFromServer: boolean): Promise<readonly model.Row[]> {
  const { attributes } = await getTypeDefinition('appointments');
  // Otherwise the phone would also remind the user of all meetings of their colleagues.
  const own = attributes.has(ownRecords.id) ? [new model.QueryParam(ownRecords)] : [];
  const { LIST_VIEW, DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
  const page = await new services.DataManager().fetchPage({
    resource: 'appointments',
    viewType: LIST_VIEW,
    source: isFromServer ? remote : local,
    queryNames: ['default'],
    limit: maxReminders,
    dynamicParams: [thisWeek, ...own],
    sort: [{ attribute: 'ActivityStartDate', direction: 'ascending' }],
  });
  return listAppointments(page.rows);
}

function remindersOf(appointment: model.Row): readonly Reminder[] {
  const { Subject, Location, ActivityStartDate, AllDayFlag, StatusCode, ResponseCode } = readWholeDays(
    'appointments',
    appointment.currentValues,
  );
  const isOver = StatusCode === 'CANCELED' || StatusCode === 'COMPLETE';
  // An all-day appointment begins at midnight, when a reminder would wake the user.
  if (AllDayFlag === true || isOver || ResponseCode === 'REJECT') return [];
  const start = Date.parse(String(ActivityStartDate));
  return minutesBefore.map((minutes) => {
    const when = say(minutes > 0 ? 'reminders.SOON' : 'reminders.NOW', minutes);
    return {
      title: String(Subject ?? ''),
      body: [when, Location].filter(Boolean).join(' · '),
      at: new Date(start - minutes * 60_000),
      extra: { id: appointment.getPrimaryKeyValue() },
    };
  });
}

/** Returns the next reminders, earliest first. `pending` contains those that are already scheduled on the phone. */
export async function findReminders(pending: readonly Reminder[]): Promise<readonly Reminder[]> {
  const isFromServer = util.Utility.isOnline() && (await util.Utility.isRemoteFetchEnabled());
  const appointments = await readAppointments(isFromServer);
  const knownIds = new Set(appointments.map((row) => String(row.getPrimaryKeyValue())));
  const deletedIds = findDeletedAppointments();
  // Offline, the device may lack some appointments that the server returned earlier. Their reminders stay. It lacks none
  // that were created on it, unless they were deleted or have received the server's key.
  const mayBeMissing = (id: string) => !knownIds.has(id) && !deletedIds.has(id) && !util.Utility.isLocalPrimaryKey(id);
  const remainingReminders = isFromServer ? [] : pending.filter(({ extra }) => mayBeMissing(String(extra?.id)));
  return [...remainingReminders, ...appointments.flatMap(remindersOf)]
    .filter(({ at }) => at.getTime() > Date.now())
    .sort((one, other) => one.at.getTime() - other.at.getTime())
    .slice(0, maxReminders);
}

class Refreshes {
  #lastRefresh = Promise.resolve();

  constructor(private readonly runtime: Runtime) {}

  /** Runs refreshes one after another. Otherwise a slow one could restore reminders that a later one has canceled. */
  add(): Promise<void> {
    this.#lastRefresh = this.#lastRefresh.then(() => this.#refresh());
    return this.#lastRefresh;
  }

  async #refresh(): Promise<void> {
    const { ended } = this.runtime;
    if (ended.aborted) return;
    try {
      const pending = await getPendingNotifications();
      const isEnabled = isAppReady() && (await isAppointmentLocalNotificiationEnabled());
      const reminders = isEnabled ? await findReminders(pending) : [];
      await cancelNotifications(pending);
      await scheduleNotifications(reminders.map((reminder, index) => ({ ...reminder, id: index + 1 })));
    } catch (error) {
      if (!ended.aborted) log.VKCoreLogger.getLogger().error('Failed to refresh the reminders: ', error);
    }
  }
}

/**
 * Schedules reminders for the appointments of the coming week. Cancels all of them if reminders are turned off or
 * nobody is signed in. Never rejects: if the appointments can't be read, the reminders stay as they are.
 */
export async function refreshAppointmentLocalNotifications(): Promise<void> {
  if (Runtime.current.platform.localNotifications) await Runtime.current.get(Refreshes).add();
}

/**
 * Opens the appointment of a tapped reminder. If nobody has signed in yet, the home screen opens it after the sign-in.
 */
export function openReminder(reminder: LocalNotification): void {
  const primaryKey = String(reminder.extra?.id ?? '');
  const usesObjectKey = util.Utility.isLocalPrimaryKey(primaryKey);
  if (isAppReady()) void handleNotificationNavigation({ resource: 'appointments', primaryKey, usesObjectKey });
  else ApplicationCacheService.getInstance().set(Constants.LOCAL_NOTIFICATION_KEY, reminder);
}
