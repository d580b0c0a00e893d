import type { LocalNotification } from 'platform';
import { log, model, Runtime, services, util } from 'vkcore';
import { say } from '../i18n/reminders.ts';
import { isAppReady } from '../navigation/arrival.ts';
import { handleNotificationNavigation } from '../navigation/notificationUtils.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { isAppointmentLocalNotificiationEnabled } from '../userAccess/featureSwitches.ts';
import { Constants } from '../vocabulary/index.ts';
import { cancelNotifications, getPendingNotifications, scheduleNotifications } from './localNotificationUtils.ts';

type Reminder = Omit<LocalNotification, 'id'>;

const minutesBefore = [Constants.LOCAL_NOTIFICATION_REMINDER_ONE_TIME, Constants.LOCAL_NOTIFICATION_REMINDER_TWO_TIME];

/** Phones keep only so many for one app, and drop the rest without a word. */
const mostReminders = 64;

/** In whole days, so that the device finds the server's answer again while it is offline. */
const thisWeek = new model.QueryParam({
  id: 'ActivityStartDate',
  operator: 'between',
  value: '[$sysdatetime+0D0H0M0S]::[$sysdatetime+7D23H59M59S]',
});

async function readAppointments(isFromServer: boolean): Promise<readonly model.Row[]> {
  const { LIST_VIEW, DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
  const list = ['appointments', LIST_VIEW, ['default'], {}, 'default', 0, mostReminders] as const;
  const earliestFirst = [{ attribute: 'ActivityStartDate', direction: 'ascending' }];
  const source = isFromServer ? remote : local;
  return (await new services.DataManager().fetchObjects(...list, source, [thisWeek], earliestFirst)).getRows();
}

function remindersOf(appointment: model.Row): readonly Reminder[] {
  const { Subject, Location, ActivityStartDate, AllDayFlag, StatusCode, ResponseCode } = appointment.getCurrentValues();
  // A whole day begins at midnight, when nobody wants to be woken.
  if (AllDayFlag === true || StatusCode === 'CANCELED' || ResponseCode === 'REJECT') return [];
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

/** The next reminders, earliest first. `pending` are those that the phone has. */
export async function findReminders(pending: readonly Reminder[]): Promise<readonly Reminder[]> {
  const isFromServer =
    services.DeviceInfoProvider.getInstance().isOnline() && (await util.Utility.isRemoteFetchEnabled());
  const appointments = await readAppointments(isFromServer);
  const known = new Set(appointments.map((row) => String(row.getPrimaryKeyValue())));
  // The device may know fewer appointments than the server told of before.
  const kept = isFromServer ? [] : pending.filter(({ extra }) => !known.has(String(extra?.id)));
  return [...kept, ...appointments.flatMap(remindersOf)]
    .filter(({ at }) => at.getTime() > Date.now())
    .sort((one, other) => one.at.getTime() - other.at.getTime())
    .slice(0, mostReminders);
}

class Refreshes {
  #last = Promise.resolve();

  constructor(private readonly runtime: Runtime) {}

  /** One after the other, or a slow one would bring back what a later one cancelled. */
  add(): Promise<void> {
    this.#last = this.#last.then(() => this.#refresh());
    return this.#last;
  }

  async #refresh(): Promise<void> {
    const { ended } = this.runtime;
    if (ended.aborted) return;
    try {
      const pending = await getPendingNotifications();
      const isWanted = isAppReady() && (await isAppointmentLocalNotificiationEnabled());
      const wanted = isWanted ? await findReminders(pending) : [];
      await cancelNotifications(pending);
      await scheduleNotifications(wanted.map((reminder, index) => ({ ...reminder, id: index + 1 })));
    } catch (error) {
      if (!ended.aborted) log.VKCoreLogger.getLogger().error('The reminders could not be renewed: ', error);
    }
  }
}

/**
 * Has the phone remind of the appointments of the coming week, and of none when reminders are off or nobody is signed in.
 * Never rejects: when the appointments cannot be read, the reminders stay as they are.
 */
export async function refreshAppointmentLocalNotifications(): Promise<void> {
  if (Runtime.current.platform.localNotifications) await Runtime.current.get(Refreshes).add();
}

/** Opens the appointment of a tapped reminder, or leaves that to the home screen when nobody is signed in yet. */
export function openReminder(reminder: LocalNotification): void {
  const primaryKey = String(reminder.extra?.id ?? '');
  const usesObjectKey = util.Utility.isLocalPrimaryKey(primaryKey);
  if (isAppReady()) void handleNotificationNavigation({ resource: 'appointments', primaryKey, usesObjectKey });
  else ApplicationCacheService.getInstance().set(Constants.LOCAL_NOTIFICATION_KEY, reminder);
}
