/*
 * Calculates the pixel heights of a task's bar, baseline and progress bar, and the overall height
 * that they take up together. The milestone checks feed into this: a milestone has no progress
 * bar, and a milestone baseline shares vertical space with the task instead of lying below it.
 */
import type { GanttTaskRecord, TaskDefaults } from '../ganttOptions.ts';
import {
  ACTUAL_TASK_HEIGHT,
  BASELINE_MARGIN_TOP,
  BASELINE_TASK_HEIGHT,
  getSizeInPixels,
  MILESTONE_BASELINE_Y_OFFSET,
  STANDALONE_TASK_HEIGHT,
} from '../ganttStyles.ts';
import type { TaskHeights, TaskTimes } from './layoutObjects.ts';

type Times = Pick<TaskTimes, 'startTime' | 'endTime' | 'baselineStartTime' | 'baselineEndTime'>;

/**
 * Two undefined times are equal too, but don't make a milestone.
 */
const isSingleTime = (start: number | undefined, end: number | undefined) => start !== undefined && start === end;

export function isMilestone(task: GanttTaskRecord, times: Times, defaults: TaskDefaults): boolean {
  const type = task.type ?? defaults.type;
  return type === 'milestone' || (type === 'auto' && isSingleTime(times.startTime, times.endTime));
}

export function isMilestoneBaseline(task: GanttTaskRecord, times: Times, defaults: TaskDefaults): boolean {
  const type = task.type ?? defaults.type;
  const { baselineStartTime: start, baselineEndTime: end } = times;
  return start !== undefined && (type === 'milestone' || (type === 'auto' && isSingleTime(start, end)));
}

/** Bars with a baseline are thinner, unless the options set their height. */
export function getTaskHeights(task: GanttTaskRecord, times: Times, defaults: TaskDefaults): TaskHeights {
  const hasBaseline = times.baselineStartTime !== undefined;
  const hasMilestoneBaseline = isMilestoneBaseline(task, times, defaults);
  const defaultHeight = defaults.height ?? STANDALONE_TASK_HEIGHT;
  const defaultBaselineHeight = defaults.baseline?.height ?? BASELINE_TASK_HEIGHT;

  // A default that equals the standard height is treated as if it weren't set, so the bar still
  // gets thinner above a baseline.
  const isStandardHeight = defaultHeight === STANDALONE_TASK_HEIGHT;
  const height = task.height ?? (hasBaseline && isStandardHeight ? ACTUAL_TASK_HEIGHT : defaultHeight);
  const isStandardDiamond = hasMilestoneBaseline && defaultBaselineHeight === BASELINE_TASK_HEIGHT;
  const ownBaselineHeight = task.baseline?.height ?? (isStandardDiamond ? ACTUAL_TASK_HEIGHT : defaultBaselineHeight);
  const baselineHeight = hasBaseline ? ownBaselineHeight : 0;

  const baselineSpace = baselineHeight > 0 ? BASELINE_MARGIN_TOP + baselineHeight : 0;
  // The diamond of a baseline is shifted down and overlaps the task, so the taller of the two
  // counts. Otherwise the heights add up.
  const overall = hasMilestoneBaseline
    ? MILESTONE_BASELINE_Y_OFFSET + Math.max(baselineHeight, height)
    : height + baselineSpace;
  const hasProgress = typeof task.progress?.value === 'number' && !isMilestone(task, times, defaults);
  const progressOption = task.progress?.height ?? defaults.progress?.height ?? '100%';
  const progressHeight = hasProgress ? getSizeInPixels(progressOption, height) : 0;
  // The progress bar is centered on the task, so half of the excess is above it. With a height of
  // 10, a progress height of 16 and an overall of 18, the overhang is 3 and the overall height 21.
  const overhang = Math.max(0, (progressHeight - height) / 2);
  return {
    height,
    baselineHeight,
    progressHeight,
    overallHeight: Math.max(progressHeight, overhang + overall),
  };
}
