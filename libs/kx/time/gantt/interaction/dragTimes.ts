import type { TaskTimes } from '../layout/layoutObjects.ts';

/** What a drag changes: when a task is, or only when it starts or ends. */
export type DragKind = 'move' | 'start' | 'end';

/** Where a drag takes a time. Days are not all equally long, so that it isn't always the same way. */
export type TimeShift = (time: number) => number;

/** The times of a task once it has been dragged. A task never ends before it starts. */
export function getDraggedTimes(times: TaskTimes, kind: DragKind, shift: TimeShift): TaskTimes {
  const { startTime: start = times.overallStartTime, endTime: end = times.overallEndTime } = times;
  const move = (time: number | undefined) => (time === undefined ? undefined : shift(time));
  const { baselineStartTime, baselineEndTime, overtimeStartTime, overtimeEndTime } = times;
  const { downtimeStartTime, downtimeEndTime } = times;
  const others = {
    baselineStartTime,
    baselineEndTime,
    overtimeStartTime,
    overtimeEndTime,
    downtimeStartTime,
    downtimeEndTime,
  };
  if (kind === 'move') {
    return {
      startTime: move(times.startTime),
      endTime: move(times.endTime),
      baselineStartTime: move(baselineStartTime),
      baselineEndTime: move(baselineEndTime),
      overtimeStartTime: move(overtimeStartTime),
      overtimeEndTime: move(overtimeEndTime),
      downtimeStartTime: move(downtimeStartTime),
      downtimeEndTime: move(downtimeEndTime),
      overallStartTime: shift(times.overallStartTime),
      overallEndTime: shift(times.overallEndTime),
    };
  }
  const startTime = kind === 'start' ? Math.min(end, shift(start)) : start;
  const endTime = kind === 'end' ? Math.max(start, shift(end)) : end;
  return { ...others, startTime, endTime, overallStartTime: startTime, overallEndTime: endTime };
}
