/*
 * Translates pointer input on a strip into pan and stretch calls on the overview. One finger or
 * the main mouse button pans, and two fingers side by side stretch the window. Both gestures
 * report their movement through `contDragPan` and finish with `endDragPan`, so they differ only in
 * how they begin. Page coordinates are converted to stage coordinates before they reach the
 * overview.
 */
import { EventManager } from '../input/eventManager.ts';
import type { ToolkitMouseEvent } from '../input/pointer/mouseEvent.ts';
import { type PointerEvents, SvgDocumentUtils } from '../input/svgDocumentUtils.ts';
import { ToolkitTouchEvent } from '../input/touch/touchEvent.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { Overview } from './overview.ts';

/** Maximum vertical distance between the two fingers of a gesture, in pixels. */
const MAX_FINGER_DISTANCE = 20;

/** Lets users drag and click a strip. It has no items that could be selected or have the keyboard focus. */
export class OverviewEventManager extends EventManager<Overview> {
  /**
   * Set while the drag listeners are attached. They don't go through `Listen`, so
   * `RemoveListeners` has to call this itself.
   */
  #removeDragListeners: (() => void) | undefined;
  /**
   * True from a touchstart that `beginStretch` accepted until the next touchend.
   */
  #isStretching = false;

  override addListeners(node: Displayable | undefined): void {
    const overview = this.getComponent();
    if (!node || !overview) return;
    this.#removeDragListeners = SvgDocumentUtils.addDragListeners(node, {
      start: (event) => this.#startDrag(overview, event),
      move: (event) => this.#drag(overview, event),
      end: () => overview.endDragPan(),
    });
    this.Listen<ToolkitMouseEvent>(node, 'click', (event) => overview.HandleShapeClick(event));
    if (this.isByTouch) {
      this.Listen<ToolkitTouchEvent>(node, 'touchstart', (event) => this.#startStretch(overview, event));
      // `#moveStretch` calls `preventDefault`, which browsers ignore in a passive listener.
      this.Listen<ToolkitTouchEvent>(node, 'touchmove', (event) => this.#moveStretch(overview, event), {
        passive: false,
      });
      this.Listen<ToolkitTouchEvent>(node, 'touchend', () => this.#endStretch(overview));
      return;
    }
    // Hover listeners are only added without touch, because the touch branch has already returned.
    this.Listen<ToolkitMouseEvent>(node, 'mouseover', (event) => overview.HandleShapeMouseOver(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseout', (event) => overview.HandleShapeMouseOut(event));
  }

  protected override RemoveListeners(node: Displayable): void {
    this.#removeDragListeners?.();
    this.#removeDragListeners = undefined;
    super.RemoveListeners(node);
  }

  /**
   * Returns false for a second finger, for a mouse button other than the main one, or if the
   * overview declines the position.
   */
  #startDrag(overview: Overview, event: PointerEvents): boolean {
    const pagePosition = SvgDocumentUtils.getPagePosition(event);
    const isSinglePointer = event instanceof ToolkitTouchEvent ? event.touches.length === 1 : event.button === 0;
    if (!pagePosition || !isSinglePointer) return false;
    const { x, y } = this.getCtx().pageToStageCoords(pagePosition.pageX, pagePosition.pageY);
    const isHandled = overview.beginDragPan(event, x, y);
    // Prevents components around the strip from starting a drag as well. A tap still becomes a click.
    if (isHandled && this.isByTouch) event.getNativeEvent().stopPropagation();
    else if (isHandled) event.stopPropagation();
    return isHandled;
  }

  #drag(overview: Overview, event: PointerEvents): void {
    const pagePosition = SvgDocumentUtils.getPagePosition(event);
    // A second finger suspends panning. Otherwise the same movement could reach `contDragPan` from
    // here and from `#moveStretch`.
    if (!pagePosition || (event instanceof ToolkitTouchEvent && event.touches.length !== 1)) return;
    const { x, y } = this.getCtx().pageToStageCoords(pagePosition.pageX, pagePosition.pageY);
    overview.contDragPan(x, y);
    event.preventDefault();
  }

  /** With two fingers, the second one moves the right edge of the window that marks the visible part. */
  #startStretch(overview: Overview, { touches }: ToolkitTouchEvent): void {
    const [first, second, ...others] = touches;
    // The fingers must be roughly level: 19 pixels of vertical distance still count as a pair, 20
    // don't. A third finger also rules out a stretch.
    const isPair = first && second && others.length === 0 && Math.abs(first.pageY - second.pageY) < MAX_FINGER_DISTANCE;
    if (!isPair) return;
    const { x, y } = this.getCtx().pageToStageCoords(second.pageX, second.pageY);
    this.#isStretching = overview.beginStretch(x, y);
  }

  #moveStretch(overview: Overview, event: ToolkitTouchEvent): void {
    const second = event.touches[1];
    if (!this.#isStretching || !second) return;
    const { x, y } = this.getCtx().pageToStageCoords(second.pageX, second.pageY);
    overview.contDragPan(x, y);
    event.preventDefault();
  }

  #endStretch(overview: Overview): void {
    // A touchend also follows taps and one-finger pans, so the overview is only told if a stretch
    // was running. Lifting either finger ends the stretch, and the touchend of the other one then
    // does nothing.
    if (this.#isStretching) overview.endDragPan();
    this.#isStretching = false;
  }
}
