/*
 * Turns row records into a flat, top-to-bottom list of row layout objects whose tasks are already
 * placed. `layOutRows` walks the hierarchy depth-first: for each row it creates the task objects,
 * lets `placeTasksOfRow` set their positions and the row's height, then advances a running `y` at
 * which the next row starts. Children are visited only below an expanded row, so collapsed ones
 * get no layout object. Aggregation is optional and runs last for each row.
 */
import type { Id } from '../../../plx/component/contract.ts';
import type { ChildRows, ExpandedKeys, GanttOptions, GanttRowRecord } from '../ganttOptions.ts';
import { HORIZONTAL_GRIDLINE_WIDTH } from '../ganttStyles.ts';
import { type RowLayoutObject, type TaskAggregation, TaskLayoutObject } from './layoutObjects.ts';
import { placeTasksOfRow } from './rowLevels.ts';
import { getTaskHeights } from './taskHeights.ts';
import { getTaskTimes } from './taskTimes.ts';

/** Whether two consecutive tasks can look like one bar. */
function areTouching(one: TaskLayoutObject | undefined, other: TaskLayoutObject | undefined): boolean {
  // Checking `endTime` for undefined matters: two tasks that only have baselines would otherwise
  // match, because both times are undefined.
  if (!one || !other || one.endTime === undefined || one.endTime !== other.startTime) return false;
  // A task without duration has no side that could continue a bar.
  if (one.startTime === one.endTime || other.startTime === other.endTime) return false;
  return one.height === other.height && one.data.borderRadius === other.data.borderRadius;
}

function getAggregation(hasBefore: boolean, hasAfter: boolean): TaskAggregation {
  if (hasBefore) return hasAfter ? 'stackMiddle' : 'stackEnd';
  return hasAfter ? 'stackStart' : 'stackSolo';
}

/** Sets the position of each task in the bar that it forms with its neighbors. */
function aggregateTasks(tasks: readonly TaskLayoutObject[]): void {
  // With spans 0–5, 5–9 and 12–15 of equal height and radius, the results are `stackStart`,
  // `stackEnd` and `stackSolo`.
  for (const [index, task] of tasks.entries()) {
    const touchesPrevious = areTouching(tasks[index - 1], task);
    task.aggregation = getAggregation(touchesPrevious, areTouching(task, tasks[index + 1]));
  }
}

type LayoutOptions = Pick<
  GanttOptions,
  'expanded' | 'gridlines' | 'rowData' | 'rowDefaults' | 'rows' | 'taskAggregation' | 'taskData' | 'taskDefaults'
>;

interface HierarchyPlace {
  readonly depth: number;
  readonly parent: RowLayoutObject | undefined;
}

const getRowId = ({ id, tasks }: GanttRowRecord): Id => id ?? tasks?.[0]?.id;

/**
 * Returns the key of a row in `expanded`. If the application provides tasks instead of rows, it's the key of the task,
 * not its `rowId`.
 */
export function getExpansionKey(row: GanttRowRecord, { rowData, taskData }: LayoutOptions): Id {
  return taskData && !rowData ? (row.tasks?.[0]?.id ?? row.id) : getRowId(row);
}

/** Undefined if there are no children. */
function isExpanded(
  row: GanttRowRecord,
  key: Id,
  expanded: ExpandedKeys | undefined,
  provider: ChildRows | null | undefined,
): boolean | undefined {
  // Inline rows take precedence over the provider. Even an empty `rows` array makes the row
  // collapsible instead of childless.
  if (row.rows) return expanded?.has(key) ?? false;
  const children = provider?.getChildDataProvider?.(key);
  // Children known only to the provider are reported as collapsed, whatever `expanded` says, since
  // there are no `rows` to show yet.
  return children && children.isEmpty() !== 'yes' ? false : undefined;
}

/** Whether rows can be expanded. */
export function isHierarchy({ rows, rowData, taskData }: LayoutOptions): boolean {
  return !!(rowData ?? taskData)?.getChildDataProvider || (rows ?? []).some((row) => row.rows);
}

function createTasks(rowObj: RowLayoutObject, { taskDefaults = {} }: LayoutOptions): readonly TaskLayoutObject[] {
  const tasks: TaskLayoutObject[] = [];
  for (const data of rowObj.data.tasks ?? []) {
    const times = getTaskTimes(data);
    if (!times) continue;
    tasks.push(new TaskLayoutObject(data, rowObj, times, getTaskHeights(data, times, taskDefaults)));
  }
  // Both ways of placing tasks in a row rely on this order. The sort is stable, so tasks with
  // equal starts keep the order of the data.
  return tasks.sort((one, other) => one.barStartTime - other.barStartTime);
}

/** Returns the displayed rows from top to bottom. Rows without a list of tasks are omitted. */
export function layOutRows(options: LayoutOptions): readonly RowLayoutObject[] {
  const { expanded, gridlines, rowData, taskData, taskDefaults = {}, rowDefaults, taskAggregation } = options;
  const provider = rowData ?? taskData;
  const gap = gridlines?.horizontal === 'visible' ? HORIZONTAL_GRIDLINE_WIDTH : 0;
  const rowObjs: RowLayoutObject[] = [];
  let y = 0;
  const addRows = (rows: readonly GanttRowRecord[], { depth, parent }: HierarchyPlace) => {
    for (const data of rows) {
      const id = getRowId(data);
      const isOpen = isExpanded(data, getExpansionKey(data, options), expanded, provider);
      let row = parent;
      // A row without `tasks` takes no space, but its children can still appear. Their `parent` is
      // then the closest displayed ancestor, while `depth` counts the omitted level too.
      if (data.tasks) {
        // The row has to exist before its tasks, which refer to it. Its `y` must be final here
        // because `placeTasksOfRow` adds it to each task; the height of 0 is a placeholder until
        // then.
        row = { id, data, index: rowObjs.length, y, height: 0, taskObjs: [], depth, expanded: isOpen, parent };
        row.taskObjs.push(...createTasks(row, options));
        placeTasksOfRow(row, taskDefaults, rowDefaults?.height);
        if (taskAggregation === 'on') aggregateTasks(row.taskObjs);
        y += row.height + gap;
        rowObjs.push(row);
      }
      if (isOpen) addRows(data.rows ?? [], { depth: depth + 1, parent: row });
    }
  };
  addRows(options.rows ?? [], { depth: 0, parent: undefined });
  return rowObjs;
}
