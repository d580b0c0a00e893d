import { EventManager } from '../input/eventManager.ts';
import type { ToolkitMouseEvent } from '../input/pointer/mouseEvent.ts';
import { type PointerEvents, SvgDocumentUtils } from '../input/svgDocumentUtils.ts';
import { ToolkitTouchEvent } from '../input/touch/touchEvent.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { Overview } from './overview.ts';

/** Maximum distance across the strip between two fingers of a gesture, in pixels. */
const PAIR_HEIGHT = 20;

/** Lets users drag and click a strip. It has no items that could be selected or have the keyboard focus. */
export class OverviewEventManager extends EventManager<Overview> {
  #endDrags: (() => void) | undefined;
  #isStretching = false;

  override addListeners(node: Displayable | undefined): void {
    const overview = this.getComponent();
    if (!node || !overview) return;
    this.#endDrags = SvgDocumentUtils.addDragListeners(node, {
      start: (event) => this.#startDrag(overview, event),
      move: (event) => this.#drag(overview, event),
      end: () => overview.endDragPan(),
    });
    this.Listen<ToolkitMouseEvent>(node, 'click', (event) => overview.HandleShapeClick(event));
    if (this.isByTouch) {
      this.Listen<ToolkitTouchEvent>(node, 'touchstart', (event) => this.#startPair(overview, event));
      this.Listen<ToolkitTouchEvent>(node, 'touchmove', (event) => this.#movePair(overview, event), { passive: false });
      this.Listen<ToolkitTouchEvent>(node, 'touchend', () => this.#endPair(overview));
      return;
    }
    this.Listen<ToolkitMouseEvent>(node, 'mouseover', (event) => overview.HandleShapeMouseOver(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseout', (event) => overview.HandleShapeMouseOut(event));
  }

  protected override RemoveListeners(node: Displayable): void {
    this.#endDrags?.();
    this.#endDrags = undefined;
    super.RemoveListeners(node);
  }

  #startDrag(overview: Overview, event: PointerEvents): boolean {
    const place = SvgDocumentUtils.placeOf(event);
    const isOne = event instanceof ToolkitTouchEvent ? event.touches.length === 1 : event.button === 0;
    if (!place || !isOne) return false;
    const { x, y } = this.getCtx().pageToStageCoords(place.pageX, place.pageY);
    const isTaken = overview.beginDragPan(event, x, y);
    // Prevents components around the strip from starting a drag as well. A tap still becomes a click.
    if (isTaken && this.isByTouch) event.getNativeEvent().stopPropagation();
    else if (isTaken) event.stopPropagation();
    return isTaken;
  }

  #drag(overview: Overview, event: PointerEvents): void {
    const place = SvgDocumentUtils.placeOf(event);
    if (!place || (event instanceof ToolkitTouchEvent && event.touches.length !== 1)) return;
    const { x, y } = this.getCtx().pageToStageCoords(place.pageX, place.pageY);
    overview.contDragPan(x, y);
    event.preventDefault();
  }

  /** With two fingers, the second one moves the right edge. */
  #startPair(overview: Overview, { touches }: ToolkitTouchEvent): void {
    const [first, second, ...others] = touches;
    const isPair = first && second && others.length === 0 && Math.abs(first.pageY - second.pageY) < PAIR_HEIGHT;
    if (!isPair) return;
    const { x, y } = this.getCtx().pageToStageCoords(second.pageX, second.pageY);
    this.#isStretching = overview.beginStretch(x, y);
  }

  #movePair(overview: Overview, event: ToolkitTouchEvent): void {
    const second = event.touches[1];
    if (!this.#isStretching || !second) return;
    const { x, y } = this.getCtx().pageToStageCoords(second.pageX, second.pageY);
    overview.contDragPan(x, y);
    event.preventDefault();
  }

  #endPair(overview: Overview): void {
    if (this.#isStretching) overview.endDragPan();
    this.#isStretching = false;
  }
}
