import type { model } from 'vkcore';
import { toMoment } from '../../../shell/formatting/moments.ts';
import { listAppointments } from '../../../templates/occurrences.ts';
import { readWholeDays } from '../../../templates/values/activityDates.ts';

const toTime = (value: unknown) => (typeof value === 'string' && value ? toMoment(value).getTime() : Number.NaN);

const readTimes = (row: model.Row) => {
  const { ActivityStartDate, ActivityEndDate } = readWholeDays('appointments', row.currentValues);
  return { row, start: toTime(ActivityStartDate), end: toTime(ActivityEndDate) };
};

/**
 * Returns the first appointment that isn't over yet, nor completed, canceled or declined. One that lasts all day, such
 * as a fair, doesn't hide today's meetings. The server sorts and selects all-day appointments by UTC, so in the user's
 * time zone they may be over, or begin later than others. Cached appointments may also be over.
 */
export function findNextAppointment(rows: readonly model.Row[], now = new Date()): model.Row | undefined {
  const appointments = listAppointments(rows)
    .filter((row) => !['CANCELED', 'COMPLETE'].includes(String(row.get('StatusCode'))))
    .filter((row) => row.get('ResponseCode') !== 'REJECT')
    .map(readTimes)
    .filter(({ end }) => !(end < now.getTime()))
    .toSorted((one, other) => one.start - other.start || 0);
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate()).getTime();
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime();
  // All-day appointments end in the last second of the day.
  const lastsAllDay = ({ start, end }: ReturnType<typeof readTimes>) => start <= today && end >= tomorrow - 1000;
  const meeting = appointments.find((each) => each.start < tomorrow && !lastsAllDay(each));
  return (meeting ?? appointments[0])?.row;
}
