/*
 * Lets the arrow keys drive a TaskDrag on top of a shared keyboard drag. Up and down are handled
 * here; other keys go to the base class, with `getDirection` telling which arrow means later. A
 * new row is passed to `show`, which redraws the task and then scrolls to it.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { DragKind } from '../../interaction/dragKind.ts';
import { KeyboardDrag } from '../../interaction/keyboardDrag.ts';
import type { Gantt } from '../gantt.ts';
import { ROW_PADDING_TOP } from '../ganttStyles.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { TaskDrag } from './taskDrag.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;

/** Left and right move tasks in time, up and down move them to other rows. */
export class TaskKeyboardDrag extends KeyboardDrag<Gantt, TaskDrag> {
  constructor(gantt: Gantt, task: GanttTask, kind: DragKind) {
    super(gantt, new TaskDrag(gantt, task, kind));
  }

  override handleKey(event: ToolkitKeyboardEvent): boolean {
    const { keyCode } = event;
    if (keyCode !== UP_ARROW && keyCode !== DOWN_ARROW) return super.handleKey(event);
    const { kind } = this.drag;
    // Beyond the first or last row this is undefined. The key still counts as handled then.
    const row = this.component.getDataLayoutManager().getRowObjs()[
      this.drag.getRowObj().index + (keyCode === UP_ARROW ? -1 : 1)
    ];
    if (row && kind === 'move') this.show(row);
    return true;
  }

  protected override getDirection(keyCode: number): 'next' | 'previous' | undefined {
    const [forwardKey, backKey] = this.component.isRTL() ? [LEFT_ARROW, RIGHT_ARROW] : [RIGHT_ARROW, LEFT_ARROW];
    if (keyCode === forwardKey) return 'next';
    return keyCode === backKey ? 'previous' : undefined;
  }

  /**
   * Scrolls to the end that moves, or to the whole task. Applications are notified of the new viewport when the drag
   * ends.
   */
  protected override show(row = this.drag.getRowObj()): void {
    const { component, drag } = this;
    // Has to come before the bounds are read, because it replaces the copy that `getTaskObj`
    // returns.
    drag.moveBy(this.shift, row);
    const { x, y, w, h } = component.getTaskLooks().getBounds(drag.getTaskObj());
    const isOnRight = (drag.kind === 'end') !== component.isRTL();
    // With x = 100 and w = 40, a dragged end gives a box without width at 140, or at 100 from
    // right to left. The length of the bar thus has no influence on where the view scrolls.
    const box = drag.kind === 'move' ? new Rectangle(x, y, w, h) : new Rectangle(isOnRight ? x + w : x, y, 0, h);
    component.scrollIntoView(box, ROW_PADDING_TOP);
  }
}
