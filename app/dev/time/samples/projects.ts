/** A task as a data provider returns it to a Gantt chart. */
export interface ProjectTask {
  readonly taskId: string;
  /**
   * Optional, since a task may have no label, like the last one of the custom colors below.
   */
  readonly label?: string;
  readonly start: number;
  /**
   * Equal to the start for a milestone.
   */
  readonly end: number;
  /**
   * Lets tasks carry further chart properties, such as progress or baseline. They are typed as
   * unknown, so the compiler doesn't check their shape.
   */
  readonly [field: string]: unknown;
}

export interface Project {
  readonly id: string;
  readonly label: string;
  readonly tasks: readonly ProjectTask[];
}

export interface Dependency {
  readonly id: string;
  /**
   * Refers to a task by its id alone, without its row. Task ids must therefore be unique across
   * all rows, not just within one.
   */
  readonly predecessorTaskId: string;
  readonly successorTaskId: string;
}

export interface Projects {
  readonly start: number;
  readonly end: number;
  readonly rows: readonly Project[];
  readonly dependencies: readonly Dependency[];
}

/**
 * Milliseconds in 24 hours. Where clocks change during the year, adding days this way moves later
 * dates off local midnight by an hour.
 */
const DAY = 86_400_000;
const taskNames = [
  'Survey',
  'Drawings',
  'Permit',
  'Foundation',
  'Delivery',
  'Assembly',
  'Wiring',
  'Test run',
  'Handover',
];
const customers = ['Aldermoor', 'Brightwater', 'Castellan', 'Dunmere', 'Eastfold', 'Farrowgate', 'Greenhalgh'];

/** Creates projects with successive tasks and dependencies between them. The result only depends on the arguments. */
export function createProjects(rowCount: number, tasksPerRow: number, dependencyCount: number): Projects {
  // Local midnight on 1 January, as months count from 0. The timestamps therefore depend on the
  // time zone.
  const start = new Date(2026, 0, 1).getTime();
  // Raised while the rows are created, so it's final only after that. Without rows or tasks it
  // stays equal to the start.
  let end = start;
  const rows = Array.from({ length: rowCount }, (_, row): Project => {
    // Staggers the rows by 0 to 22 days: row 1 starts after 5 days, row 4 after 20 and row 5 after
    // 2, because 25 % 23 is 2.
    let nextStart = start + ((row * 5) % 23) * DAY;
    const tasks = Array.from({ length: tasksPerRow }, (_item, index): ProjectTask => {
      // Makes every seventh task a milestone, at the indexes 6, 13 and so on.
      const isMilestone = index % 7 === 6;
      const from = nextStart;
      // Other tasks last 2 to 10 days. Task 2 of row 1 gets 2 + (1 + 6) % 9, which is 9 days.
      const to = from + (isMilestone ? 0 : (2 + ((row + index * 3) % 9)) * DAY);
      // Leaves 1 to 4 days before the next task, so tasks of the same row never overlap.
      nextStart = to + (1 + ((row + index) % 4)) * DAY;
      // Includes the gap after the last task, which leaves some free time at the end of the chart.
      end = Math.max(end, nextStart);
      return {
        taskId: `${row}.${index}`,
        label: taskNames[(row + index) % taskNames.length] ?? '',
        start: from,
        end: to,
      };
    });
    // Customers repeat after seven rows, but the number keeps the labels distinct: row 7 is
    // "Aldermoor 8".
    return { id: `${row}`, label: `${customers[row % customers.length]} ${row + 1}`, tasks };
  });
  const dependencies = Array.from({ length: dependencyCount }, (_, index): Dependency => {
    // Goes through all rows before it moves on to the next task. With 3 rows, index 7 gives row 1
    // and task 2, if there are enough tasks. This needs at least one row.
    const row = index % rowCount;
    // The last task is left out as a predecessor, so that task + 1 exists. Rows need at least two
    // tasks here, as a remainder of division by 0 is NaN.
    const task = Math.floor(index / rowCount) % (tasksPerRow - 1);
    // Every third dependency leads to the next row. The last row has none below it, so its
    // dependencies stay within the row.
    const linksToNextRow = index % 3 === 0 && row + 1 < rowCount;
    const predecessorTaskId = `${row}.${task}`;
    return { id: `${index}`, predecessorTaskId, successorTaskId: `${linksToNextRow ? row + 1 : row}.${task + 1}` };
  });
  return { start, end, rows, dependencies };
}

/**
 * Local time in March 2026, as month 2 is March: day(8) is midnight at the start of 8 March.
 * Calling it twice with the same date gives the equal start and end of a milestone.
 */
const day = (date: number, hour = 0) => new Date(2026, 2, date, hour).getTime();

/** One row for each appearance that tasks can have. */
export const states: Projects = {
  start: day(1),
  end: day(22),
  rows: [
    {
      id: 'plain',
      label: 'Plain',
      tasks: [
        { taskId: 'bar', label: 'Site visit', start: day(2), end: day(5) },
        { taskId: 'milestone', label: 'Signed', start: day(8), end: day(8) },
      ],
    },
    {
      id: 'progress',
      label: 'Progress',
      tasks: [
        { taskId: 'half', label: 'Installation', start: day(2), end: day(7), progress: { value: 0.6 } },
        { taskId: 'full', label: 'Test', start: day(9), end: day(12), progress: { value: 1 } },
      ],
    },
    {
      id: 'baseline',
      label: 'Baseline',
      tasks: [
        { taskId: 'late', label: 'Late', start: day(3), end: day(6), baseline: { start: day(2), end: day(5) } },
        { taskId: 'lateMilestone', label: 'Postponed', start: day(10), end: day(10), baseline: { start: day(9) } },
      ],
    },
    {
      id: 'summary',
      label: 'Summary',
      tasks: [{ taskId: 'summary', label: 'Phase one', type: 'summary', start: day(2), end: day(9) }],
    },
    {
      id: 'overlap',
      label: 'At the same time',
      tasks: [
        { taskId: 'one', label: 'Wiring', start: day(2), end: day(6) },
        { taskId: 'other', label: 'Painting', start: day(4), end: day(9) },
      ],
    },
    {
      id: 'marks',
      label: 'Overtime and downtime',
      tasks: [
        {
          taskId: 'marks',
          label: 'Repair',
          start: day(2),
          end: day(8),
          overtime: { start: day(7), end: day(8) },
          downtime: { start: day(4), end: day(6) },
          attribute: { rendered: 'on' },
        },
      ],
    },
    {
      id: 'colour',
      label: 'Custom colors',
      tasks: [
        { taskId: 'green', label: 'Won', start: day(2), end: day(5), svgStyle: { fill: 'var(--series-5)' } },
        {
          taskId: 'pink',
          label: 'A name that’s too long for its bar',
          start: day(6),
          end: day(8),
          progress: { value: 0.3 },
          svgStyle: { fill: 'var(--series-1)' },
        },
        { taskId: 'next', start: day(9), end: day(11) },
      ],
    },
  ],
  dependencies: [
    { id: '1', predecessorTaskId: 'bar', successorTaskId: 'milestone' },
    { id: '2', predecessorTaskId: 'bar', successorTaskId: 'full' },
    { id: '3', predecessorTaskId: 'late', successorTaskId: 'other' },
    { id: '4', predecessorTaskId: 'milestone', successorTaskId: 'lateMilestone' },
  ],
};

/** One row for each way in which tasks and labels can share the space of a row. */
export const sharedRows: Projects = {
  start: day(1),
  end: day(14),
  rows: [
    {
      id: 'over',
      label: 'Overlapping',
      tasks: [
        { taskId: 'over1', label: 'Survey', start: day(2), end: day(6) },
        { taskId: 'over2', label: 'Drawings', start: day(4), end: day(8) },
        { taskId: 'over3', label: 'Permit', start: day(6), end: day(10) },
      ],
    },
    {
      id: 'inside',
      label: 'Labels inside',
      tasks: [
        { taskId: 'inside1', label: 'Start', labelPosition: 'innerStart', start: day(2), end: day(5) },
        { taskId: 'inside2', label: 'Center', labelPosition: 'innerCenter', start: day(5), end: day(8) },
        { taskId: 'inside3', label: 'End', labelPosition: 'innerEnd', start: day(8), end: day(11) },
      ],
    },
    {
      id: 'progress',
      label: 'Labels by progress',
      tasks: (['progressStart', 'progress', 'oProgress'] as const).map((labelPosition, index) => ({
        taskId: labelPosition,
        label: 'Wiring',
        labelPosition,
        progress: { value: 0.6 },
        start: day(2 + 3 * index),
        end: day(5 + 3 * index),
      })),
    },
    {
      id: 'beside',
      label: 'Labels beside',
      tasks: [
        { taskId: 'beside1', label: 'Before', labelPosition: 'start', start: day(4), end: day(6) },
        { taskId: 'beside2', label: 'Urgent', labelStyle: { fontWeight: 'bold' }, start: day(9), end: day(9) },
      ],
    },
  ],
  dependencies: [],
};
