import { toLocalIso, toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../record.ts';
import { readWholeDays } from './activityDates.ts';

const readMoment = (value: unknown) => (typeof value === 'string' && value ? toMoment(value) : undefined);
const dayOf = (moment: Date) => toLocalIso(moment).slice(0, 10);

/** Whether a task is overdue. It's due until the end of the day. */
export function isOverdue({ DueDate }: Values, now = new Date()): boolean {
  const due = readMoment(DueDate);
  return due !== undefined && dayOf(due) < dayOf(now);
}

export function isAhead(appointment: Values, now = new Date()): boolean {
  const start = readMoment(readWholeDays('appointments', appointment).ActivityStartDate);
  return start !== undefined && start >= now;
}

/** Whether an appointment has ended. An all-day one ends when its last day is over for the user. */
export function isOver(appointment: Values, now = new Date()): boolean {
  const end = readMoment(readWholeDays('appointments', appointment).ActivityEndDate);
  return end === undefined || end <= now;
}
