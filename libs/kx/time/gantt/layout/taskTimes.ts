/*
 * Converts the start and end of a task and of its baseline, overtime and downtime to milliseconds.
 * The overall span covers bar and baseline, and a task that has neither yields undefined, so that
 * the row layout can skip it.
 */
import { toTime } from '../../times.ts';
import type { GanttTaskRecord, TimeSpan } from '../ganttOptions.ts';
import type { TaskTimes } from './layoutObjects.ts';

type Ends = readonly [start: number, end: number];

function getEnds({ start, end }: TimeSpan): Ends | undefined {
  const from = toTime(start);
  const to = toTime(end);
  // A single given time stands for both ends: a span with only an end of 50 becomes 50–50.
  const first = from ?? to;
  return first === undefined ? undefined : [first, to ?? first];
}

const noTimes = [undefined, undefined] as const;

/** Limits the span to the times of the task. */
function clip(
  span: TimeSpan | null | undefined,
  task: Ends | undefined,
): readonly [start: number | undefined, end: number | undefined] {
  // Without a bar, as for a task that only has a baseline, there's nothing to clip to.
  if (!span || !task) return noTimes;
  const [from, to] = [toTime(span.start), toTime(span.end)];
  // For a task at 10–20, a span of 5–15 becomes 10–15. A side that isn't given stays undefined.
  return [
    from === undefined ? undefined : Math.max(from, task[0]),
    to === undefined ? undefined : Math.min(to, task[1]),
  ];
}

/** Undefined for a task without any time. */
export function getTaskTimes(task: GanttTaskRecord): TaskTimes | undefined {
  const taskEnds = getEnds(task);
  const baseline = task.baseline ? getEnds(task.baseline) : undefined;
  const mainEnds = taskEnds ?? baseline;
  if (!mainEnds) return undefined;
  const [overtimeStartTime, overtimeEndTime] = clip(task.overtime, taskEnds);
  const [downtimeStartTime, downtimeEndTime] = clip(task.downtime, taskEnds);
  return {
    startTime: taskEnds?.[0],
    endTime: taskEnds?.[1],
    baselineStartTime: baseline?.[0],
    baselineEndTime: baseline?.[1],
    overtimeStartTime,
    overtimeEndTime,
    downtimeStartTime,
    downtimeEndTime,
    overallStartTime: Math.min(mainEnds[0], baseline?.[0] ?? mainEnds[0]),
    overallEndTime: Math.max(mainEnds[1], baseline?.[1] ?? mainEnds[1]),
  };
}
