/*
 * Computes the times of a task during a drag, without changing the object passed in. A move shifts
 * all times that are set, whereas a drag of one end shifts only that end and stops it at the
 * other.
 */
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import type { TaskTimes } from '../layout/layoutObjects.ts';

/** Returns the new times of a dragged task. A task never ends before it starts. */
export function getDraggedTimes(times: TaskTimes, kind: DragKind, shift: TimeShift): TaskTimes {
  const { startTime: start = times.overallStartTime, endTime: end = times.overallEndTime } = times;
  // Keeps missing times missing, so that a move doesn't give a task a baseline or overtime that it
  // never had.
  const shiftIfSet = (time: number | undefined) => (time === undefined ? undefined : shift(time));
  const { baselineStartTime, baselineEndTime, overtimeStartTime, overtimeEndTime } = times;
  const { downtimeStartTime, downtimeEndTime } = times;
  const unchangedTimes = {
    baselineStartTime,
    baselineEndTime,
    overtimeStartTime,
    overtimeEndTime,
    downtimeStartTime,
    downtimeEndTime,
  };
  if (kind === 'move') {
    return {
      startTime: shiftIfSet(times.startTime),
      endTime: shiftIfSet(times.endTime),
      baselineStartTime: shiftIfSet(baselineStartTime),
      baselineEndTime: shiftIfSet(baselineEndTime),
      overtimeStartTime: shiftIfSet(overtimeStartTime),
      overtimeEndTime: shiftIfSet(overtimeEndTime),
      downtimeStartTime: shiftIfSet(downtimeStartTime),
      downtimeEndTime: shiftIfSet(downtimeEndTime),
      overallStartTime: shift(times.overallStartTime),
      overallEndTime: shift(times.overallEndTime),
    };
  }
  // With a start of 10, an end of 20 and a shift of 15, `Math.min(20, 25)` gives 20: the task
  // shrinks to no length instead of turning round.
  const startTime = kind === 'start' ? Math.min(end, shift(start)) : start;
  const endTime = kind === 'end' ? Math.max(start, shift(end)) : end;
  return { ...unchangedTimes, startTime, endTime, overallStartTime: startTime, overallEndTime: endTime };
}
