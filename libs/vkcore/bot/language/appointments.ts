import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { BotLimits } from '../contract/vocabulary.ts';

export const APPOINTMENT_NEXT_CURRENT_KEY = 'appointmentNextCurrent';
export const NEXT_APPOINTMENT = 'nextAppointment';
export const CURRENT_APPOINTMENT = 'currentAppointment';
export const LAST_APPOINTMENT = 'lastAppointment';
const NEXT_TASK = 'nextTask';

interface TimedAppointment {
  readonly row: Row;
  readonly start: number;
  readonly end: number;
}

/** Returns the appointments with a time of day, in their original order. */
function getTimedAppointments(rows: readonly Row[]): readonly TimedAppointment[] {
  return rows.flatMap((row) => {
    const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) =>
      Date.parse(String(row.get(name) ?? '')),
    );
    const hasTime = row.get('AllDayFlag') !== true && start !== undefined && end !== undefined && start <= end;
    return hasTime ? [{ row, start, end }] : [];
  });
}

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Returns the next appointment and those that begin at the same time. Includes current ones that are less than half
 * over.
 */
export function processNextAppointment(rows: readonly Row[], now = Date.now()): Row[] {
  const results: Row[] = [];
  const appointments = getTimedAppointments(rows);
  for (const [index, { row, start, end }] of appointments.entries()) {
    if (now > start && now < end) {
      const middle = start + Math.floor((end - start) / 2000) * 1000;
      if (now >= middle) continue;
      info('There is an ongoing appointment within the grace period.Adding that as a result.');
      results.push(row);
    } else if (now <= start) {
      results.push(row);
      const next = appointments[index + 1];
      if (next && (next.start > start || next.start === end)) {
        info('Breaking out of the loop so Adding that as a result.');
        break;
      }
    }
  }
  return results;
}

export const processCurrentAppointment = (rows: readonly Row[], now = Date.now()): Row[] =>
  getTimedAppointments(rows).flatMap(({ row, start, end }) => (start <= now && end > now ? [row] : []));

/** Returns the requested ones of some appointments or tasks, which must be in the order of their times. */
export function handleAppointmentResults(
  key: string | undefined,
  rows: readonly Row[],
  isSingular = false,
): readonly Row[] {
  if (key === NEXT_APPOINTMENT) {
    info('Processing next appointment');
    return processNextAppointment(rows);
  }
  if (key === CURRENT_APPOINTMENT) {
    info('Processing current appointment');
    return processCurrentAppointment(rows);
  }
  // Tasks have no time, so several can be next.
  if (key === NEXT_TASK) return rows.filter((row) => row.get('DueDate') === rows[0]?.get('DueDate'));
  // "My past visits" are the latest ones, and "my last visit" is a single one.
  return key === LAST_APPOINTMENT ? rows.slice(0, isSingular ? 1 : BotLimits.BOT_YELT_FETCH_LIMIT) : [];
}
