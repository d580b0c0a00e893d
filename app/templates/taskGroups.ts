import type { services } from 'vkcore';
import { toLocalIso } from '../shell/formatting/moments.ts';

/** In the order in which they are shown. */
const groups = [
  { name: 'today', flag: 'renderDueToday', holds: (due: string, today: string) => due === today },
  { name: 'past', flag: 'renderDuePast', holds: (due: string, today: string) => due < today },
  { name: 'future', flag: 'renderDueFuture', holds: (due: string, today: string) => due > today },
] as const;

interface Task {
  get(attribute: string): unknown;
}

export interface TaskGroup<Row> {
  readonly name: (typeof groups)[number]['name'];
  readonly tasks: readonly Row[];
  /** False when the home card's setting switches the group off. */
  readonly isShown: boolean;
}

const closed: readonly unknown[] = ['COMPLETE', 'CANCELED'];
const switchedOff: readonly unknown[] = [false, 0, '0', ''];

const dayOf = (value: unknown) => (typeof value === 'string' ? value.split('T', 1)[0] : undefined);

/**
 * The open tasks that are due today, past due and due later; one without a due date is in no group. The rows stay as they
 * are: a due date that was cut to its day there would count as a change, and go to the server with the next save.
 */
export function groupTasks<Row extends Task>(
  rows: readonly Row[],
  setting?: services.HomePageCardSetting,
  now = new Date(),
): readonly TaskGroup<Row>[] {
  const today = dayOf(toLocalIso(now)) ?? '';
  const open = rows.filter((row) => !closed.includes(row.get('StatusCode')));
  return groups.map(({ name, flag, holds }) => ({
    name,
    tasks: open.filter((row) => {
      const due = dayOf(row.get('DueDate'));
      return due && holds(due, today);
    }),
    isShown: !switchedOff.includes(setting?.[flag]),
  }));
}
