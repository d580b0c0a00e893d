/*
 * Decides what gets the keyboard focus next, starting from a task, a row label or a dependency
 * line. Arrows and brackets are first converted to reading direction, then the target is looked up
 * among the layout objects, and the gantt turns it into something that can be focused. Where the
 * lookup finds nothing, the current element is returned, so the focus stays. Two pieces of state
 * link the calls: the last task, to which a row label leads back, and `keyboardFocusTask` on a
 * line, which determines the lines that Up and Down go through.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import { TimeComponentKeyboardHandler } from '../../component/timeComponentKeyboardHandler.ts';
import type { GanttDependencyLine } from '../dependency/ganttDependencyLine.ts';
import type { Gantt } from '../gantt.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import type { GanttRowLabelContent } from '../rows/ganttRowLabelContent.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import type { GanttEventManager } from './ganttEventManager.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, OPEN_ANGLED_BRACKET, CLOSE_ANGLED_BRACKET } =
  ToolkitKeyboardEvent;

/** Distance between the two tasks of a line, in rows and days. */
const getDistance = (one: TaskLayoutObject, other: TaskLayoutObject) =>
  Math.hypot(one.rowObj.index - other.rowObj.index, (one.barStartTime - other.barStartTime) / 86_400_000);

/** Moves the focus from task to task by the arrow keys, and along dependencies by Alt with "<" and ">". */
export class GanttDependencyNavigation extends TimeComponentKeyboardHandler<GanttEventManager> {
  readonly #gantt: Gantt;
  /** Task to which the focus returns from a row label. */
  #lastTask: GanttTask | undefined;

  constructor(eventManager: GanttEventManager, gantt: Gantt) {
    super(eventManager);
    this.#gantt = gantt;
  }

  override isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    const isBracket = event.keyCode === OPEN_ANGLED_BRACKET || event.keyCode === CLOSE_ANGLED_BRACKET;
    // Brackets count only together with Alt. Without this addition, they would depend on what the
    // base class accepts.
    return super.isNavigationEvent(event) || (event.altKey && isBracket);
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    return super.isSelectionEvent(event) && !event.altKey;
  }

  getNextOfTask(task: GanttTask, event: BaseEvent): Peer | undefined {
    // Remembered before any early return, so that Alt with the right arrow finds the way back from
    // a row label however this call ends.
    this.#lastTask = task;
    if (!(event instanceof ToolkitKeyboardEvent) || this.isMultiSelectEvent(event)) return task;
    const key = this.#toReadingDirection(event.keyCode);
    const taskObj = task.getLayoutObject();
    if (event.altKey && (key === OPEN_ANGLED_BRACKET || key === CLOSE_ANGLED_BRACKET)) {
      return this.#getNearestLine(task, key === OPEN_ANGLED_BRACKET) ?? task;
    }
    if (event.altKey && key === LEFT_ARROW) return this.#gantt.getRowLabel(taskObj.rowObj) ?? task;
    const next = this.#getNeighbour(taskObj, key);
    return next ? this.#gantt.showTask(next) : task;
  }

  getNextOfRowLabel(label: GanttRowLabelContent, event: BaseEvent): Peer {
    if (!(event instanceof ToolkitKeyboardEvent)) return label;
    const key = this.#toReadingDirection(event.keyCode);
    const rowObj = label.getLayoutObject();
    if (event.altKey && key === RIGHT_ARROW) {
      const lastTaskObj = this.#lastTask?.getLayoutObject();
      // The remembered task counts only if it belongs to this label's row. After Up or Down has
      // led to another label, the first reachable task of that row is used instead.
      const task = lastTaskObj?.rowObj === rowObj ? lastTaskObj : this.#gantt.getReachableTaskObjs(rowObj)[0];
      return task ? this.#gantt.showTask(task) : label;
    }
    // Other keys give step 0 and thus the label's own row. Above the first row and below the last,
    // the lookup gives undefined and the focus stays.
    const step = key === UP_ARROW ? -1 : key === DOWN_ARROW ? 1 : 0;
    const next = this.#gantt.getDataLayoutManager().getRowObjs()[rowObj.index + step];
    return (next && this.#gantt.getRowLabel(next)) ?? label;
  }

  /**
   * Left and right lead to the line's tasks. Up and down lead to other lines of the task from which the user has come.
   */
  getNextOfLine(line: GanttDependencyLine, event: BaseEvent): Peer {
    if (!(event instanceof ToolkitKeyboardEvent)) return line;
    const { predecessorTaskObj, successorTaskObj } = line.getLayoutObject();
    const key = this.#toReadingDirection(event.keyCode);
    if (key === RIGHT_ARROW || key === LEFT_ARROW) {
      const end = key === RIGHT_ARROW ? successorTaskObj : predecessorTaskObj;
      return this.#gantt.isReachable(end) ? this.#gantt.showTask(end) : line;
    }
    // A line without a remembered task is treated as if the user had come from its predecessor.
    const task = line.keyboardFocusTask ?? this.#gantt.getTask(predecessorTaskObj);
    const isFromPredecessor = task.getLayoutObject() === predecessorTaskObj;
    const { predecessorDepObjs, successorDepObjs } = task.getLayoutObject();
    // Copied before sorting, since `sort` would reorder the layout object's own list. The order is
    // that of the far ends from top to bottom.
    const lines = [...(isFromPredecessor ? successorDepObjs : predecessorDepObjs)].sort((one, other) =>
      isFromPredecessor
        ? one.successorTaskObj.y - other.successorTaskObj.y
        : one.predecessorTaskObj.y - other.predecessorTaskObj.y,
    );
    // With far ends at 10, 40 and 70 and the focus on the line to 40, Up gives the line to 10 and
    // any other key the one to 70.
    const next = lines[lines.indexOf(line.getLayoutObject()) + (key === UP_ARROW ? -1 : 1)];
    if (!next) return line;
    const nextLine = this.#gantt.showDependency(next);
    // Passes the task on, so that the next Up or Down stays among the lines of the same task.
    nextLine.keyboardFocusTask = task;
    return nextLine;
  }

  /** Converts arrows and brackets to their meaning in left-to-right layouts. */
  #toReadingDirection(keyCode: number): number {
    if (!this.#gantt.isRTL()) return keyCode;
    const mirrored = new Map([
      [LEFT_ARROW, RIGHT_ARROW],
      [RIGHT_ARROW, LEFT_ARROW],
      [OPEN_ANGLED_BRACKET, CLOSE_ANGLED_BRACKET],
      [CLOSE_ANGLED_BRACKET, OPEN_ANGLED_BRACKET],
    ]);
    return mirrored.get(keyCode) ?? keyCode;
  }

  #getNearestLine(task: GanttTask, isToPredecessors: boolean): GanttDependencyLine | undefined {
    const taskObj = task.getLayoutObject();
    const lines = isToPredecessors ? taskObj.predecessorDepObjs : taskObj.successorDepObjs;
    const getFarEnd = (each: (typeof lines)[number]) =>
      isToPredecessors ? each.predecessorTaskObj : each.successorTaskObj;
    // A task 3 rows and 4 days away has distance 5, so it comes before one in the same row 6 days
    // away. Without lines, `nearest` is undefined.
    const [nearest] = [...lines].sort(
      (one, other) => getDistance(taskObj, getFarEnd(one)) - getDistance(taskObj, getFarEnd(other)),
    );
    const line = nearest && this.#gantt.showDependency(nearest);
    if (line) line.keyboardFocusTask = task;
    return line;
  }

  /** Left and right continue across rows. Up and down lead to the first task of the next row with tasks. */
  #getNeighbour(task: TaskLayoutObject, key: number): TaskLayoutObject | undefined {
    const { index } = task.rowObj;
    const taskObjs = this.#gantt.getReachableTaskObjs(task.rowObj);
    const position = taskObjs.indexOf(task);
    // Before the first task of a row, the focus continues at the last task of the closest earlier
    // row that has any.
    if (key === LEFT_ARROW) return taskObjs[position - 1] ?? this.#findRowWithTasks(index, -1)?.at(-1);
    if (key === RIGHT_ARROW) return taskObjs[position + 1] ?? this.#findRowWithTasks(index, 1)?.[0];
    return this.#findRowWithTasks(index, key === UP_ARROW ? -1 : 1)?.[0];
  }

  #findRowWithTasks(index: number, step: -1 | 1): readonly TaskLayoutObject[] | undefined {
    const rows = this.#gantt.getDataLayoutManager().getRowObjs();
    // Skips rows without reachable tasks: from row 2, with rows 3 and 4 empty, step 1 leads to row
    // 5. The loop ends past either end of the list, where `rows[at]` is undefined.
    for (let at = index + step; rows[at]; at += step) {
      const row = rows[at];
      const taskObjs = row ? this.#gantt.getReachableTaskObjs(row) : [];
      if (taskObjs.length > 0) return taskObjs;
    }
    return undefined;
  }
}
