import { compareValues } from '../../../kernel/equality.ts';
import type { Id } from '../../../plx/component/contract.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { dependencyEnds } from '../dependency/dependencyEnds.ts';
import type { DependencyType, GanttDependencyRecord, GanttOptions } from '../ganttOptions.ts';
import type { DependencyLayoutObject, RowLayoutObject, TaskLayoutObject } from './layoutObjects.ts';
import { layOutRows } from './rowsLayout.ts';

const types: ReadonlySet<unknown> = new Set<DependencyType>([
  'finishStart',
  'finishFinish',
  'startStart',
  'startFinish',
]);

/** Skips dependencies that don't link two existing tasks. Adds the others to their tasks. */
function layOutDependencies(
  records: readonly GanttDependencyRecord[],
  findTask: (id: Id) => TaskLayoutObject | undefined,
): readonly DependencyLayoutObject[] {
  const dependencies: DependencyLayoutObject[] = [];
  for (const [index, data] of records.entries()) {
    const { id, predecessorTaskId: from, successorTaskId: to, type } = data;
    if (!types.has(type ?? 'finishStart') || compareValues(from, to)) continue;
    const [predecessorTaskObj, successorTaskObj] = [findTask(from), findTask(to)];
    if (!predecessorTaskObj || !successorTaskObj) continue;
    const dependency = { id, data, index, type: type ?? 'finishStart', predecessorTaskObj, successorTaskObj };
    predecessorTaskObj.successorDepObjs = [...predecessorTaskObj.successorDepObjs, dependency];
    successorTaskObj.predecessorDepObjs = [...successorTaskObj.predecessorDepObjs, dependency];
    dependencies.push(dependency);
  }
  return dependencies;
}

/** Visible part of a gantt. */
export interface GanttViewport {
  readonly minRowInd: number;
  readonly maxRowInd: number;
  readonly viewStartTime: number;
  readonly viewEndTime: number;
}

const doOverlap = (start: number, end: number, otherStart: number, otherEnd: number) =>
  start <= otherEnd && end >= otherStart;

const getAnchor = (task: TaskLayoutObject, side: 'start' | 'end') =>
  side === 'start' ? task.barStartTime : task.barEndTime;

/** Stores the positions of rows, tasks and dependencies, and finds those in a part of the chart. */
export class GanttDataLayoutManager {
  #rowObjs: readonly RowLayoutObject[] = [];
  #dependencyObjs: readonly DependencyLayoutObject[] = [];
  #tasksById: KeyMap<Id, TaskLayoutObject> | undefined;
  #rowsById: KeyMap<Id, RowLayoutObject> | undefined;

  calcLayout(options: GanttOptions): void {
    this.clear();
    this.#rowObjs = layOutRows(options);
    const { dependencies } = options;
    if (dependencies?.length) this.#dependencyObjs = layOutDependencies(dependencies, (id) => this.findTaskObj(id));
  }

  clear(): void {
    this.#rowObjs = [];
    this.#dependencyObjs = [];
    this.#tasksById = undefined;
    this.#rowsById = undefined;
  }

  /** From top to bottom. */
  getRowObjs(): readonly RowLayoutObject[] {
    return this.#rowObjs;
  }

  getDependencyObjs(): readonly DependencyLayoutObject[] {
    return this.#dependencyObjs;
  }

  getContentHeight(): number {
    const last = this.#rowObjs.at(-1);
    return last ? last.y + last.height : 0;
  }

  findTaskObj(id: Id): TaskLayoutObject | undefined {
    this.#tasksById ??= new KeyMap(this.#rowObjs.flatMap(({ taskObjs }) => taskObjs.map((task) => [task.id, task])));
    return this.#tasksById.get(id);
  }

  findRowObj(id: Id): RowLayoutObject | undefined {
    this.#rowsById ??= new KeyMap(this.#rowObjs.map((row) => [row.id, row]));
    return this.#rowsById.get(id);
  }

  /**
   * Returns the indices of the rows that overlap the vertical section. If there are none, `maxRowInd` is less than
   * `minRowInd`.
   */
  findRowIndRange(yMin: number, yMax: number): Pick<GanttViewport, 'minRowInd' | 'maxRowInd'> {
    const minRowInd = this.#countRows(({ y, height }) => y + height <= yMin);
    return { minRowInd, maxRowInd: this.#countRows(({ y }) => y < yMax) - 1 };
  }

  /**
   * Returns the visible tasks of a row, and the ones next to them: their labels can reach into the view, and the arrow
   * keys lead to them.
   */
  findTaskObjsInView(row: RowLayoutObject, viewStart: number, viewEnd: number): readonly TaskLayoutObject[] {
    const isInView = (task: TaskLayoutObject | undefined) =>
      task !== undefined && doOverlap(task.overallStartTime, task.overallEndTime, viewStart, viewEnd);
    return row.taskObjs.filter((task) => {
      if (isInView(task)) return true;
      const { previousAdjacentTaskObj: previous, nextAdjacentTaskObj: next } = task;
      if (task.overallEndTime < viewStart) return !next || next.overallEndTime >= viewStart;
      return !previous || previous.overallStartTime <= viewEnd;
    });
  }

  /** Returns the tasks whose bars overlap the box. Its horizontal limits are times. */
  getTaskObjsInBBox(yMin: number, yMax: number, startTime: number, endTime: number): readonly TaskLayoutObject[] {
    const { minRowInd, maxRowInd } = this.findRowIndRange(yMin, yMax);
    return this.#rowObjs
      .slice(minRowInd, maxRowInd + 1)
      .flatMap(({ taskObjs }) =>
        taskObjs.filter(
          (task) =>
            doOverlap(task.overallStartTime, task.overallEndTime, startTime, endTime) &&
            doOverlap(task.y, task.y + task.height, yMin, yMax),
        ),
      );
  }

  /** Returns the dependencies whose lines can cross the view. */
  findDependencyObjsInView(viewport: GanttViewport): readonly DependencyLayoutObject[] {
    const { minRowInd, maxRowInd, viewStartTime, viewEndTime } = viewport;
    return this.#dependencyObjs.filter(({ predecessorTaskObj: from, successorTaskObj: to, type }) => {
      const [one, other] = [from.rowObj.index, to.rowObj.index];
      if (Math.max(one, other) < minRowInd || Math.min(one, other) > maxRowInd) return false;
      const [fromSide, toSide] = dependencyEnds[type];
      const times = [getAnchor(from, fromSide), getAnchor(to, toSide)];
      return doOverlap(Math.min(...times), Math.max(...times), viewStartTime, viewEndTime);
    });
  }

  /** Expects the matching rows to come before all others. */
  #countRows(isBefore: (row: RowLayoutObject) => boolean): number {
    let [low, high] = [0, this.#rowObjs.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      const row = this.#rowObjs[middle];
      if (row && isBefore(row)) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}
