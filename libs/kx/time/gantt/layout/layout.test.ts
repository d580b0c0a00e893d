/*
 * Checks the computed layout of tasks, rows and dependencies through GanttDataLayoutManager,
 * without drawing anything. Small helpers build a chart from a few records, and the cases compare
 * the resulting layout objects, or the ids found in a view, with numbers worked out by hand. Times
 * are mostly tiny numbers such as 5, since the layout takes plain milliseconds.
 */
import { describe, expect, it } from 'vitest';
import type { GanttDependencyRecord, GanttOptions, GanttRowRecord, GanttTaskRecord } from '../ganttOptions.ts';
import { GanttDataLayoutManager } from './dataLayoutManager.ts';

const HOUR = 3_600_000;

const layOut = (rows: readonly GanttRowRecord[], options: GanttOptions = {}) => {
  const layout = new GanttDataLayoutManager();
  // The spread replaces whole properties: a `baseline` in the options of a case drops the height
  // of 6 given here.
  const taskDefaults = { type: 'auto', height: 24, baseline: { height: 6 }, ...options.taskDefaults } as const;
  // `taskDefaults` and `rows` come after the spread, or the options of a case would undo the
  // merged defaults.
  layout.calcLayout({ ...options, taskDefaults, rows });
  return layout;
};

/**
 * The fallback covers a layout without any row, as rows that have no tasks are left out.
 */
const layOutTasks = (tasks: readonly GanttTaskRecord[], options?: GanttOptions) =>
  layOut([{ id: 'row', tasks }], options).getRowObjs()[0]?.taskObjs ?? [];

describe('tasks', () => {
  // The expected numbers are the start, the end, the overall start and the overall end.
  it.each<[string, GanttTaskRecord, readonly (number | undefined)[]]>([
    ['an end alone is also the start', { end: 5 }, [5, 5, 5, 5]],
    ['a start alone is also the end, even at 0', { start: 0 }, [0, 0, 0, 0]],
    ['a baseline extends the overall times', { start: 3, end: 5, baseline: { start: 1, end: 4 } }, [3, 5, 1, 5]],
    ['a baseline alone provides the overall times', { baseline: { start: 1, end: 4 } }, [undefined, undefined, 1, 4]],
  ])('have these times: %s', (_, task, times) => {
    const [laidOut] = layOutTasks([task]);
    expect([laidOut?.startTime, laidOut?.endTime, laidOut?.overallStartTime, laidOut?.overallEndTime]).toEqual(times);
  });

  it('are omitted without any time', () => {
    // An empty string counts as no time, unlike the 0 above.
    expect(layOutTasks([{ id: 1 }, { id: 2, start: '' }])).toEqual([]);
  });

  it('limit overtime and downtime to their own duration', () => {
    // The task lasts from 2 to 8, so overtime from 0 to 5 is cut to 2 to 5, and downtime from 4 to
    // 9 to 4 to 8.
    const [task] = layOutTasks([{ start: 2, end: 8, overtime: { start: 0, end: 5 }, downtime: { start: 4, end: 9 } }]);
    expect(task).toMatchObject({ overtimeStartTime: 2, overtimeEndTime: 5, downtimeStartTime: 4, downtimeEndTime: 8 });
  });

  // A baseline takes its space from the default height: 24 is split into 16 for the bar, 6 for the
  // baseline and 2 left over. A baseline with a start alone is as high as the bar, and since 16 +
  // 16 exceeds 24, the two overlap. Progress that is higher than its bar raises the overall
  // height.
  it.each<[GanttTaskRecord, object]>([
    [{}, { height: 24, overallHeight: 24 }],
    [{ baseline: { start: 1, end: 2 } }, { height: 16, baselineHeight: 6, overallHeight: 24 }],
    [{ baseline: { start: 1 } }, { height: 16, baselineHeight: 16, overallHeight: 24 }],
    [
      { height: 12, progress: { value: 0.5, height: 20 } },
      { progressHeight: 20, overallHeight: 20 },
    ],
    [
      { height: 12, progress: { value: 0.5, height: '20px' }, baseline: { start: 1, end: 2, height: 4 } },
      { progressHeight: 20, overallHeight: 22 },
    ],
  ])('have the heights that %j requires', (task, heights) => {
    expect(layOutTasks([{ start: 1, end: 9, ...task }])[0]).toMatchObject(heights);
  });

  it('are below each other if they overlap in time', () => {
    // Touching isn't overlapping: c starts at 4, just when a ends, and returns to the first line.
    // Two tasks without duration at the same time do overlap, so the second one at 8 has to move
    // down.
    const tasks = layOutTasks([
      { id: 'a', start: 0, end: 4 },
      { id: 'b', start: 2, end: 6 },
      { id: 'c', start: 4, end: 8 },
      { id: 'milestone', start: 8 },
      { id: 'other', start: 8 },
    ]);
    // Positions are compared with the first task, so the case doesn't depend on the padding of the
    // row.
    const [first = 0] = tasks.map(({ y }) => y);
    expect(tasks.map(({ id, y }) => [id, y > first])).toEqual([
      ['a', false],
      ['b', true],
      ['c', false],
      ['milestone', false],
      ['other', true],
    ]);
    // Adjacent means next on the same line, so b is passed over although it starts earlier.
    expect(tasks[0]?.nextAdjacentTaskObj?.id).toBe('c');
  });

  it.each<[string, readonly GanttTaskRecord[], readonly string[]]>([
    ['three adjacent ones', [{}, {}, {}], ['stackStart', 'stackMiddle', 'stackEnd']],
    ['none with different corners', [{}, { borderRadius: '4px' }, {}], ['stackSolo', 'stackSolo', 'stackSolo']],
    [
      'none across a milestone',
      [{}, {}, { start: 2 * HOUR, end: 2 * HOUR }, {}],
      ['stackStart', 'stackEnd', 'stackSolo', 'stackSolo'],
    ],
  ])('look like one bar: %s', (_, tasks, stacks) => {
    // Tasks without a start are laid end to end, one hour each. A task with its own start doesn't
    // advance the clock, so the one after the milestone starts at two hours as well. It would
    // touch the second task if the milestone weren't between them.
    let time = 0;
    const timedTasks = tasks.map((task) => {
      // Read before the next line moves the clock on to the end of this task.
      const start = time;
      time = task.start === undefined ? time + HOUR : time;
      return { start, end: time, ...task };
    });
    expect(layOutTasks(timedTasks, { taskAggregation: 'on' }).map(({ aggregation }) => aggregation)).toEqual(stacks);
  });
});

describe('rows', () => {
  const tasks = [{ start: 1, end: 2 }];

  it('are below each other, and are found by their position', () => {
    const layout = layOut(
      [{ id: 1, tasks }, { id: 'no tasks' }, { tasks: [{ id: 'first', start: 1 }] }, { id: 3, tasks }],
      {
        gridlines: { horizontal: 'visible' },
        rowDefaults: { height: 30 },
      },
    );
    // Each row takes 30 pixels and 1 for the gridline, hence 0, 31 and 62. The row without tasks
    // uses up neither space nor an index, and the row without an id takes that of its first task.
    expect(layout.getRowObjs().map(({ id, index, y }) => [id, index, y])).toEqual([
      [1, 0, 0],
      ['first', 1, 31],
      [3, 2, 62],
    ]);
    // Both limits are exclusive: the first row ends at 30 and the last one starts at 62, so the
    // middle row remains.
    expect(layout.findRowIndRange(30, 62)).toEqual({ minRowInd: 1, maxRowInd: 1 });
    // Below the content, the range is empty: its minimum is the row count, 3, and its maximum is
    // one less than that.
    expect(layout.findRowIndRange(500, 600)).toEqual({ minRowInd: 3, maxRowInd: 2 });
  });

  it("show their children when they're expanded", () => {
    const rows = [
      { id: 'a', tasks, rows: [{ id: 'a1', tasks, rows: [{ id: 'a11', tasks }] }] },
      { id: 'b', tasks, rows: [] },
      { id: 'c', tasks },
    ];
    const expanded: ReadonlySet<unknown> = new Set(['a']);
    // A minimal key set. Its `add` and `delete` return the same set unchanged, as the layout has
    // to do no more than look keys up.
    const keys = { has: (key: unknown) => expanded.has(key), add: () => keys, delete: () => keys };
    const displayedRows = layOut(rows, { expanded: keys }).getRowObjs();
    // a11 is missing because a1 is collapsed. An empty list of children still gives `false`, while
    // a row without such a list has no expanded state.
    expect(displayedRows.map(({ id, depth, expanded: isOpen, parent }) => [id, depth, isOpen, parent?.id])).toEqual([
      ['a', 0, true, undefined],
      ['a1', 1, false, 'a'],
      ['b', 0, false, undefined],
      ['c', 0, undefined, undefined],
    ]);
  });

  it('include the tasks next to the view, whose labels can reach into it', () => {
    const layout = layOut([{ id: 1, tasks: [1, 3, 5, 7, 9].map((start) => ({ id: start, start, end: start + 1 })) }]);
    const [row] = layout.getRowObjs();
    // Task 5 is in view. Task 3 ends at 4 and task 7 starts at 7, but both are next to task 5.
    // Tasks 1 and 9 are one further away and drop out.
    const inView = row ? layout.findTaskObjsInView(row, 4.5, 5.5) : [];
    expect(inView.map(({ id }) => id)).toEqual([3, 5, 7]);
  });
});

describe('dependencies', () => {
  // One task per row, from 0 to 5, 10 to 15, 20 to 25 and 30 to 35.
  const rows = ['a', 'b', 'c', 'd'].map((id, index) => ({
    id,
    tasks: [{ id, start: index * 10, end: index * 10 + 5 }],
  }));
  const findInView = (dependencies: readonly GanttDependencyRecord[], viewport: object) => {
    const fullViewport = { minRowInd: 0, maxRowInd: 3, viewStartTime: 0, viewEndTime: 50 };
    return layOut(rows, { dependencies })
      .findDependencyObjsInView({ ...fullViewport, ...viewport })
      .map(({ id }) => id);
  };

  it("are omitted if they don't link two tasks", () => {
    const links: readonly (readonly [unknown, unknown])[] = [
      ['a', 'b'],
      ['a', 'a'],
      ['a', 'x'],
      [undefined, 'b'],
    ];
    // The ids are the positions in the list, so the expected 0 is the link from a to b.
    const dependencies = links.map(([from, to], id) => ({ id, predecessorTaskId: from, successorTaskId: to }));
    expect(findInView(dependencies, {})).toEqual([0]);
  });

  it('are in view if they cross it', () => {
    const dependencies = [
      { id: 'above', predecessorTaskId: 'a', successorTaskId: 'b' },
      { id: 'through', predecessorTaskId: 'a', successorTaskId: 'd' },
      { id: 'below', predecessorTaskId: 'd', successorTaskId: 'c' },
    ];
    // The link from a to d has no end in row 2, but its line passes through it.
    expect(findInView(dependencies, { minRowInd: 2, maxRowInd: 2 })).toEqual(['through', 'below']);
    // Without a type, a link runs from the end of one task to the start of the other. From d to c
    // that covers 20 to 35, which includes 31, while the link from a to d covers 5 to 30 and just
    // misses it.
    expect(findInView(dependencies, { viewStartTime: 31 })).toEqual(['below']);
  });
});
