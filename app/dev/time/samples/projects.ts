import type { GanttDependencyRecord, GanttRowRecord, GanttTaskRecord } from 'kxs/kxgantt-toolkit';

const DAY = 86_400_000;
const works = ['Survey', 'Drawings', 'Permit', 'Foundation', 'Delivery', 'Assembly', 'Wiring', 'Test run', 'Handover'];
const customers = ['Aldermoor', 'Brightwater', 'Castellan', 'Dunmere', 'Eastfold', 'Farrowgate', 'Greenhalgh'];

export interface Projects {
  readonly start: number;
  readonly end: number;
  readonly rows: readonly GanttRowRecord[];
  readonly dependencies: readonly GanttDependencyRecord[];
}

/** Many projects of a few years, each with its works one after the other. Always the same. */
export function createProjects(rowCount: number, tasksPerRow: number, dependencyCount: number): Projects {
  const start = new Date(2026, 0, 1).getTime();
  let end = start;
  const rows = Array.from({ length: rowCount }, (_, row): GanttRowRecord => {
    let at = start + ((row * 5) % 23) * DAY;
    const tasks = Array.from({ length: tasksPerRow }, (_, index): GanttTaskRecord => {
      const isMilestone = index % 7 === 6;
      const from = at;
      const to = from + (isMilestone ? 0 : (2 + ((row + index * 3) % 9)) * DAY);
      at = to + (1 + ((row + index) % 4)) * DAY;
      end = Math.max(end, at);
      return { id: `${row}.${index}`, label: works[(row + index) % works.length], start: from, end: to };
    });
    return { id: row, label: `${customers[row % customers.length]} ${row + 1}`, tasks };
  });
  const dependencies = Array.from({ length: dependencyCount }, (_, index): GanttDependencyRecord => {
    const row = index % rowCount;
    const task = Math.floor(index / rowCount) % (tasksPerRow - 1);
    const isAcross = index % 3 === 0 && row + 1 < rowCount;
    return {
      id: index,
      predecessorTaskId: `${row}.${task}`,
      successorTaskId: `${isAcross ? row + 1 : row}.${task + 1}`,
    };
  });
  return { start, end, rows, dependencies };
}
