/*
 * Turns arrow keys into changes of one TaskDrag. Left and right step the task's times along the
 * time axis, up and down pick a neighbouring row, and other keys go to the DragStep, which also
 * supplies the scale of a step. Accepted time steps pile up in one shift function.
 */
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import { DragStep } from '../../interaction/dragStep.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { TaskDrag } from './taskDrag.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;

/** A drag by the arrows. */
export class KeyboardDrag {
  readonly drag: TaskDrag;
  readonly #gantt: Gantt;
  readonly #task: GanttTask;
  readonly #step: DragStep;
  #shift: TimeShift = (time) => time;

  constructor(gantt: Gantt, task: GanttTask, kind: DragKind) {
    this.#gantt = gantt;
    this.#task = task;
    this.drag = new TaskDrag(gantt, task, kind);
    this.#step = new DragStep(gantt.getTimeAxis().getScale());
  }

  /** Returns whether the key means anything to it. */
  handleKey(event: ToolkitKeyboardEvent): boolean {
    const { keyCode } = event;
    // In a right-to-left chart the left arrow leads to later times.
    const forward = this.#gantt.isRTL() ? LEFT_ARROW : RIGHT_ARROW;
    if (keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW) this.#stepTime(keyCode === forward ? 'next' : 'previous');
    else if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) this.#stepRow(keyCode === UP_ARROW ? -1 : 1);
    else return this.#step.handleKey(event);
    return true;
  }

  /** As far as the task stays in the chart, and doesn't end before it starts. */
  #stepTime(direction: 'next' | 'previous'): void {
    const gantt = this.#gantt;
    const { kind } = this.drag;
    const { barStartTime: start, barEndTime: end } = this.drag.getTaskObj();
    const scale = this.#step.getScale();
    const step: TimeShift = (time) => gantt.getTimeAxis().getAdjacentDate(time, scale, direction).getTime();
    // The end that isn't dragged keeps its time, while a move steps both.
    const [nextStart, nextEnd] = [kind === 'end' ? start : step(start), kind === 'start' ? end : step(end)];
    // A task that is moved may stand out of the chart, but not lie beside it.
    const isInside = (kind === 'start' ? nextStart : nextEnd) >= gantt.getStartTime();
    const last = kind === 'end' ? nextEnd : nextStart;
    // A refused step leaves `#shift` as it was, so the next key starts from the last accepted
    // times.
    if (!isInside || nextStart > nextEnd || last > gantt.getEndTime()) return;
    // The shift is applied to the original times, so it has to contain the earlier steps too. The
    // constant is needed: a closure that read `this.#shift` when called would call itself without
    // end.
    const before = this.#shift;
    this.#shift = (time) => step(before(time));
    this.#show(this.drag.getRowObj());
  }

  #stepRow(step: -1 | 1): void {
    // Above the first row or below the last one, the index finds nothing and the key has no
    // effect.
    const row = this.#gantt.getDataLayoutManager().getRowObjs()[this.drag.getRowObj().index + step];
    if (row && this.drag.kind === 'move') this.#show(row);
  }

  #show(row: ReturnType<TaskDrag['getRowObj']>): void {
    this.drag.moveBy(this.#shift, row.y - this.#task.getLayoutObject().rowObj.y, row);
    this.#gantt.scrollTaskIntoView(this.drag.getTaskObj());
  }
}
