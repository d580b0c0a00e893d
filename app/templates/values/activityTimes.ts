import { toLocalIso, toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../record.ts';

const readMoment = (value: unknown) => (typeof value === 'string' && value ? toMoment(value) : undefined);
const dayOf = (moment: Date) => toLocalIso(moment).slice(0, 10);

/** Whether a task is overdue. It's due until the end of the day. */
export function isOverdue({ DueDate }: Values, now = new Date()): boolean {
  const due = readMoment(DueDate);
  return due !== undefined && dayOf(due) < dayOf(now);
}

export function isAhead({ ActivityStartDate }: Values, now = new Date()): boolean {
  const start = readMoment(ActivityStartDate);
  return start !== undefined && start >= now;
}
