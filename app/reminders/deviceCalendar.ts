import type { CalendarEvent, DeviceCalendar } from 'platform';
import { log, model, Runtime, services } from 'vkcore';
import { logGesture } from '../shell/userActionLog.ts';
import { DEVICE_CALENDAR_NAME } from '../vocabulary/device.ts';
import { Constants } from '../vocabulary/index.ts';

/** Events are read if they are at most this many milliseconds in the past or in the future. */
const syncRange = 30 * 24 * 60 * 60_000;

const logger = () => log.VKCoreLogger.getLogger();

/** Returns the app's own calendar on the phone, and creates it if it doesn't exist. */
export async function getVKCal(): Promise<DeviceCalendar> {
  const { calendars } = Runtime.current.platform;
  if (!calendars) {
    logger().info('calendarUtils : getVKCal() : No calendar plugin found');
    // Don't correct the spelling: callers may recognize the error by this exact text.
    throw new Error('No calendar pulgin found');
  }
  const find = async () => (await calendars.list()).find(({ name }) => name === DEVICE_CALENDAR_NAME);
  const found = await find();
  if (found) return found;
  await calendars.create(DEVICE_CALENDAR_NAME);
  const created = await find();
  if (!created) throw new Error('The phone did not store the new calendar');
  return created;
}

export async function fetchEvents(
  calendar: DeviceCalendar | undefined,
  from = new Date(Date.now() - syncRange),
  to = new Date(Date.now() + syncRange),
): Promise<readonly CalendarEvent[]> {
  if (!calendar) throw new Error('No Calendar data');
  return (await Runtime.current.platform.calendars?.findEvents(calendar, from, to)) ?? [];
}

/** Converts events to the values of appointments. */
export const nativeToVk = (events: readonly CalendarEvent[]) =>
  events.map(({ id, lastModifiedDate, title, startDate, endDate, location, allday, recurrence }) => ({
    id,
    lastModifiedDate,
    Subject: title,
    ActivityStartDate: new Date(startDate).toISOString(),
    ActivityEndDate: new Date(endDate).toISOString(),
    ActivityUpdateDate: null,
    ActivityFunctionCode: 'APPOINTMENT',
    Location: location,
    AllDayFlag: allday,
    Duration: null,
    RecurEndDate: recurrence?.until ? new Date(recurrence.until).toISOString() : null,
    RecurTypeCode: recurrence?.freq ?? null,
  }));

/** Stores the events of the app's calendar, to be sent to the server. Never rejects. */
export async function sync(): Promise<void> {
  try {
    const appointments = nativeToVk(await fetchEvents(await getVKCal()));
    const records = appointments.map((data) => ({
      id: data.id,
      data,
      lastModifiedDate: data.lastModifiedDate ?? Date.now(),
    }));
    await new services.LocalDataProvider().insertAppointments(records);
    logger().info('calendarUtils : sync() : inserted : ', records.length);
    logGesture(model.UserActionType.ADD_ACTION, Constants.ROUTER_STATE_CALENDAR);
  } catch (error) {
    logger().error('calendarUtils : sync() : ', error);
  }
}
