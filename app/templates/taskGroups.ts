import type { services } from 'vkcore';
import { toLocalIso } from '../shell/formatting/moments.ts';

/** In display order. */
const groups = [
  { name: 'today', flag: 'renderDueToday', includesDay: (due: string, today: string) => due === today },
  { name: 'past', flag: 'renderDuePast', includesDay: (due: string, today: string) => due < today },
  { name: 'future', flag: 'renderDueFuture', includesDay: (due: string, today: string) => due > today },
] as const;

interface Task {
  get(attribute: string): unknown;
}

export interface TaskGroup<Row> {
  readonly name: (typeof groups)[number]['name'];
  readonly tasks: readonly Row[];
  /** False if the home card's settings turn the group off. */
  readonly isShown: boolean;
}

const closedStatuses: readonly unknown[] = ['COMPLETE', 'CANCELED'];
const switchedOff: readonly unknown[] = [false, 0, '0', ''];

const dayOf = (value: unknown) => (typeof value === 'string' ? value.split('T', 1)[0] : undefined);

const isOpenTask = (row: Task): boolean => !closedStatuses.includes(row.get('StatusCode'));

/**
 * Groups open tasks by their due date: today, past and future. Leaves out tasks without a due date. Must not change the
 * rows: a due date without its time would be sent with the next save.
 */
export function groupTasks<Row extends Task>(
  rows: readonly Row[],
  setting?: services.HomePageCardSetting,
  now = new Date(),
  isOpen: (row: Row) => boolean = isOpenTask,
): readonly TaskGroup<Row>[] {
  const today = dayOf(toLocalIso(now)) ?? '';
  const openTasks = rows.filter(isOpen);
  return groups.map(({ name, flag, includesDay }) => ({
    name,
    tasks: openTasks.filter((row) => {
      const due = dayOf(row.get('DueDate'));
      return due && includesDay(due, today);
    }),
    isShown: !switchedOff.includes(setting?.[flag]),
  }));
}
