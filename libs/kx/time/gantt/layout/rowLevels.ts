import type { TaskDefaults } from '../ganttOptions.ts';
import { LEVEL_GAP, OVERLAY_OFFSET, ROW_PADDING_TOP, STANDALONE_TASK_HEIGHT } from '../ganttStyles.ts';
import type { RowLayoutObject, TaskLayoutObject } from './layoutObjects.ts';

/** One may begin when the other ends, but not two milestones at the same time. */
const isFree = (last: TaskLayoutObject | undefined, task: TaskLayoutObject) =>
  !last ||
  last.barEndTime < task.barStartTime ||
  (last.barEndTime === task.barStartTime && last.barStartTime < task.barEndTime);

/** A progress bar that is higher than its task stands out above it. */
const getOverhang = ({ progressHeight, height }: TaskLayoutObject) => Math.max(0, (progressHeight - height) / 2);

/** Puts each task on the first level that is free when it begins. Expects them sorted by that. */
function toLevels(tasks: readonly TaskLayoutObject[]): readonly (readonly TaskLayoutObject[])[] {
  const levels: TaskLayoutObject[][] = [];
  for (const task of tasks) {
    const level = levels.find((each) => isFree(each.at(-1), task));
    if (level) level.push(task);
    else levels.push([task]);
  }
  return levels;
}

function link(level: readonly TaskLayoutObject[]): void {
  for (const [index, task] of level.entries()) {
    task.previousAdjacentTaskObj = level[index - 1];
    task.nextAdjacentTaskObj = level[index + 1];
  }
}

/** All on one level, where each that begins before the last one ends lies a bit lower. */
function overlay(tasks: readonly TaskLayoutObject[], offset: number): number {
  link(tasks);
  let [end, y, height] = [Number.NEGATIVE_INFINITY, 0, 0];
  for (const task of tasks) {
    task.isOverlay = task.barStartTime < end;
    y = task.isOverlay ? y + offset : 0;
    end = Math.max(end, task.barEndTime);
    task.y = y + getOverhang(task);
    height = Math.max(height, y + task.overallHeight);
  }
  return height;
}

function stack(tasks: readonly TaskLayoutObject[]): number {
  let y = 0;
  for (const level of toLevels(tasks)) {
    link(level);
    const overhang = Math.max(...level.map(getOverhang));
    for (const task of level) task.y = y + overhang;
    y += overhang + Math.max(...level.map((task) => task.overallHeight - getOverhang(task))) + LEVEL_GAP;
  }
  return Math.max(0, y - LEVEL_GAP);
}

/** Finds the places of the tasks, and how high the row is. A given height grows where they would not fit. */
export function placeTasksOfRow(row: RowLayoutObject, defaults: TaskDefaults, givenHeight?: number | null): void {
  const tasks = row.taskObjs;
  const { behavior, offset } = defaults.overlap ?? {};
  const height = behavior === 'overlay' ? overlay(tasks, offset ?? OVERLAY_OFFSET) : stack(tasks);
  const usualHeight = Math.max(height, defaults.height ?? STANDALONE_TASK_HEIGHT) + 2 * ROW_PADDING_TOP;
  row.height = Math.max(givenHeight ?? usualHeight, height);
  const top = row.y + (row.height - height) / 2;
  for (const task of tasks) task.y += top;
}
