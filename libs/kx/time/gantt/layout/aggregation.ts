import type { TaskAggregation, TaskLayoutObject } from './layoutObjects.ts';

/** Whether two tasks, one right after the other, are as good as one bar. */
function areTouching(one: TaskLayoutObject | undefined, other: TaskLayoutObject | undefined): boolean {
  if (!one || !other || one.endTime === undefined || one.endTime !== other.startTime) return false;
  if (one.startTime === one.endTime || other.startTime === other.endTime) return false;
  return one.height === other.height && one.data.borderRadius === other.data.borderRadius;
}

function getAggregation(hasBefore: boolean, hasAfter: boolean): TaskAggregation {
  if (hasBefore) return hasAfter ? 'stackMiddle' : 'stackEnd';
  return hasAfter ? 'stackStart' : 'stackSolo';
}

/** Tells tasks that touch each other which end of the common bar they are. */
export function aggregateTasks(tasks: readonly TaskLayoutObject[]): void {
  for (const [index, task] of tasks.entries()) {
    const before = areTouching(tasks[index - 1], task);
    task.aggregation = getAggregation(before, areTouching(task, tasks[index + 1]));
  }
}
