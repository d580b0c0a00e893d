import type { Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import type { ToolkitDragEvent } from '../../../plx/input/dragManager.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import type { MarqueeEvent, MarqueeHandler } from '../../../plx/input/marqueeHandler.ts';
import type { ToolkitMouseEvent } from '../../../plx/input/mouseEvent.ts';
import { PeerManager } from '../../../plx/input/peerManager.ts';
import { AriaUtils } from '../../../plx/scene/ariaUtils.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { TimeComponentEventManager } from '../../component/timeComponentEventManager.ts';
import { introduceDrag } from '../../interaction/dragIntroduction.ts';
import { type DragKind, getDragKind } from '../../interaction/dragKind.ts';
import { MOVE_TASKS_DATA_TYPE, RESIZE_TASKS_DATA_TYPE } from '../dndOptions.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject } from '../layout/layoutObjects.ts';
import { GanttRowLabelContent } from '../rows/ganttRowLabelContent.ts';
import { GanttTask } from '../task/ganttTask.ts';
import { getDragContext, getRowContext } from '../task/taskContexts.ts';
import { getTaskText } from '../task/taskTexts.ts';
import { KeyboardDrag } from './keyboardDrag.ts';
import { TaskDrag } from './taskDrag.ts';

type DragSourceType = 'tasks' | 'taskResizeHandles';

interface PointerDrag {
  readonly drag: TaskDrag;
  /** Where the pointer took hold, in the space of the rows. */
  readonly origin: Point;
  readonly originTime: number;
  readonly viewport: readonly [start: number | undefined, translateY: number];
}

/** Selects tasks, moves them and changes their ends by mouse, touch and keys, and expands rows. */
export class GanttEventManager extends TimeComponentEventManager<Gantt> {
  /** What a drag that begins now would change. */
  #grabbed: DragKind = 'move';
  #drag: PointerDrag | undefined;
  #keyboardDrag: KeyboardDrag | undefined;
  #lastOver: ToolkitDragEvent | undefined;
  #frame: number | undefined;
  /** Selected when a marquee began that adds to the selection. */
  #marqueeBefore: readonly unknown[] = [];
  #marquee: MarqueeHandler | undefined;
  /** Gets the keyboard when it comes. */
  #offered: GanttTask | undefined;

  setMarqueeSelectHandler(handler: MarqueeHandler | undefined): void {
    this.#marquee = handler;
  }

  /** Tasks that are being dragged, by whatever means. */
  getDrag(): TaskDrag | undefined {
    return this.#drag?.drag ?? this.#keyboardDrag?.drag;
  }

  override IsDragSupported(kind: string): boolean {
    const gantt = this.getComponent();
    return (
      (kind === 'tasks' && !!gantt?.isTaskMoveEnabled()) ||
      (kind === 'taskResizeHandles' && !!gantt?.isTaskResizeEnabled())
    );
  }

  /** For as long as the user has chosen none. */
  offerFocus(task: GanttTask | undefined): void {
    this.#offered = task;
    this.setFocus(task);
  }

  /** After the data have changed. What has gone can't be dropped any more. */
  followLayout(): void {
    if (this.getDrag()?.followLayout() !== false) return;
    this.#endDrag();
    this.#endKeyboardDrag(false);
  }

  /** The event is for applications, which load the children of the row before they draw it anew. */
  toggleRowExpandCollapse({ id, data, expanded }: RowLayoutObject): void {
    const gantt = this.getComponent();
    const keys = gantt?.getOptions().expanded;
    if (!gantt || !keys || expanded === undefined) return;
    const { rowData } = gantt.getOptions();
    const [firstTask] = data.tasks ?? [];
    const [reportedId, itemData] = rowData ? [data.id, data._itemData] : [firstTask?.id, firstTask?._itemData];
    const isOpen = keys.has(id);
    const next = isOpen ? keys.delete([id]) : keys.add([id]);
    gantt.dispatchEvent(
      EventFactory.newGanttExpandCollapseEvent(isOpen ? 'collapse' : 'expand', reportedId, data, itemData, next),
    );
  }

  override destroy(): void {
    this.#endDrag();
    super.destroy();
  }

  override _getDragHandler(): MarqueeHandler | undefined {
    return this.#marquee;
  }

  /** What can be dragged by itself doesn't drag the content. */
  override _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    return this.#getDragType(event.target) === undefined && super._onMouseDragStart(event);
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  protected override IsDragCandidate(peer: Peer | undefined): boolean {
    return peer instanceof GanttTask;
  }

  protected override SetDragCandidate(event: BaseEvent): void {
    super.SetDragCandidate(event);
    const peer = this.GetLogicalObject(event.target);
    this.#grabbed = (peer instanceof GanttTask && peer.getHandleAt(event.target)) || 'move';
  }

  protected override GetDragSourceType(): DragSourceType | undefined {
    const type = this.#grabbed === 'move' ? 'tasks' : 'taskResizeHandles';
    return this.DragSource?.getDragObject() instanceof GanttTask && this.IsDragSupported(type) ? type : undefined;
  }

  protected override GetDragDataContexts(isCleaned?: boolean): unknown {
    const [gantt, task] = [this.getComponent(), this.DragSource?.getDragObject()];
    if (!gantt || !(task instanceof GanttTask)) return [];
    const others = task.isSelected() ? gantt.getSelectedTasks().filter((other) => other !== task) : [];
    const contexts = [task, ...others].map((each) => getDragContext(gantt, each.getLayoutObject()));
    if (this.#grabbed === 'move' || !isCleaned) return contexts;
    return contexts.map((dataContext) => ({ dataContext, type: this.#grabbed }));
  }

  protected override GetDropOffset(event: ToolkitDragEvent): Point | undefined {
    const [gantt, task] = [this.getComponent(), this.DragSource?.getDragObject()];
    if (!gantt || !(task instanceof GanttTask) || this.#grabbed !== 'move') return new Point(0, 0);
    const { x, y } = this.#toRows(event);
    const taskObj = task.getLayoutObject();
    return new Point(gantt.getX(taskObj.barStartTime) - x, taskObj.y - y);
  }

  protected override GetDropTargetType(event: ToolkitDragEvent): string | undefined {
    const isLost = this.DragSource?.getDragObject() instanceof GanttTask && !this.#drag;
    return this.#findRow(event) && !isLost && !this.#isOfOtherGantt(event) ? 'rows' : undefined;
  }

  protected override GetDropEventPayload(event: ToolkitDragEvent): unknown {
    const [gantt, row] = [this.getComponent(), this.#findRow(event)];
    if (!gantt || !row) return undefined;
    const value = new Date(gantt.getTime(this.#toRows(event).x)).toISOString();
    const dropped = this.#drag?.drag.createEvent();
    const { start, end } = dropped ?? {};
    const baseline =
      dropped?.type === 'move' ? { baselineStart: dropped.baselineStart, baselineEnd: dropped.baselineEnd } : {};
    return { value, start, end, ...baseline, dataContext: getRowContext(gantt, row) };
  }

  protected override ShowDropEffect(event: ToolkitDragEvent): void {
    if (this.#drag && this.#drag.drag.kind !== 'move') return;
    this.getComponent()?.markDropRow(this.#findRow(event));
  }

  protected override ClearDropEffect(): void {
    this.getComponent()?.markDropRow(undefined);
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    // A drag by keys is under way.
    if (this.#keyboardDrag) event.preventDefault();
    else super.OnDndDragStart(event);
    const [gantt, task] = [this.getComponent(), this.DragSource?.getDragObject()];
    if (!gantt || event.getNativeEvent().defaultPrevented || !(task instanceof GanttTask)) return;
    const origin = this.#toRows(event);
    // Browsers take their picture of the drag first, and end one whose source changes at once.
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#drag = {
        drag: new TaskDrag(gantt, task, this.#grabbed),
        origin,
        originTime: gantt.getTime(origin.x),
        viewport: [gantt.getViewportStartTime(), gantt.getRowsTranslateY()],
      };
    });
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    this.#lastOver = event;
    if (!this.#drag) return;
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#followPointer();
    });
  }

  protected override OnDndDrop(event: ToolkitDragEvent): void {
    this.#lastOver = event;
    this.#followPointer();
    super.OnDndDrop(event);
    const [gantt, pointerDrag] = [this.getComponent(), this.#drag];
    if (!gantt || !pointerDrag || !event.getNativeEvent().defaultPrevented) return;
    const [start] = pointerDrag.viewport;
    const { kind } = pointerDrag.drag;
    const dropped = pointerDrag.drag.createEvent(gantt.getTime(this.#toRows(event).x));
    this.#endDrag();
    if (gantt.getViewportStartTime() !== start) gantt.dispatchEvent(gantt.createViewportChangeEvent());
    this.#say(kind === 'move' ? 'taskMoveFinalized' : 'taskResizeFinalized');
    gantt.dispatchEvent(dropped);
  }

  /** What the drag has moved out of view comes back, unless the tasks were dropped. */
  protected override OnDndDragEnd(event: ToolkitDragEvent): void {
    super.OnDndDragEnd(event);
    const [gantt, pointerDrag] = [this.getComponent(), this.#drag];
    this.#endDrag();
    if (gantt && pointerDrag) gantt.restoreView(...pointerDrag.viewport);
  }

  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    super.OnMouseMove(event);
    const gantt = this.getComponent();
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    const isInside = gantt?.getGraphicalAreaBounds().containsPoint(x, y);
    gantt?.showTimeCursor(isInside ? gantt.getTime(this.#toRows(event).x) : undefined);
  }

  protected override ProcessMarqueeEvent(event: MarqueeEvent, point: Point | undefined): void {
    const gantt = this.getComponent();
    const handler = this.getSelectionHandler();
    if (!gantt || !handler) return;
    if (event.subtype === 'start') this.#marqueeBefore = event.ctrlKey ? handler.getSelectedIds() : [];
    else if (event.subtype === 'end') this.fireSelectionEvent();
    else {
      if (point) gantt.autoPanOnEdgeDrag(gantt.getRowsPoint(point));
      const { x = 0, y = 0, w = 0, h = 0 } = event;
      const times = [gantt.getTime(x), gantt.getTime(x + w)];
      const inside = gantt.getDataLayoutManager().getTaskObjsInBBox(y, y + h, Math.min(...times), Math.max(...times));
      const before = this.#marqueeBefore.flatMap((id) => gantt.findTask(id) ?? []);
      handler.processMarquee(
        this.#marqueeBefore,
        before,
        inside.map((taskObj) => gantt.getTask(taskObj)),
      );
    }
  }

  protected override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const gantt = this.getComponent();
    const focus = this.getFocus();
    if (!gantt) return false;
    const isTaken = this.#keyboardDrag
      ? this.#dragByKey(this.#keyboardDrag, event)
      : this.#startKeyboardAction(gantt, focus, event);
    if (isTaken) PeerManager.consumeEvent(event);
    return isTaken || super.ProcessKeyboardEvent(event);
  }

  /** Other tasks can have come into view since the last picture. */
  protected override OnFocus(event: BaseEvent): void {
    if (this.#offered && this.getFocus() === this.#offered) this.offerFocus(this.getComponent()?.findFirstTask());
    super.OnFocus(event);
  }

  protected override OnBlur(event: BaseEvent): void {
    this.#endKeyboardDrag(false);
    super.OnBlur(event);
  }

  /** Enter expands and collapses a row. Ctrl+M moves a task, Alt+S and Alt+E change its ends. */
  #startKeyboardAction(gantt: Gantt, focus: Peer | undefined, event: ToolkitKeyboardEvent): boolean {
    const rowObj =
      focus instanceof GanttRowLabelContent
        ? focus.getLayoutObject()
        : focus instanceof GanttTask
          ? focus.getLayoutObject().rowObj
          : undefined;
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && rowObj?.expanded !== undefined) {
      this.toggleRowExpandCollapse(rowObj);
      return true;
    }
    const kind = getDragKind(event);
    if (!kind || !(focus instanceof GanttTask)) return false;
    if (!this.IsDragSupported(kind === 'move' ? 'tasks' : 'taskResizeHandles')) return false;
    this.#keyboardDrag = new KeyboardDrag(gantt, focus, kind);
    const { translations = {} } = gantt.getOptions();
    const others = this.#keyboardDrag.drag.getCount() - 1;
    gantt.updateLiveRegionText(introduceDrag(translations, 'task', kind, others));
    return true;
  }

  #dragByKey(drag: KeyboardDrag, event: ToolkitKeyboardEvent): boolean {
    if (event.keyCode === ToolkitKeyboardEvent.ENTER) this.#endKeyboardDrag(true);
    else if (event.keyCode === ToolkitKeyboardEvent.ESCAPE) this.#endKeyboardDrag(false);
    else if (drag.handleKey(event)) this.#sayPlace(drag.drag);
    return true;
  }

  #endKeyboardDrag(isDropped: boolean): void {
    const [gantt, keyboardDrag] = [this.getComponent(), this.#keyboardDrag];
    if (!gantt || !keyboardDrag) return;
    const dropped = keyboardDrag.drag.createEvent();
    this.#keyboardDrag = undefined;
    keyboardDrag.drag.end();
    gantt.renderDependencies();
    const isMove = keyboardDrag.drag.kind === 'move';
    if (isDropped) gantt.dispatchEvent(dropped);
    if (isDropped) this.#say(isMove ? 'taskMoveFinalized' : 'taskResizeFinalized');
    else this.#say(isMove ? 'taskMoveCancelled' : 'taskResizeCancelled');
  }

  #endDrag(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#lastOver = undefined;
    const pointerDrag = this.#drag;
    this.#drag = undefined;
    if (!pointerDrag) return;
    pointerDrag.drag.end();
    this.ClearDropEffect();
    this.hideTooltip();
    this.getComponent()?.renderDependencies();
  }

  #followPointer(): void {
    const [gantt, pointerDrag, event] = [this.getComponent(), this.#drag, this.#lastOver];
    if (!gantt || !pointerDrag || !event) return;
    const { drag, origin, originTime } = pointerDrag;
    gantt.autoPanOnEdgeDrag(this.#toRows(event), drag.kind === 'move');
    const { x, y } = this.#toRows(event);
    const by = gantt.getTime(x) - originTime;
    const isMove = drag.kind === 'move';
    const rowObj = (isMove && this.#findRow(event)) || drag.getRowObj();
    drag.moveBy((time) => time + by, isMove ? y - origin.y : 0, rowObj);
    this.#showPlace(event, drag);
  }

  /** The tooltip of the task tells when it would be. */
  #showPlace(event: ToolkitDragEvent, drag: TaskDrag): void {
    const gantt = this.getComponent();
    const task = this.DragSource?.getDragObject();
    if (!gantt || !(task instanceof GanttTask)) return;
    const { x, y, w } = gantt.getTaskLooks().getBounds(drag.getTaskObj());
    const at = gantt.getStagePoint(new Point(x + w / 2, y));
    const { x: pageX, y: pageY } = this.getCtx().stageToPageCoords(at.x, at.y);
    this.ProcessObjectTooltip(event, pageX, pageY, task);
    if (this.isByTouch) this.#sayPlace(drag);
  }

  #sayPlace(drag: TaskDrag): void {
    const gantt = this.getComponent();
    const text = gantt && AriaUtils.processAriaLabel(getTaskText(gantt, drag.getTaskObj()));
    if (text) gantt.updateLiveRegionText(text);
  }

  #say(key: string): void {
    const gantt = this.getComponent();
    gantt?.updateLiveRegionText(gantt.getOptions().translations?.[key] ?? '');
  }

  /** Its tasks are nothing to this one, unless the application has given them a type that its rows accept. */
  #isOfOtherGantt(event: ToolkitDragEvent): boolean {
    const own: readonly string[] = [MOVE_TASKS_DATA_TYPE, RESIZE_TASKS_DATA_TYPE];
    const carried = event.getNativeEvent().dataTransfer?.types ?? [];
    if (this.DragSource?.getDragObject() || !carried.some((type) => own.includes(type))) return false;
    const accepted = [this.getComponent()?.getOptions().dnd?.drop?.rows?.dataTypes ?? []].flat();
    return !accepted.some((type) => !own.includes(type) && carried.includes(type.toLowerCase()));
  }

  #getDragType(node: Displayable | undefined): DragSourceType | undefined {
    const peer = this.GetLogicalObject(node);
    if (!(peer instanceof GanttTask)) return undefined;
    const type = peer.getHandleAt(node) ? 'taskResizeHandles' : 'tasks';
    return this.IsDragSupported(type) ? type : undefined;
  }

  /** Into the space of the rows. */
  #toRows({ pageX, pageY }: ToolkitMouseEvent): Point {
    const point = this.getCtx().pageToStageCoords(pageX, pageY);
    return this.getComponent()?.getRowsPoint(point) ?? point;
  }

  #findRow(event: ToolkitMouseEvent): RowLayoutObject | undefined {
    const gantt = this.getComponent();
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    return gantt?.getGraphicalAreaBounds().containsPoint(x, y) ? gantt.findRowAt(this.#toRows(event).y) : undefined;
  }
}
