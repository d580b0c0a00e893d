import type { Id } from '../../../plx/component/contract.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import type { ViewportChangeKind } from '../../component/timeChart.ts';
import type { GanttLayers } from '../frame/ganttLayers.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttViewport } from '../layout/dataLayoutManager.ts';
import type { RowLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { GanttTask } from '../task/ganttTask.ts';
import { type DropEffect, GanttRow } from './ganttRow.ts';

const DIMMED = 'kx-gantt-dimmed';

/** Draws only the rows and tasks in view. */
export class GanttDatabody {
  readonly #gantt: Gantt;
  readonly #layers: GanttLayers;
  /** Rows that are currently drawn. */
  #rows = new Map<RowLayoutObject, GanttRow>();
  /** Includes tasks that are out of view, since they know whether they're selected. */
  #tasks = new Map<TaskLayoutObject, GanttTask>();

  /** Drawn tasks of all rows, since a task can move from one row to another. */
  #drawnTasks: ReadonlySet<GanttTask> = new Set();
  #highlighted: ReadonlySet<TaskLayoutObject> | undefined;
  /** Previous positions of the rows by id, while new data is animated. */
  #formerTops: KeyMap<Id, number> | undefined;

  constructor(gantt: Gantt, layers: GanttLayers) {
    this.#gantt = gantt;
    this.#layers = layers;
  }

  getTask(taskObj: TaskLayoutObject): GanttTask {
    const existingTask = this.#tasks.get(taskObj);
    const task = existingTask ?? new GanttTask(this.#gantt, taskObj);
    if (!existingTask) this.#tasks.set(taskObj, task);
    return task;
  }

  /** Undefined while the row is out of view. */
  getRow(rowObj: RowLayoutObject): GanttRow | undefined {
    return this.#rows.get(rowObj);
  }

  /** Draws the row even if it's out of view, but without its tasks. It's removed when the view changes. */
  ensureRowInDOM(rowObj: RowLayoutObject): GanttRow {
    const existingRow = this.#rows.get(rowObj);
    if (existingRow) return existingRow;
    const row = new GanttRow(this.#gantt, this.#layers, rowObj);
    this.#rows.set(rowObj, row);
    row.render([], 'refresh');
    return row;
  }

  ensureTaskInDOM(taskObj: TaskLayoutObject): GanttTask {
    const task = this.getTask(taskObj);
    if (task.getNode()) return task;
    this.ensureRowInDOM(taskObj.rowObj).addTask(task);
    this.#drawnTasks = new Set([...this.#drawnTasks, task]);
    return task;
  }

  markDropRow(rowObj: RowLayoutObject | undefined, effect?: DropEffect): void {
    for (const [each, row] of this.#rows) row.showDropEffect(each === rowObj ? effect : undefined);
  }

  /** Dims all other tasks. If undefined, no task is dimmed. */
  highlight(taskObjs: ReadonlySet<TaskLayoutObject> | undefined): void {
    if (taskObjs) this.#layers.databody.addClassName(DIMMED);
    else if (this.#highlighted) this.#layers.databody.removeClassName(DIMMED);
    if (taskObjs || this.#highlighted) {
      for (const task of this.#drawnTasks) task.setHighlighted(taskObjs?.has(task.getLayoutObject()) ?? false);
    }
    this.#highlighted = taskObjs;
  }

  render(viewport: GanttViewport, kind: ViewportChangeKind): void {
    const { minRowInd, maxRowInd, viewStartTime, viewEndTime } = viewport;
    const layout = this.#gantt.getDataLayoutManager();
    const rowsOutOfView = [...this.#rows.keys()].filter(({ index }) => index < minRowInd || index > maxRowInd);
    // Rows that new data pushes out of view stay visible during the animation. They're removed when the view changes.
    const isAnimated = this.#gantt.getAnimationManager().getAnimationMode() === 'dataChange';
    for (const rowObj of isAnimated ? [] : rowsOutOfView) {
      this.#rows.get(rowObj)?.remove();
      this.#rows.delete(rowObj);
    }
    const inView = layout.getRowObjs().slice(minRowInd, maxRowInd + 1);
    const rowsToDraw = isAnimated ? [...inView, ...rowsOutOfView] : inView;
    const tasksOfRows = rowsToDraw.map((rowObj) => {
      const taskObjs = layout.findTaskObjsInView(rowObj, viewStartTime, viewEndTime);
      return taskObjs.map((taskObj) => this.getTask(taskObj));
    });
    const tasks = new Set(tasksOfRows.flat());
    for (const task of this.#drawnTasks) if (!tasks.has(task)) task.remove();
    this.#drawnTasks = tasks;
    for (const [index, rowObj] of rowsToDraw.entries()) {
      const existingRow = this.#rows.get(rowObj);
      const row = existingRow ?? new GanttRow(this.#gantt, this.#layers, rowObj);
      this.#rows.set(rowObj, row);
      const formerY = existingRow ? undefined : this.#formerTops?.get(rowObj.id);
      row.render(tasksOfRows[index] ?? [], existingRow ? kind : 'refresh', formerY);
    }
    this.#formerTops = undefined;
  }

  /** Call this after a new layout. Rows and tasks whose ids still exist stay as they are until they're redrawn. */
  updateLayoutObjects(formerRowObjs: readonly RowLayoutObject[]): void {
    const layout = this.#gantt.getDataLayoutManager();
    const isAnimated = this.#gantt.getAnimationManager().getAnimationMode() === 'dataChange';
    this.#formerTops = isAnimated ? new KeyMap(formerRowObjs.map(({ id, y }) => [id, y])) : undefined;
    const [rows, tasks] = [this.#rows, this.#tasks];
    this.#rows = new Map();
    this.#tasks = new Map();
    for (const [{ id }, task] of tasks) {
      const taskObj = layout.findTaskObj(id);
      if (taskObj && !this.#tasks.has(taskObj)) {
        task.setLayoutObject(taskObj);
        this.#tasks.set(taskObj, task);
      } else {
        task.remove();
      }
    }
    for (const [{ id }, row] of rows) {
      const rowObj = layout.findRowObj(id);
      if (rowObj && !this.#rows.has(rowObj)) {
        row.setLayoutObject(rowObj);
        this.#rows.set(rowObj, row);
      } else {
        row.remove();
      }
    }
  }

  clear(): void {
    for (const row of this.#rows.values()) row.remove();
    for (const task of this.#drawnTasks) task.remove();
    this.#drawnTasks = new Set();
    this.#rows.clear();
    this.#tasks.clear();
  }
}
