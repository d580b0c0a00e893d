import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { GanttTaskContent } from '../task/ganttTaskContent.ts';
import { GanttTaskLabel } from '../task/ganttTaskLabel.ts';
import { GanttTaskShape } from '../task/ganttTaskShape.ts';
import { getDragContext, getRowContext } from '../task/taskContexts.ts';
import { getDraggedTimes } from './dragTimes.ts';

const toIso = (time: number | undefined) => (time === undefined ? undefined : new Date(time).toISOString());

/** What is seen of a dragged task: where it was, and where it would go. */
interface Feedback {
  readonly task: GanttTask;
  readonly outline: GanttTaskShape;
  readonly node: Container;
  readonly content: GanttTaskContent;
  readonly label: GanttTaskLabel;
  copy: TaskLayoutObject;
}

/** Tasks on their way to another time or row, or a task of which the user drags an end. Ends with `end`. */
export class TaskDrag {
  readonly kind: DragKind;
  readonly #gantt: Gantt;
  readonly #layer: Container;
  readonly #feedbacks: readonly Feedback[];
  #rowObj: RowLayoutObject;

  /** The other selected tasks go along with a selected one. */
  constructor(gantt: Gantt, task: GanttTask, kind: DragKind) {
    this.#gantt = gantt;
    this.kind = kind;
    this.#rowObj = task.getLayoutObject().rowObj;
    this.#layer = new Container(gantt.getCtx());
    this.#layer.setMouseEnabled(false);
    gantt.getDragLayer().addChild(this.#layer);
    const others = task.isSelected() ? gantt.getSelectedTasks().filter((other) => other !== task) : [];
    this.#feedbacks = [task, ...others].map((each) => this.#createFeedback(each));
    this.moveBy((time) => time, 0, this.#rowObj);
  }

  /** Where the task under the pointer would be. */
  getTaskObj(): TaskLayoutObject {
    const [first] = this.#feedbacks;
    if (!first) throw new Error('A drag needs a task');
    return first.copy;
  }

  getRowObj(): RowLayoutObject {
    return this.#rowObj;
  }

  getCount(): number {
    return this.#feedbacks.length;
  }

  /** Where a dragged task would be. Undefined for the others. */
  findCopy(taskObj: TaskLayoutObject): TaskLayoutObject | undefined {
    return this.#feedbacks.find(({ task }) => task.getLayoutObject() === taskObj)?.copy;
  }

  /** From where the tasks were, along the time and down by pixels. The row is that into which the task under the pointer would go. */
  moveBy(shift: TimeShift, y: number, rowObj: RowLayoutObject): void {
    this.#rowObj = rowObj;
    for (const feedback of this.#feedbacks) {
      const taskObj = feedback.task.getLayoutObject();
      const row = feedback === this.#feedbacks[0] ? rowObj : taskObj.rowObj;
      feedback.copy = taskObj.copyTo(getDraggedTimes(taskObj, this.kind, shift), row, taskObj.y + y);
      this.#draw(feedback);
    }
    this.#gantt.renderDependenciesOf(this.#feedbacks.map(({ task }) => task.getLayoutObject()));
  }

  /** After the data have changed. Returns whether the tasks, and the row into which they would go, are still there. */
  followLayout(): boolean {
    const layout = this.#gantt.getDataLayoutManager();
    const rowObj = layout.findRowObj(this.#rowObj.id);
    this.#rowObj = rowObj ?? this.#rowObj;
    const tasks = this.#feedbacks.map(({ task }) => task);
    return rowObj !== undefined && tasks.every((task) => layout.findTaskObj(task.getId()) === task.getLayoutObject());
  }

  /** For another length of the content. */
  render(): void {
    for (const feedback of this.#feedbacks) this.#draw(feedback);
  }

  end(): void {
    this.#layer.removeFromParent();
    this.#layer.destroy();
    for (const { task } of this.#feedbacks) task.setHidden(false);
  }

  /** What applications hear when the user drops the tasks. `time` is that of the pointer. */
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

  #createFeedback(task: GanttTask): Feedback {
    const context = this.#gantt.getCtx();
    const outline = new GanttTaskShape(context, getStyleClass('taskDragImage'));
    const node = new Container(context);
    this.#layer.addChild(outline);
    this.#layer.addChild(node);
    const content = new GanttTaskContent(this.#gantt, node);
    task.setHidden(true);
    const label = new GanttTaskLabel(this.#gantt, node, content);
    return { task, outline, node, content, label, copy: task.getLayoutObject() };
  }

  #draw({ task, outline, node, content, label, copy }: Feedback): void {
    const looks = this.#gantt.getTaskLooks();
    const { x, y, w, h } = looks.getBounds(task.getLayoutObject());
    outline.setBoxNumbers([x, y, w, h]);
    node.setTranslate(this.#gantt.getX(copy.barStartTime), copy.y);
    content.render(copy);
    content.showEffect('selected');
    label.render(copy);
  }
}
