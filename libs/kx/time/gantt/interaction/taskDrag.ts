import { Point } from '../../../plx/geom/point.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import { getDraggedItems, type TimeDrag } from '../../interaction/timeDrag.ts';
import type { Gantt } from '../gantt.ts';
import { ROW_PADDING_TOP } from '../ganttStyles.ts';
import type { RowLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { GanttTaskContent } from '../task/ganttTaskContent.ts';
import { GanttTaskLabel } from '../task/ganttTaskLabel.ts';
import { GanttTaskShape } from '../task/ganttTaskShape.ts';
import { getDragContext, getRowContext } from '../task/taskContexts.ts';
import { getTaskText } from '../task/taskTexts.ts';
import { getDraggedTimes } from './dragTimes.ts';

const toIso = (time: number | undefined) => (time === undefined ? undefined : new Date(time).toISOString());

/** Everything drawn for a dragged task, at its original position and at its new one. */
interface Feedback {
  readonly task: GanttTask;
  readonly outline: GanttTaskShape;
  readonly node: Container;
  readonly content: GanttTaskContent;
  readonly label: GanttTaskLabel;
  copy: TaskLayoutObject;
}

/** Tasks that are moved to another time or row, or a task whose start or end is dragged. */
export class TaskDrag implements TimeDrag {
  readonly kind: DragKind;
  readonly #gantt: Gantt;
  readonly #layer: Container;
  readonly #feedbacks: readonly [Feedback, ...Feedback[]];
  /** Outline of the task under the pointer at its place in the new row. */
  readonly #dropOutline: GanttTaskShape;
  #rowObj: RowLayoutObject;
  #shift: TimeShift = (time) => time;
  /**
   * Distance in pixels by which the dragged tasks are drawn below their original position. Undefined if they're drawn
   * at their place in the row.
   */
  #offsetY: number | undefined;
  #showsOriginal = false;

  constructor(gantt: Gantt, task: GanttTask, kind: DragKind) {
    this.#gantt = gantt;
    this.kind = kind;
    this.#rowObj = task.getLayoutObject().rowObj;
    this.#layer = new Container(gantt.getCtx());
    this.#layer.setMouseEnabled(false);
    gantt.getDragLayer().addChild(this.#layer);
    this.#dropOutline = new GanttTaskShape(gantt.getCtx(), getStyleClass('taskDragImage'));
    if (kind === 'move') this.#layer.addChild(this.#dropOutline);
    const [first, ...others] = getDraggedItems(task, gantt.getSelectedTasks());
    this.#feedbacks = [this.#createFeedback(first), ...others.map((each) => this.#createFeedback(each))];
    this.moveBy(this.#shift, this.#rowObj);
  }

  getItem(): GanttTask {
    return this.#feedbacks[0].task;
  }

  /** Returns the task under the pointer with its new times. */
  getTaskObj(): TaskLayoutObject {
    return this.#feedbacks[0].copy;
  }

  getTimes(): { readonly start: number; readonly end: number } {
    const { barStartTime: start, barEndTime: end } = this.getTaskObj();
    return { start, end };
  }

  getLeastDuration(): number {
    return 0;
  }

  getRowObj(): RowLayoutObject {
    return this.#rowObj;
  }

  getCount(): number {
    return this.#feedbacks.length;
  }

  getText(): string {
    return getTaskText(this.#gantt, this.getTaskObj());
  }

  /** Above the middle of the task, or above the end that moves. */
  getTooltipPlace(): Point {
    const { x, y, w } = this.#gantt.getTaskLooks().getBounds(this.getTaskObj());
    const isOnRight = (this.kind === 'end') !== this.#gantt.isRTL();
    return this.#gantt.getStagePoint(new Point(this.kind === 'move' ? x + w / 2 : isOnRight ? x + w : x, y));
  }

  /** Returns a dragged task with its new times. Undefined for other tasks. */
  findCopy(taskObj: TaskLayoutObject): TaskLayoutObject | undefined {
    if (this.#showsOriginal) return undefined;
    return this.#feedbacks.find(({ task }) => task.getLayoutObject() === taskObj)?.copy;
  }

  /**
   * Changes the original times of the tasks by `shift`. `rowObj` is the new row of the task under the pointer. During
   * the drag, the tasks can be drawn elsewhere: `down` pixels below their original position.
   */
  moveBy(shift: TimeShift, rowObj: RowLayoutObject, down?: number): void {
    this.#rowObj = rowObj;
    this.#shift = shift;
    this.#offsetY = down;
    this.#setShown(true);
    const y = down ?? this.#getDistanceToRow(rowObj);
    for (const feedback of this.#feedbacks) {
      const taskObj = feedback.task.getLayoutObject();
      const row = feedback === this.#feedbacks[0] ? rowObj : taskObj.rowObj;
      feedback.copy = taskObj.copyTo(getDraggedTimes(taskObj, this.kind, shift), row, taskObj.y + y);
      this.#draw(feedback);
    }
    this.#renderDependencies();
  }

  showOriginalTimes(): void {
    if (this.#showsOriginal) return;
    this.#setShown(false);
    for (const feedback of this.#feedbacks) feedback.copy = feedback.task.getLayoutObject();
    this.#renderDependencies();
  }

  followData(): boolean {
    const layout = this.#gantt.getDataLayoutManager();
    const rowObj = layout.findRowObj(this.#rowObj.id);
    const tasks = this.#feedbacks.map(({ task }) => task);
    if (!rowObj || !tasks.every((task) => layout.findTaskObj(task.getId()) === task.getLayoutObject())) return false;
    if (!this.#showsOriginal) this.moveBy(this.#shift, rowObj, this.#offsetY);
    return true;
  }

  /** Call this after the length of the content has changed. */
  render(): void {
    for (const feedback of this.#feedbacks) this.#draw(feedback);
  }

  end(): void {
    this.#layer.removeFromParent();
    this.#layer.destroy();
    for (const { task } of this.#feedbacks) task.setHidden(false);
  }

  createEvent(time?: number) {
    const { startTime, endTime, baselineStartTime, baselineEndTime } = this.getTaskObj();
    const [start = '', end = ''] = [toIso(startTime), toIso(endTime)];
    const contexts = this.#feedbacks.map(({ task }) => getDragContext(this.#gantt, task.getLayoutObject()));
    if (this.kind !== 'move') {
      return EventFactory.newGanttResizeEvent(
        contexts,
        toIso(time) ?? (this.kind === 'end' ? end : start),
        start,
        end,
        this.kind,
      );
    }
    return EventFactory.newGanttMoveEvent(contexts, {
      value: toIso(time) ?? start,
      start,
      end,
      baselineStart: toIso(baselineStartTime),
      baselineEnd: toIso(baselineEndTime),
      rowContext: getRowContext(this.#gantt, this.#rowObj),
    });
  }

  /**
   * Returns the vertical distance to the row. A task from another row moves to the top of the new one. At its previous
   * offset, it could extend below the row.
   */
  #getDistanceToRow(rowObj: RowLayoutObject): number {
    const taskObj = this.getItem().getLayoutObject();
    return rowObj === taskObj.rowObj ? 0 : rowObj.y + ROW_PADDING_TOP - taskObj.y;
  }

  #setShown(isShown: boolean): void {
    this.#showsOriginal = !isShown;
    this.#layer.setVisible(isShown);
    for (const { task } of this.#feedbacks) task.setHidden(isShown);
  }

  #renderDependencies(): void {
    this.#gantt.renderDependenciesOf(this.#feedbacks.map(({ task }) => task.getLayoutObject()));
  }

  #createFeedback(task: GanttTask): Feedback {
    const context = this.#gantt.getCtx();
    const outline = new GanttTaskShape(context, getStyleClass('taskDragImage'));
    const node = new Container(context);
    this.#layer.addChild(outline);
    this.#layer.addChild(node);
    const content = new GanttTaskContent(this.#gantt, node);
    const label = new GanttTaskLabel(this.#gantt, node, content);
    return { task, outline, node, content, label, copy: task.getLayoutObject() };
  }

  #draw(feedback: Feedback): void {
    const { task, outline, node, content, label, copy } = feedback;
    const looks = this.#gantt.getTaskLooks();
    const { x, y, w, h } = looks.getBounds(task.getLayoutObject());
    outline.setBoxNumbers([x, y, w, h]);
    if (feedback === this.#feedbacks[0]) {
      const newBounds = looks.getBounds(copy);
      const down = task.getLayoutObject().y + this.#getDistanceToRow(this.#rowObj) - copy.y;
      this.#dropOutline.setBoxNumbers([newBounds.x, newBounds.y + down, newBounds.w, newBounds.h]);
    }
    node.setTranslate(this.#gantt.getX(copy.barStartTime), copy.y);
    content.render(copy);
    content.showEffect('selected');
    label.render(copy);
  }
}
