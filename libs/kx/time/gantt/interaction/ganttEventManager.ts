import type { Id, Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { MarqueeEvent, MarqueeHandler } from '../../../plx/input/pointer/marqueeHandler.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import { DragEventManager } from '../../interaction/dragEventManager.ts';
import type { DragKind } from '../../interaction/dragKind.ts';
import { getDraggedItems } from '../../interaction/timeDrag.ts';
import { ganttDnd } from '../dndNames.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject } from '../layout/layoutObjects.ts';
import { getExpansionKey } from '../layout/rowsLayout.ts';
import type { DropEffect } from '../rows/ganttRow.ts';
import { GanttRowLabelContent } from '../rows/ganttRowLabelContent.ts';
import { GanttTask } from '../task/ganttTask.ts';
import { getRowContext, getTaskContext } from '../task/taskContexts.ts';
import { TaskDrag } from './taskDrag.ts';
import { TaskKeyboardDrag } from './taskKeyboardDrag.ts';

/**
 * Interval in milliseconds at which the content pans under a finger that rests near an edge. For a resting mouse,
 * browsers keep sending events, which pan the content.
 */
const PAN_INTERVAL = 50;

/** Selects tasks, moves them and changes their start and end by mouse, touch and keyboard, and expands rows. */
export class GanttEventManager extends DragEventManager<Gantt, GanttTask, TaskDrag> {
  override readonly names = ganttDnd;
  protected override readonly textPrefix = 'task';
  /** Vertical position at which the pointer grabbed the task, in the coordinates of the rows. */
  #gripY = 0;
  #dropEffect: DropEffect | undefined;
  #panTimer: ReturnType<typeof setTimeout> | undefined;
  /** Tasks that stay selected during a marquee. Empty unless the user has started it with the Ctrl key. */
  #selectionBeforeMarquee: readonly unknown[] = [];
  #marquee: MarqueeHandler | undefined;
  /** Task that gets the focus when the gantt does. */
  #initialFocus: GanttTask | undefined;

  setMarqueeSelectHandler(handler: MarqueeHandler | undefined): void {
    this.#marquee = handler;
  }

  /** Sets the task that gets the focus, until the user moves the focus to another one. */
  setInitialFocus(task: GanttTask | undefined): void {
    this.#initialFocus = task;
    this.setFocus(task);
  }

  /** Only reports the change: listeners load the children of the row, then redraw the gantt. */
  toggleRowExpandCollapse({ data, expanded }: RowLayoutObject): void {
    const gantt = this.getComponent();
    const keys = gantt?.getOptions().expanded;
    if (!gantt || !keys || expanded === undefined) return;
    const { rowData } = gantt.getOptions();
    const [firstTask] = data.tasks ?? [];
    const [reportedId, itemData] = rowData ? [data.id, data._itemData] : [firstTask?.id, firstTask?._itemData];
    const key = getExpansionKey(data, gantt.getOptions());
    const isOpen = keys.has(key);
    const newKeys = isOpen ? keys.delete([key]) : keys.add([key]);
    gantt.dispatchEvent(
      EventFactory.newGanttExpandCollapseEvent(isOpen ? 'collapse' : 'expand', reportedId, data, itemData, newKeys),
    );
  }

  override _getDragHandler(): MarqueeHandler | undefined {
    return this.#marquee;
  }

  protected override FindItem(id: Id): GanttTask | undefined {
    return this.getComponent()?.findTask(id);
  }

  protected override toItem(peer: Peer | undefined): GanttTask | undefined {
    return peer instanceof GanttTask ? peer : undefined;
  }

  protected override getKindAt(task: GanttTask, { target }: BaseEvent): DragKind {
    return task.getHandleAt(target) ?? 'move';
  }

  protected override getContexts(task: GanttTask) {
    const gantt = this.getComponent();
    if (!gantt) return [];
    return getDraggedItems(task, gantt.getSelectedTasks()).map((each) => getTaskContext(gantt, each.getLayoutObject()));
  }

  protected override createDrag(task: GanttTask, kind: DragKind, event: ToolkitDragEvent): TaskDrag {
    this.#gripY = this.#toRows(event).y;
    return new TaskDrag(this.#getGantt(), task, kind);
  }

  protected override createKeyboardDrag(task: GanttTask, kind: DragKind): TaskKeyboardDrag {
    return new TaskKeyboardDrag(this.#getGantt(), task, kind);
  }

  /** A dragged start or end moves exactly to the pointer. */
  protected override moveDrag(drag: TaskDrag, event: ToolkitDragEvent, originTime: number): void {
    const isMove = drag.kind === 'move';
    const pointBeforePan = this.#toRows(event);
    this.getComponent()?.autoPanOnEdgeDrag(pointBeforePan, isMove);
    const { x, y } = this.#toRows(event);
    clearTimeout(this.#panTimer);
    const isPanned = x !== pointBeforePan.x || y !== pointBeforePan.y;
    if (isPanned && this.isByTouch) this.#panTimer = setTimeout(() => this.moveToPointer(), PAN_INTERVAL);
    const { barStartTime, barEndTime } = drag.getItem().getLayoutObject();
    const origin = { move: originTime, start: barStartTime, end: barEndTime }[drag.kind];
    const timeShift = this.getTimeAt(event) - origin;
    const rowObj = (isMove && this.#findRow(event)) || drag.getRowObj();
    if (isPanned && this.#dropEffect) this.#markRow(event, this.#dropEffect);
    drag.moveBy((time) => time + timeShift, rowObj, isMove ? y - this.#gripY : 0);
  }

  protected override isOverTarget(event: ToolkitDragEvent): boolean {
    return this.#findRow(event) !== undefined;
  }

  protected override getTimeAt(event: ToolkitMouseEvent): number {
    return this.getComponent()?.getTime(this.#toRows(event).x) ?? 0;
  }

  protected override createViewRestorer(): () => void {
    const gantt = this.#getGantt();
    const [start, y] = [gantt.getViewportStartTime(), gantt.getRowsTranslateY()];
    return () => gantt.restoreView(start, y);
  }

  /** No task is dimmed during a drag, whatever is selected. */
  protected override updateForDrag(): void {
    clearTimeout(this.#panTimer);
    this.getComponent()?.renderDependencies();
  }

  override GetDropOffset(event: ToolkitDragEvent): Point {
    const [gantt, task] = [this.getComponent(), this.DragSource?.getDragObject()];
    if (!gantt || !(task instanceof GanttTask) || this.GetDragSourceType() !== ganttDnd.sources.move) {
      return new Point(0, 0);
    }
    const { x, y } = this.#toRows(event);
    const taskObj = task.getLayoutObject();
    return new Point(gantt.getX(taskObj.barStartTime) - x, taskObj.y - y);
  }

  override GetDropEventPayload(event: ToolkitDragEvent): unknown {
    const [gantt, row] = [this.getComponent(), this.#findRow(event)];
    if (!gantt || !row) return undefined;
    const value = new Date(this.getTimeAt(event)).toISOString();
    const dropped = this.getDrag()?.createEvent();
    const { start, end } = dropped ?? {};
    const baseline =
      dropped?.type === 'move' ? { baselineStart: dropped.baselineStart, baselineEnd: dropped.baselineEnd } : {};
    return { value, start, end, ...baseline, dataContext: getRowContext(gantt, row) };
  }

  protected override ShowDropEffect(event: ToolkitDragEvent): void {
    this.#markRow(event, 'active');
  }

  /** If rows accept no drops at all, the row under a drag isn't marked. */
  protected override ShowRejectedDropEffect(event: ToolkitDragEvent): void {
    if (this.getComponent()?.getOptions().dnd?.drop?.rows) this.#markRow(event, 'invalid');
  }

  /** The row stays marked if the pointer only moves between two nodes of the drawing. */
  protected override OnDndDragLeave(event: ToolkitDragEvent): void {
    const effect = this.#dropEffect;
    super.OnDndDragLeave(event);
    if (effect && !this.isLeaving(event)) this.#markRow(event, effect);
  }

  protected override ClearDropEffect(): void {
    this.#dropEffect = undefined;
    this.getComponent()?.markDropRow(undefined);
  }

  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    super.OnMouseMove(event);
    const gantt = this.getComponent();
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    const isInside = gantt?.getGraphicalAreaBounds().containsPoint(x, y);
    gantt?.showTimeCursor(isInside ? gantt.getTime(this.#toRows(event).x) : undefined);
  }

  protected override PreOnMouseOut(event: ToolkitMouseEvent): void {
    super.PreOnMouseOut(event);
    if (this.isLeaving(event)) this.getComponent()?.showTimeCursor(undefined);
  }

  protected override ProcessMarqueeEvent(event: MarqueeEvent, point: Point | undefined): void {
    const gantt = this.getComponent();
    const handler = this.getSelectionHandler();
    if (!gantt || !handler) return;
    if (event.subtype === 'start') {
      this.#selectionBeforeMarquee = event.ctrlKey ? handler.getSelectedIds() : [];
      return;
    }
    if (event.subtype === 'move' && point) gantt.autoPanOnEdgeDrag(gantt.getRowsPoint(point));
    const { x = 0, y = 0, w = 0, h = 0 } = event;
    const times = [gantt.getTime(x), gantt.getTime(x + w)];
    const enclosedTaskObjs = gantt
      .getDataLayoutManager()
      .getTaskObjsInBBox(y, y + h, Math.min(...times), Math.max(...times));
    const tasksBefore = this.#selectionBeforeMarquee.flatMap((id) => gantt.findTask(id) ?? []);
    handler.processMarquee(
      this.#selectionBeforeMarquee,
      tasksBefore,
      enclosedTaskObjs.map((taskObj) => gantt.getTask(taskObj)),
    );
    if (event.subtype === 'end') this.fireSelectionEvent();
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    return this.handleDragKey(event) || this.#toggleByKey(event) || super.ProcessKeyboardEvent(event);
  }

  /** Other tasks may have come into view since the last rendering. */
  protected override OnFocus(event: BaseEvent): void {
    if (this.#initialFocus && this.getFocus() === this.#initialFocus)
      this.setInitialFocus(this.getComponent()?.findFirstTask());
    super.OnFocus(event);
  }

  /** Enter expands or collapses the row of the focused task or label. */
  #toggleByKey(event: ToolkitKeyboardEvent): boolean {
    const focus = this.getFocus();
    const rowObj =
      focus instanceof GanttRowLabelContent
        ? focus.getLayoutObject()
        : focus instanceof GanttTask
          ? focus.getLayoutObject().rowObj
          : undefined;
    if (event.keyCode !== ToolkitKeyboardEvent.ENTER || rowObj?.expanded === undefined) return false;
    this.toggleRowExpandCollapse(rowObj);
    EventManager.consumeEvent(event);
    return true;
  }

  /**
   * Only marks rows for drags that can end in another row. For the gantt's own tasks, that's unknown while a drag is
   * just starting.
   */
  #markRow(event: ToolkitDragEvent, effect: DropEffect): void {
    const isOwnTask = this.toItem(this.DragSource?.getDragObject()) !== undefined;
    this.#dropEffect = isOwnTask && this.getDrag()?.kind !== 'move' ? undefined : effect;
    this.getComponent()?.markDropRow(this.#dropEffect && this.#findRow(event), this.#dropEffect);
  }

  #getGantt(): Gantt {
    const gantt = this.getComponent();
    if (!gantt) throw new Error('The gantt of a dragged task no longer exists');
    return gantt;
  }

  /** Converts to the coordinates of the rows. */
  #toRows({ pageX, pageY }: ToolkitMouseEvent): Point {
    const point = this.getCtx().pageToStageCoords(pageX, pageY);
    return this.getComponent()?.getRowsPoint(point) ?? point;
  }

  /** Undefined over the axes, which can cover rows. */
  #findRow(event: ToolkitMouseEvent): RowLayoutObject | undefined {
    const gantt = this.getComponent();
    const { x, y } = this.#toRows(event);
    return gantt?.getViewportDimensions().containsPoint(x, y) ? gantt.findRowAt(y) : undefined;
  }
}
