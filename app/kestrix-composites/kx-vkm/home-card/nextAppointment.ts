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
 * Returns the first appointment that isn't over yet, nor canceled or declined. The server sorts and selects all-day
 * appointments by UTC, so in the user's time zone they may be over, or begin later than others. Cached appointments may
 * also be over.
 */
export const findNextAppointment = (rows: readonly model.Row[], now = new Date()): model.Row | undefined =>
  listAppointments(rows)
    .filter((row) => row.get('StatusCode') !== 'CANCELED' && row.get('ResponseCode') !== 'REJECT')
    .map(readTimes)
    .filter(({ end }) => !(end < now.getTime()))
    .toSorted((one, other) => one.start - other.start || 0)[0]?.row;
