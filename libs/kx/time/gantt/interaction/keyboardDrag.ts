import { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import { isValidScaleName, VALID_SCALES } from '../../scales.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import type { DragKind, TimeShift } from './dragTimes.ts';
import { TaskDrag } from './taskDrag.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, PAGE_UP, PAGE_DOWN, M } = ToolkitKeyboardEvent;
const [S, E] = [83, 69];

/** A drag by the arrows. Page up and page down make its steps longer and shorter. */
export class KeyboardDrag {
  readonly drag: TaskDrag;
  readonly #gantt: Gantt;
  readonly #task: GanttTask;
  /** Of the scales, from seconds to years. */
  #step: number;
  #shift: TimeShift = (time) => time;

  constructor(gantt: Gantt, task: GanttTask, kind: DragKind) {
    this.#gantt = gantt;
    this.#task = task;
    this.drag = new TaskDrag(gantt, task, kind);
    const scale = gantt.getTimeAxis().getScale();
    this.#step = VALID_SCALES.indexOf(isValidScaleName(scale) ? scale : 'days');
  }

  /** What a key begins to drag. */
  static getKind({ keyCode, ctrlKey, altKey }: ToolkitKeyboardEvent): DragKind | undefined {
    if (keyCode === M && ctrlKey) return 'move';
    if (keyCode === S && altKey) return 'start';
    return keyCode === E && altKey ? 'end' : undefined;
  }

  /** Returns whether the key means anything to it. */
  handleKey({ keyCode }: ToolkitKeyboardEvent): boolean {
    const forward = this.#gantt.isRTL() ? LEFT_ARROW : RIGHT_ARROW;
    if (keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW) this.#stepTime(keyCode === forward ? 'next' : 'previous');
    else if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) this.#stepRow(keyCode === UP_ARROW ? -1 : 1);
    else if (keyCode === PAGE_UP || keyCode === PAGE_DOWN) {
      const step = this.#step + (keyCode === PAGE_UP ? 1 : -1);
      this.#step = Math.max(0, Math.min(VALID_SCALES.length - 1, step));
    } else return false;
    return true;
  }

  /** As far as the task stays in the chart, and doesn't end before it starts. */
  #stepTime(direction: 'next' | 'previous'): void {
    const gantt = this.#gantt;
    const { kind } = this.drag;
    const { barStartTime: start, barEndTime: end } = this.drag.getTaskObj();
    const scale = VALID_SCALES[this.#step] ?? 'days';
    const step: TimeShift = (time) => gantt.getTimeAxis().getAdjacentDate(time, scale, direction).getTime();
    const [nextStart, nextEnd] = [kind === 'end' ? start : step(start), kind === 'start' ? end : step(end)];
    // A task that is moved may stand out of the chart, but not lie beside it.
    const isInside = (kind === 'start' ? nextStart : nextEnd) >= gantt.getStartTime();
    const last = kind === 'end' ? nextEnd : nextStart;
    if (!isInside || nextStart > nextEnd || last > gantt.getEndTime()) return;
    const before = this.#shift;
    this.#shift = (time) => step(before(time));
    this.#show(this.drag.getRowObj());
  }

  #stepRow(step: -1 | 1): void {
    const row = this.#gantt.getDataLayoutManager().getRowObjs()[this.drag.getRowObj().index + step];
    if (row && this.drag.kind === 'move') this.#show(row);
  }

  #show(row: ReturnType<TaskDrag['getRowObj']>): void {
    this.drag.moveBy(this.#shift, row.y - this.#task.getLayoutObject().rowObj.y, row);
    this.#gantt.scrollTaskIntoView(this.drag.getTaskObj());
  }
}
