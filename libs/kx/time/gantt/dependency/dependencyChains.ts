/*
 * Collects whole chains in two walks over the layout objects, one through predecessors and one
 * through successors, which add to the same result sets.
 */
import type { DependencyLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';

export interface Chains {
  readonly tasks: ReadonlySet<TaskLayoutObject>;
  readonly dependencies: ReadonlySet<DependencyLayoutObject>;
}

/** Returns the selected tasks with all their direct and indirect predecessors and successors. */
export function getChains(selected: readonly TaskLayoutObject[]): Chains {
  const tasks = new Set<TaskLayoutObject>();
  const dependencies = new Set<DependencyLayoutObject>();
  const addChains = (
    getNext: (task: TaskLayoutObject) => readonly (readonly [DependencyLayoutObject, TaskLayoutObject])[],
  ) => {
    const seen = new Set(selected);
    // A Set's iteration also visits members added during the loop, so `seen` serves as the queue.
    // Adding a known task changes nothing, which ends cycles.
    for (const task of seen) {
      tasks.add(task);
      for (const [dependency, next] of getNext(task)) {
        dependencies.add(dependency);
        seen.add(next);
      }
    }
  };
  addChains((task) => task.predecessorDepObjs.map((each) => [each, each.predecessorTaskObj]));
  addChains((task) => task.successorDepObjs.map((each) => [each, each.successorTaskObj]));
  return { tasks, dependencies };
}
