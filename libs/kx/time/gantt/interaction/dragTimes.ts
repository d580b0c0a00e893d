import type { TaskTimes } from '../layout/layoutObjects.ts';

/** What a drag changes: when a task is, or only when it starts or ends. */
export type DragKind = 'move' | 'start' | 'end';

const shift = (time: number | undefined, by: number) => (time === undefined ? undefined : time + by);

/** The times of a task once the drag has changed them by so many milliseconds. A task never ends before it starts. */
export function getDraggedTimes(times: TaskTimes, kind: DragKind, by: number): TaskTimes {
  const { startTime: start = times.overallStartTime, endTime: end = times.overallEndTime } = times;
  if (kind !== 'move') {
    const startTime = kind === 'start' ? Math.min(end, start + by) : start;
    const endTime = kind === 'end' ? Math.max(start, end + by) : end;
    return { ...pick(times), startTime, endTime, overallStartTime: startTime, overallEndTime: endTime };
  }
  return {
    startTime: shift(times.startTime, by),
    endTime: shift(times.endTime, by),
    baselineStartTime: shift(times.baselineStartTime, by),
    baselineEndTime: shift(times.baselineEndTime, by),
    overtimeStartTime: shift(times.overtimeStartTime, by),
    overtimeEndTime: shift(times.overtimeEndTime, by),
    downtimeStartTime: shift(times.downtimeStartTime, by),
    downtimeEndTime: shift(times.downtimeEndTime, by),
    overallStartTime: times.overallStartTime + by,
    overallEndTime: times.overallEndTime + by,
  };
}

/** The others stay as they are. */
const pick = ({
  baselineStartTime,
  baselineEndTime,
  overtimeStartTime,
  overtimeEndTime,
  downtimeStartTime,
  downtimeEndTime,
}: TaskTimes) => ({
  baselineStartTime,
  baselineEndTime,
  overtimeStartTime,
  overtimeEndTime,
  downtimeStartTime,
  downtimeEndTime,
});
