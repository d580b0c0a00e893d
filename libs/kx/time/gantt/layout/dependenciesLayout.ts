/*
 * Links dependency records to the layout objects of their tasks. Each usable record becomes one
 * object that is both returned and added to its two tasks. The lists of the tasks are extended,
 * not reset, so a second run over the same tasks would add the links again.
 */
import { compareValues } from '../../../kernel/equality.ts';
import type { Id } from '../../../plx/component/contract.ts';
import type { DependencyType, GanttDependencyRecord } from '../options.ts';
import type { DependencyLayoutObject, TaskLayoutObject } from './layoutObjects.ts';

const types: ReadonlySet<unknown> = new Set<DependencyType>([
  'finishStart',
  'finishFinish',
  'startStart',
  'startFinish',
]);

/** Those between two tasks that are there. It tells the tasks of them. */
export function layOutDependencies(
  records: readonly GanttDependencyRecord[],
  findTask: (id: Id) => TaskLayoutObject | undefined,
): readonly DependencyLayoutObject[] {
  const laidOut: DependencyLayoutObject[] = [];
  for (const [index, data] of records.entries()) {
    const { id, predecessorTaskId: from, successorTaskId: to, type } = data;
    // A record without a type counts as finishStart. Unknown types and links from a task to itself
    // are dropped.
    if (!types.has(type ?? 'finishStart') || compareValues(from, to)) continue;
    const [predecessorTaskObj, successorTaskObj] = [findTask(from), findTask(to)];
    if (!predecessorTaskObj || !successorTaskObj) continue;
    // `index` is the position among the records, with skipped ones counted.
    const dependency = { id, data, index, type: type ?? 'finishStart', predecessorTaskObj, successorTaskObj };
    predecessorTaskObj.successorDepObjs = [...predecessorTaskObj.successorDepObjs, dependency];
    successorTaskObj.predecessorDepObjs = [...successorTaskObj.predecessorDepObjs, dependency];
    laidOut.push(dependency);
  }
  return laidOut;
}
