/*
 * Handles pointer, touch and keyboard input for the timeline, on top of a general drag manager
 * that calls the overrides here. Those overrides tell it which item and handle were hit, which
 * time lies under the pointer, and how to restore the view. Pointer moves reach `moveDrag`, which
 * feeds the edge pan and shifts the item, and the edge pan has a callback that moves the drag to
 * the pointer again. Keys are tried in a fixed order: controls inside items first, then drag keys,
 * page buttons, F2, and finally the base class.
 */
import { compareValues } from '../../../kernel/equality.ts';
import type { EventCallback, Id, Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import { InnerControls } from '../../../plx/input/keyboard/innerControls.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { DragEventManager } from '../../interaction/dragEventManager.ts';
import type { DragKind } from '../../interaction/dragKind.ts';
import { KeyboardDrag } from '../../interaction/keyboardDrag.ts';
import { getDraggedItems } from '../../interaction/timeDrag.ts';
import { timelineDnd } from '../dndNames.ts';
import { TimelineNavButton } from '../frame/navButton.ts';
import { getItemContext } from '../items/itemTexts.ts';
import { TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { EdgePan } from './edgePan.ts';
import { ItemDrag } from './itemDrag.ts';

class ItemKeyboardDrag extends KeyboardDrag<Timeline, ItemDrag> {
  constructor(timeline: Timeline, item: TimelineItem, kind: DragKind) {
    super(timeline, new ItemDrag(timeline, item, kind));
  }

  protected override getDirection(keyCode: number): 'next' | 'previous' | undefined {
    const direction = this.component.getNavigation().getDirection(keyCode);
    // 0 means that the key doesn't run along the time axis, such as the up arrow in a horizontal
    // timeline. It becomes undefined, so that it isn't mistaken for a step back.
    if (direction === 0) return undefined;
    return direction === 1 ? 'next' : 'previous';
  }

  protected override show(): void {
    // The item moves first, because the scrolling has to go to its new place rather than the old
    // one.
    this.drag.moveBy(this.shift);
    this.component.scrollItemIntoView(this.drag.getItem());
  }
}

const F2 = 113;
const PRESS_KEYS: ReadonlySet<number> = new Set([ToolkitKeyboardEvent.ENTER, ToolkitKeyboardEvent.SPACE]);

/**
 * Selects items, moves them and changes their start and end by mouse, touch and keyboard. Also moves the focus to
 * controls that applications draw in them.
 */
export class TimelineEventManager extends DragEventManager<Timeline, TimelineItem, ItemDrag> {
  readonly controls: InnerControls;
  override readonly names = timelineDnd;
  protected override readonly textPrefix = 'item';
  readonly #timeline: Timeline;
  readonly #edgePan: EdgePan;

  constructor(context: Context, callback: EventCallback | undefined, timeline: Timeline) {
    super(context, callback, timeline);
    this.#timeline = timeline;
    this.controls = new InnerControls(context.getStage().getElem());
    // The time under a resting pointer changes when the view pans, so the drag has to be moved to
    // the pointer again without a pointer event.
    this.#edgePan = new EdgePan(timeline, () => this.moveToPointer());
  }

  /** Keys that pan along the time axis turn pages if the timeline has pages. */
  override panBy(shareX: number, shareY: number): void {
    const timeline = this.#timeline;
    // Only the sign of `shareX` counts for turning pages: 0.1 and 1 both lead to the next page.
    // With invalid options, such a key does nothing.
    if (shareX === 0 || !timeline.isDiscreteNavigationMode()) super.panBy(shareX, shareY);
    else if (timeline.hasValidOptions()) timeline.turnPage(shareX > 0 ? 'next' : 'previous');
  }

  override destroy(): void {
    // The edge pan holds a callback into this manager, so it ends before the base class is
    // destroyed.
    this.#edgePan.end();
    this.controls.leave();
    super.destroy();
  }

  protected override FindItem(id: Id): TimelineItem | undefined {
    return this.#timeline.getItems().find((item) => compareValues(item.getId(), id));
  }

  /** Only items whose bubble shows their duration can be dragged. */
  protected override toItem(peer: Peer | undefined): TimelineItem | undefined {
    return peer instanceof TimelineItem && peer.isSpan() ? peer : undefined;
  }

  protected override getKindAt(item: TimelineItem, event: BaseEvent): DragKind | undefined {
    // The target of a native event can be a node that isn't an element. The search for a handle
    // needs `closest`, which only elements have, so other targets start no drag.
    const { target } = event.getNativeEvent();
    return target instanceof Element ? item.getHandleAt(target) : undefined;
  }

  protected override getContexts(item: TimelineItem) {
    return getDraggedItems(item, this.#timeline.getSelectedItems()).map((each) => getItemContext(this.#timeline, each));
  }

  protected override createDrag(item: TimelineItem, kind: DragKind): ItemDrag {
    return new ItemDrag(this.#timeline, item, kind);
  }

  protected override createKeyboardDrag(item: TimelineItem, kind: DragKind): ItemKeyboardDrag {
    return new ItemKeyboardDrag(this.#timeline, item, kind);
  }

  protected override moveDrag(drag: ItemDrag, event: ToolkitDragEvent, originTime: number): void {
    this.#edgePan.handlePointerMove(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    // The distance counts from the origin of the drag, not from the previous move. With an origin
    // of 1000 and a pointer at 1600, the function adds 600 to each time it gets.
    const distance = this.getTimeAt(event) - originTime;
    drag.moveBy((time) => time + distance);
  }

  protected override isOverTarget(event: ToolkitDragEvent): boolean {
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    return this.#timeline.getGraphicalAreaBounds().containsPoint(x, y);
  }

  protected override getTimeAt({ pageX, pageY }: ToolkitMouseEvent): number {
    return this.#timeline.getPosDate(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  protected override createViewRestorer(): () => void {
    // The start is read now and not when the returned function runs, because the view can pan in
    // between.
    const start = this.#timeline.getViewportStartTime();
    return () => this.#timeline.restoreView(start);
  }

  protected override updateForDrag(): void {
    // Without a drag there's nothing left to move, so the view must not go on panning.
    if (!this.getDrag()) this.#edgePan.end();
  }

  override GetDropOffset(): Point {
    return new Point(0, 0);
  }

  override GetDropEventPayload(event: ToolkitDragEvent): unknown {
    // The payload is undefined if there's no drag or if the drag creates no event for this time.
    const dropped = this.getDrag()?.createEvent(this.getTimeAt(event));
    return dropped && { value: dropped.value, start: dropped.start, end: dropped.end };
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    // By the rules of HTML drag and drop, a `dragover` event that isn't prevented means that the
    // drop isn't accepted here. The check follows the call to the base class, which can still
    // prevent the event.
    if (!event.getNativeEvent().defaultPrevented) this.#edgePan.end();
  }

  protected override OnDndDragLeave(event: ToolkitDragEvent): void {
    super.OnDndDragLeave(event);
    // Browsers also send `dragleave` when the pointer moves between elements inside the timeline,
    // so the event alone is no reason to stop panning.
    if (this.isLeaving(event)) this.#edgePan.end();
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    // Tab comes first, because it has to work while a control has the focus. Active controls come
    // before the drag keys, or else a key pressed in a control could move the item around it.
    if (event.keyCode === ToolkitKeyboardEvent.TAB && this.controls.handleTab(event)) return true;
    if (this.controls.isActive()) return this.#handleInnerKey(event);
    if (this.handleDragKey(event)) return true;
    const focus = this.getFocus();
    if (focus instanceof TimelineNavButton && PRESS_KEYS.has(event.keyCode)) {
      focus.handleKeyboardEvent(event);
      EventManager.consumeEvent(event);
      return true;
    }
    // F2 goes on to the base class if the item isn't drawn, as it then has no element, or if
    // `enter` returns false.
    const element = focus instanceof TimelineItem && event.keyCode === F2 ? focus.getTargetElem() : undefined;
    if (element && this.controls.enter(element)) {
      EventManager.consumeEvent(event);
      return true;
    }
    return super.ProcessKeyboardEvent(event);
  }

  /** The controls in an item get all keys, except for Escape and F2, which return to the item. */
  #handleInnerKey(event: ToolkitKeyboardEvent): boolean {
    // Returning true without consuming the event keeps the timeline from acting on the key, while
    // the control can still use it.
    if (event.keyCode !== ToolkitKeyboardEvent.ESCAPE && event.keyCode !== F2) return true;
    this.controls.leave();
    // The browser's focus is still on the control. It returns to the container first, and then the
    // item shows its focus effect again.
    this.getCtx().getContainer().focus();
    this.showFocus(true);
    EventManager.consumeEvent(event);
    return true;
  }
}
