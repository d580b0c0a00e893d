import type { DependencyType } from '../ganttOptions.ts';
import type { DependencyLayoutObject } from '../layout/layoutObjects.ts';

type TaskEnd = 'start' | 'end';

/** End of the predecessor at which a line starts, and end of the successor at which it arrives. */
export const dependencyEnds: Readonly<Record<DependencyType, readonly [from: TaskEnd, to: TaskEnd]>> = {
  finishStart: ['end', 'start'],
  finishFinish: ['end', 'end'],
  startStart: ['start', 'start'],
  startFinish: ['start', 'end'],
};

export type DependencyConflict = 'none' | 'predecessor' | 'successor' | 'both';

/**
 * Returns the tasks at which this line would cover other lines: the predecessor if another line arrives where this line
 * leaves, and the successor if another line leaves where this line arrives.
 */
export function getConflict({
  type,
  predecessorTaskObj,
  successorTaskObj,
}: Pick<DependencyLayoutObject, 'type' | 'predecessorTaskObj' | 'successorTaskObj'>): DependencyConflict {
  const [from, to] = dependencyEnds[type];
  const isAtPredecessor = predecessorTaskObj.predecessorDepObjs.some((other) => dependencyEnds[other.type][1] === from);
  const isAtSuccessor = successorTaskObj.successorDepObjs.some((other) => dependencyEnds[other.type][0] === to);
  if (isAtPredecessor) return isAtSuccessor ? 'both' : 'predecessor';
  return isAtSuccessor ? 'successor' : 'none';
}
