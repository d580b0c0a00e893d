/*
 * Turns pointer, wheel, touch, keyboard and drag events on the bars into selection, zooming,
 * highlighting and drop feedback. The event manager answers events about single bars itself and
 * hands the marquee, the wheel and the pinch to a `BarGestures` object. That object reports
 * touched bars through a callback, which feeds the same selection handler that the manager uses.
 * `destroy` ends the gestures together with the manager.
 */
import * as toolkit from 'kxs/kxplx-toolkit';
import { Bar } from './bar.ts';
import { BarGestures, type BarStage } from './barGestures.ts';

const { ENTER, SPACE } = toolkit.KeyboardEvent;

/** Makes Space and Enter select, like a click. */
class Keys extends toolkit.KeyboardHandler {
  /**
   * Looks at the key code alone, so holding Ctrl or Shift makes no difference.
   */
  override isMultiSelectEvent({ keyCode }: toolkit.KeyboardEvent): boolean {
    return keyCode === SPACE || keyCode === ENTER;
  }
}

type BarOwner = toolkit.ManagedComponent & BarStage;

/** Highlights the region under the pointer, and lets the user drag a bar onto another one. */
export class BarEvents extends toolkit.EventManager<BarOwner> {
  readonly #gestures: BarGestures;
  #dropTarget: Bar | undefined;

  constructor(context: toolkit.Context, callback: toolkit.EventCallback, component: BarOwner) {
    super(context, callback, component);
    this.setKeyboardHandler(new Keys(this));
    // The first callback is true when the press hit no logical object. A marquee may start only
    // then, which leaves presses on a bar free for dragging it.
    this.#gestures = new BarGestures(
      component,
      ({ target }) => !this.GetLogicalObject(target),
      (bars, isAdding, isDone) => {
        // The selection follows the marquee on each move, but the selection event fires only when
        // the marquee ends.
        this.getSelectionHandler()?.processGroupSelection(bars, isAdding);
        if (isDone) this.fireSelectionEvent();
      },
    );
  }

  override destroy(): void {
    this.#gestures.destroy();
    super.destroy();
  }

  protected override OnMouseWheel(event: toolkit.MouseEvent): void {
    // Without Ctrl, the event stays untouched, so the wheel can still scroll the page.
    if (event.ctrlKey && this.#gestures.turnWheel(event)) event.stopPropagation();
  }

  override HandleImmediateTouchStartInternal(event: toolkit.TouchEvent): void {
    this.#gestures.beginPinch(event, this.getTouchManager());
  }

  override HandleImmediateTouchMoveInternal(event: toolkit.TouchEvent): void {
    this.#gestures.followPinch(event, this.getTouchManager());
  }

  override HandleImmediateTouchEndInternal(event: toolkit.TouchEvent): void {
    this.#gestures.followPinch(event, this.getTouchManager());
  }

  override ProcessRolloverEvent(_event: toolkit.BaseEvent, peer: toolkit.Peer, isOver: boolean): void {
    const event = toolkit.EventFactory.newCategoryHighlightEvent(isOver ? peer.getCategories?.() : [], isOver);
    // The bars are fetched through a function because each redraw replaces the array.
    this.RolloverHandler.processEvent(event, () => this.getComponent()?.bars ?? [], { firstDelay: 200 });
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  override GetDragSourceType(): string | undefined {
    return this.DragSource?.getDragObject() && 'bars';
  }

  override GetDragDataContexts(): unknown {
    return this.DragSource?.getDragObject()?.getId?.();
  }

  override GetDropTargetType(event: toolkit.DragEvent): string | undefined {
    return this.#barAt(event) && 'bars';
  }

  override GetDropEventPayload(event: toolkit.DragEvent): unknown {
    return this.#barAt(event)?.getId();
  }

  protected override ShowDropEffect(event: toolkit.DragEvent): void {
    const target = this.#barAt(event);
    // The pointer moves many times over the same bar, so the effect changes only when the target
    // does.
    if (target === this.#dropTarget) return;
    // This has to come before the assignment, because it hides the effect of the old target and
    // then empties the field.
    this.ClearDropEffect();
    this.#dropTarget = target;
    target?.showHoverEffect();
  }

  protected override ClearDropEffect(): void {
    this.#dropTarget?.hideHoverEffect();
    this.#dropTarget = undefined;
  }

  #barAt({ target }: toolkit.DragEvent): Bar | undefined {
    // A bar's name is associated with the same `Bar`, so dropping on the name works too.
    const peer = this.GetLogicalObject(target);
    return peer instanceof Bar ? peer : undefined;
  }
}
