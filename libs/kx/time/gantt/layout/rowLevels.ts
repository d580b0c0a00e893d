import type { TaskDefaults } from '../ganttOptions.ts';
import { LEVEL_GAP, OVERLAY_OFFSET, ROW_PADDING_TOP, STANDALONE_TASK_HEIGHT } from '../ganttStyles.ts';
import type { RowLayoutObject, TaskLayoutObject } from './layoutObjects.ts';

/** A task may start when the previous one ends, but two milestones can't share the same time. */
const hasRoomFor = (last: TaskLayoutObject | undefined, task: TaskLayoutObject) =>
  !last ||
  last.barEndTime < task.barStartTime ||
  (last.barEndTime === task.barStartTime && last.barStartTime < task.barEndTime);

/** Height by which a progress bar extends above its task. */
const getOverhang = ({ progressHeight, height }: TaskLayoutObject) => Math.max(0, (progressHeight - height) / 2);

/** Puts each task on the first level that is free when it starts. Expects tasks sorted by start. */
function toLevels(tasks: readonly TaskLayoutObject[]): readonly (readonly TaskLayoutObject[])[] {
  const levels: TaskLayoutObject[][] = [];
  for (const task of tasks) {
    const level = levels.find((each) => hasRoomFor(each.at(-1), task));
    if (level) level.push(task);
    else levels.push([task]);
  }
  return levels;
}

function linkNeighbors(level: readonly TaskLayoutObject[]): void {
  for (const [index, task] of level.entries()) {
    task.previousAdjacentTaskObj = level[index - 1];
    task.nextAdjacentTaskObj = level[index + 1];
  }
}

/** Puts all tasks on one level. A task that starts before the previous ones end is placed slightly below them. */
function overlay(tasks: readonly TaskLayoutObject[], offset: number): number {
  linkNeighbors(tasks);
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
    linkNeighbors(level);
    const overhang = Math.max(...level.map(getOverhang));
    for (const task of level) task.y = y + overhang;
    y += overhang + Math.max(...level.map((task) => task.overallHeight - getOverhang(task))) + LEVEL_GAP;
  }
  return Math.max(0, y - LEVEL_GAP);
}

/** Sets the positions of the tasks and the height of the row. A given height grows if the tasks don't fit. */
export function placeTasksOfRow(row: RowLayoutObject, defaults: TaskDefaults, givenHeight?: number | null): void {
  const tasks = row.taskObjs;
  const { behavior, offset } = defaults.overlap ?? {};
  const height = behavior === 'overlay' ? overlay(tasks, offset ?? OVERLAY_OFFSET) : stack(tasks);
  const defaultHeight = Math.max(height, defaults.height ?? STANDALONE_TASK_HEIGHT) + 2 * ROW_PADDING_TOP;
  row.height = Math.max(givenHeight ?? defaultHeight, height);
  const top = row.y + (row.height - height) / 2;
  for (const task of tasks) task.y += top;
}
