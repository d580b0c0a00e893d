import type { Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import type { ToolkitDragEvent } from '../../../plx/input/dragManager.ts';
import type { EventFactory } from '../../../plx/input/eventFactory.ts';
import { InnerControls } from '../../../plx/input/innerControls.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import type { ToolkitMouseEvent } from '../../../plx/input/mouseEvent.ts';
import { type EventCallback, PeerManager } from '../../../plx/input/peerManager.ts';
import { AriaUtils } from '../../../plx/scene/ariaUtils.ts';
import type { Context } from '../../../plx/scene/context.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { TimeComponentEventManager } from '../../component/timeComponentEventManager.ts';
import { introduceDrag } from '../../interaction/dragIntroduction.ts';
import { type DragKind, getDragKind } from '../../interaction/dragKind.ts';
import { TimelineNavButton } from '../frame/navButton.ts';
import { getDragContext } from '../items/itemTexts.ts';
import { TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { EdgePan } from './edgePan.ts';
import { ItemDrag } from './itemDrag.ts';
import { KeyboardDrag } from './keyboardDrag.ts';

type DragSourceType = 'event' | 'resize-handle';

const F2 = 113;
const PRESSES: ReadonlySet<number> = new Set([ToolkitKeyboardEvent.ENTER, ToolkitKeyboardEvent.SPACE]);

interface PointerDrag {
  readonly drag: ItemDrag;
  /** Where the pointer took hold. */
  readonly originTime: number;
  readonly viewStart: number | undefined;
}

const typeOf = (kind: DragKind): DragSourceType => (kind === 'move' ? 'event' : 'resize-handle');

/** Selects items, moves those that last and changes their ends by mouse, touch and keys, and leads into what applications draw in them. */
export class TimelineEventManager extends TimeComponentEventManager<Timeline> {
  readonly controls: InnerControls;
  /** What a drag that begins now would change. */
  #grabbed: DragKind | undefined;
  #drag: PointerDrag | undefined;
  #keyboardDrag: KeyboardDrag | undefined;
  #lastOver: ToolkitDragEvent | undefined;
  #frame: number | undefined;
  readonly #edgePan: EdgePan;
  #isPaused = false;

  constructor(context: Context, callback: EventCallback | undefined, timeline: Timeline) {
    super(context, callback, timeline);
    this.controls = new InnerControls(context.getStage().getElem());
    this.#edgePan = new EdgePan(timeline, () => this.#followPointer());
  }

  /** While items are on their way, none of them can be met. */
  setPaused(isPaused: boolean): void {
    const timeline = this.getComponent();
    if (!timeline || isPaused === this.#isPaused) return;
    this.#isPaused = isPaused;
    if (isPaused) this.removeListeners(timeline);
    else this.addListeners(timeline);
  }

  /** Items that are being dragged, by whatever means. */
  getDrag(): ItemDrag | undefined {
    return this.#drag?.drag ?? this.#keyboardDrag?.drag;
  }

  /** After the data have changed. What has gone can't be dropped any more. */
  followData(): void {
    if (this.getDrag()?.isPossible() !== false) return;
    this.#endDrag();
    this.#endKeyboardDrag(false);
  }

  override IsDragSupported(kind: string): boolean {
    const timeline = this.getComponent();
    return (
      (kind === 'event' && !!timeline?.isDnDMoveEnabled()) ||
      (kind === 'resize-handle' && !!timeline?.isDnDResizeEnabled())
    );
  }

  override destroy(): void {
    this.#endDrag();
    this.controls.leave();
    super.destroy();
  }

  /** What can be dragged by itself doesn't drag the content. */
  override _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    return this.#getHandle(event) === undefined && super._onMouseDragStart(event);
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  protected override IsDragCandidate(peer: Peer | undefined): boolean {
    return peer instanceof TimelineItem && peer.isSpan();
  }

  protected override SetDragCandidate(event: BaseEvent): void {
    super.SetDragCandidate(event);
    this.#grabbed = this.#getHandle(event);
  }

  protected override GetDragSourceType(): DragSourceType | undefined {
    const item = this.DragSource?.getDragObject();
    return this.#grabbed && item instanceof TimelineItem && item.isSpan() ? typeOf(this.#grabbed) : undefined;
  }

  protected override GetDragDataContexts(isCleaned?: boolean): unknown {
    const [timeline, item] = [this.getComponent(), this.DragSource?.getDragObject()];
    if (!timeline || !(item instanceof TimelineItem)) return [];
    const others = item.isSelected() ? timeline.getSelectedItems().filter((other) => other !== item) : [];
    const contexts = [item, ...others].map((each) => getDragContext(timeline, each));
    if (this.#grabbed === 'move' || !isCleaned) return contexts;
    return contexts.map((dataContext) => ({ dataContext, type: this.#grabbed }));
  }

  protected override GetDropOffset(): Point {
    return new Point(0, 0);
  }

  protected override GetDropTargetType(event: ToolkitDragEvent): string | undefined {
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    return this.getComponent()?.getGraphicalAreaBounds().containsPoint(x, y) ? 'canvas' : undefined;
  }

  protected override GetDropEventPayload(event: ToolkitDragEvent): unknown {
    const dropped = this.#drag?.drag.createEvent(this.#getTime(event));
    return dropped && { value: dropped.value, start: dropped.start, end: dropped.end };
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    // A drag by keys is under way.
    if (this.#keyboardDrag) event.preventDefault();
    else super.OnDndDragStart(event);
    const [timeline, item, kind] = [this.getComponent(), this.DragSource?.getDragObject(), this.#grabbed];
    if (!timeline || !kind || event.getNativeEvent().defaultPrevented || !(item instanceof TimelineItem)) return;
    const [originTime, viewStart] = [this.#getTime(event), timeline.getViewportStartTime()];
    // Browsers take their picture of the drag first, and end one whose source changes at once.
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#drag = { drag: new ItemDrag(timeline, item, kind), originTime, viewStart };
    });
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    this.#lastOver = event;
    if (!this.#drag) return;
    this.#edgePan.follow(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#followPointer();
    });
  }

  protected override OnDndDrop(event: ToolkitDragEvent): void {
    this.#lastOver = event;
    this.#followPointer();
    super.OnDndDrop(event);
    const [timeline, pointerDrag] = [this.getComponent(), this.#drag];
    if (!timeline || !pointerDrag || !event.getNativeEvent().defaultPrevented) return;
    const { drag, viewStart } = pointerDrag;
    const dropped = drag.createEvent(this.#getTime(event));
    this.#endDrag();
    this.#tellDropped(timeline, dropped, viewStart);
  }

  /** What the drag has moved out of view comes back, unless the items were dropped. */
  protected override OnDndDragEnd(event: ToolkitDragEvent): void {
    super.OnDndDragEnd(event);
    const viewStart = this.#drag?.viewStart;
    this.#endDrag();
    this.getComponent()?.restoreView(viewStart);
  }

  protected override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const timeline = this.getComponent();
    if (!timeline) return false;
    if (event.keyCode === ToolkitKeyboardEvent.TAB && this.controls.handleTab(event)) return true;
    if (this.controls.isActive()) return this.#handleInnerKey(event);
    const focus = this.getFocus();
    if (focus instanceof TimelineNavButton && PRESSES.has(event.keyCode)) {
      focus.handleKeyboardEvent(event);
      PeerManager.consumeEvent(event);
      return true;
    }
    const isTaken = this.#keyboardDrag
      ? this.#dragByKey(this.#keyboardDrag, event)
      : focus instanceof TimelineItem && this.#startKeyboardAction(timeline, focus, event);
    if (isTaken) PeerManager.consumeEvent(event);
    return isTaken || super.ProcessKeyboardEvent(event);
  }

  protected override OnBlur(event: BaseEvent): void {
    this.#endKeyboardDrag(false);
    super.OnBlur(event);
  }

  /** Keys are for the controls in an item. Escape and F2 lead back to the item. */
  #handleInnerKey(event: ToolkitKeyboardEvent): boolean {
    if (event.keyCode !== ToolkitKeyboardEvent.ESCAPE && event.keyCode !== F2) return true;
    this.controls.leave();
    this.getCtx().getContainer().focus();
    PeerManager.consumeEvent(event);
    return true;
  }

  #startKeyboardAction(timeline: Timeline, item: TimelineItem, event: ToolkitKeyboardEvent): boolean {
    const element = item.getTargetElem();
    if (event.keyCode === F2 && element) return this.controls.enter(element);
    const kind = getDragKind(event);
    if (!kind || !item.isSpan() || !this.IsDragSupported(typeOf(kind))) return false;
    this.#keyboardDrag = new KeyboardDrag(timeline, item, kind);
    const { translations = {} } = timeline.getOptions();
    const others = this.#keyboardDrag.drag.getCount() - 1;
    timeline.updateLiveRegionText(`${introduceDrag(translations, 'item', kind, others)}.`);
    return true;
  }

  #dragByKey(drag: KeyboardDrag, event: ToolkitKeyboardEvent): boolean {
    if (event.keyCode === ToolkitKeyboardEvent.ENTER) this.#endKeyboardDrag(true);
    else if (event.keyCode === ToolkitKeyboardEvent.ESCAPE) this.#endKeyboardDrag(false);
    else if (drag.handleKey(event)) this.#sayPlace(drag.drag);
    return true;
  }

  #endKeyboardDrag(isDropped: boolean): void {
    const [timeline, keyboardDrag] = [this.getComponent(), this.#keyboardDrag];
    if (!timeline || !keyboardDrag) return;
    const dropped = keyboardDrag.drag.createEvent();
    this.#keyboardDrag = undefined;
    keyboardDrag.drag.end();
    if (isDropped) {
      this.#tellDropped(timeline, dropped, keyboardDrag.viewStart);
      return;
    }
    timeline.restoreView(keyboardDrag.viewStart);
    this.#say(dropped.type === 'move' ? 'itemMoveCancelled' : 'itemResizeCancelled');
  }

  /** Also tells what the drag has brought into view. */
  #tellDropped(
    timeline: Timeline,
    dropped: ReturnType<(typeof EventFactory)['newTimelineMoveEvent' | 'newTimelineResizeEvent']>,
    viewStart: number | undefined,
  ): void {
    if (timeline.getViewportStartTime() !== viewStart) timeline.dispatchEvent(timeline.createViewportChangeEvent());
    this.#say(dropped.type === 'move' ? 'itemMoveFinalized' : 'itemResizeFinalized');
    timeline.dispatchEvent(dropped);
  }

  #endDrag(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#lastOver = undefined;
    this.#edgePan.end();
    const pointerDrag = this.#drag;
    this.#drag = undefined;
    if (!pointerDrag) return;
    pointerDrag.drag.end();
    this.hideTooltip();
  }

  #followPointer(): void {
    const [pointerDrag, event] = [this.#drag, this.#lastOver];
    if (!pointerDrag || !event) return;
    const { drag, originTime } = pointerDrag;
    const by = this.#getTime(event) - originTime;
    drag.moveBy((time) => time + by);
    // The tooltip of the item tells when it would be.
    const item = drag.getItem();
    const at = item.getKeyboardTooltipLocation();
    const { x, y } = this.getCtx().stageToPageCoords(at.x, at.y);
    this.ProcessObjectTooltip(event, x, y, item);
    if (this.isByTouch) this.#sayPlace(drag);
  }

  #sayPlace(drag: ItemDrag): void {
    const text = AriaUtils.processAriaLabel(drag.getItem().getLabel());
    if (text) this.getComponent()?.updateLiveRegionText(text);
  }

  #say(key: string): void {
    const timeline = this.getComponent();
    timeline?.updateLiveRegionText(timeline.getOptions().translations?.[key] ?? '');
  }

  #getHandle(event: BaseEvent & { readonly target?: Displayable | undefined }): DragKind | undefined {
    const item = this.GetLogicalObject(event.target);
    const { target } = event.getNativeEvent();
    if (!(item instanceof TimelineItem) || !(target instanceof Element)) return undefined;
    const kind = item.getHandleAt(target);
    return kind && this.IsDragSupported(typeOf(kind)) ? kind : undefined;
  }

  #getTime({ pageX, pageY }: ToolkitMouseEvent): number {
    return this.getComponent()?.getPosDate(this.getCtx().pageToStageCoords(pageX, pageY)) ?? 0;
  }
}
