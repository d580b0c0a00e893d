import type { Peer } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import type { ComponentTouchEvent } from '../../../plx/input/touch/componentTouchEvent.ts';
import type { ToolkitTouchEvent } from '../../../plx/input/touch/touchEvent.ts';
import type { TouchResponse } from '../../../plx/input/touch/touchResponse.ts';
import { isBLAC, isHorizontal } from '../chartTypes.ts';
import { isZoomable } from '../interactionOptions.ts';
import { ChartDragManager } from './chartDragManager.ts';
import { ChartObjPeer } from './chartObjPeer.ts';

interface FingerDrag {
  readonly origin: Point;
  /** Whether the drag is the chart's. Until its first move it could also be the page's. */
  isTaken: boolean;
}

/** The same by fingers. One drags, two zoom. The page keeps what a chart has no use for, so that a list scrolls under it. */
export abstract class ChartTouchManager extends ChartDragManager {
  #finger: FingerDrag | undefined;
  #isPinched = false;

  /** A finger that moves at once can drag the chart. There only one that rests points at items. */
  override GetTouchResponse(): TouchResponse | undefined {
    return this._getDragHandler() ? 'touchHold' : super.GetTouchResponse();
  }

  /** Returns whether the chart could follow the fingers. */
  _onTouchDragStart(event: ToolkitTouchEvent): boolean {
    const [first, second, ...others] = event.touches;
    if (!first || others.length > 0) return false;
    const point = this.PointOf(first);
    if (second) {
      if (!this.panZoom || !isZoomable(this.chart)) return false;
      this.endDrag();
      this.#isPinched = this.TellOf(this.panZoom.processPinchStart(point, this.PointOf(second)));
      if (this.#isPinched) this.#take(event);
      return this.#isPinched;
    }
    const hasBegun = this.TellOf(this._getDragHandler()?.processDragStart(point, true));
    this.#finger = hasBegun ? { origin: point, isTaken: false } : undefined;
    return hasBegun;
  }

  _onTouchDragMove(event: ToolkitTouchEvent): void {
    const [first, second] = event.touches;
    if (!first) return;
    const point = this.PointOf(first);
    if (this.#isPinched) {
      if (!second) return;
      this.#take(event);
      this.TellOf(this.panZoom?.processPinchMove(point, this.PointOf(second)));
      return;
    }
    if (!this.#finger) return;
    // Once the page scrolls, it can't be stopped.
    if (!this.#finger.isTaken && (!event.getNativeEvent().cancelable || this.#isForPage(this.#finger.origin, point))) {
      this.endDrag();
      return;
    }
    this.#finger.isTaken = true;
    this.#take(event);
    this.TellOf(this._getDragHandler()?.processDragMove(point, true));
  }

  _onTouchDragEnd(event: ToolkitTouchEvent): void {
    const hasDragged = this.endDrag();
    const wasPinched = this.#isPinched && this.TellOf(this.panZoom?.processPinchEnd());
    this.#isPinched = false;
    if (hasDragged || wasPinched) this.#take(event);
    this.setDragButtonsVisible(true);
  }

  override endDrag(): boolean {
    this.#finger = undefined;
    return super.endDrag();
  }

  /** The plot area is none, nor is a series as a whole, such as the ground below a line. */
  protected override IsItem(peer: Peer | undefined): boolean {
    return peer instanceof ChartObjPeer ? peer.getGroupIndex() >= 0 : peer?.getCategories !== undefined;
  }

  /** The data cursor points at items from everywhere. */
  override HandleImmediateTouchStartInternal(event: ToolkitTouchEvent): void {
    if (this._onTouchDragStart(event) && !this.dataCursor) this.LetDragAfterRest(event);
  }

  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragMove(event);
  }

  override HandleImmediateTouchEndInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragEnd(event);
  }

  /** A finger that has come to rest points at items, and drags no more. */
  override HandleTouchHoverStartInternal({ touch }: ComponentTouchEvent): void {
    this.endDrag();
    this.dataCursor?.processMove(this.PointOf(touch));
  }

  override HandleTouchHoverMoveInternal({ touch }: ComponentTouchEvent): void {
    this.dataCursor?.processMove(this.PointOf(touch));
  }

  override HandleTouchHoverEndInternal(): void {
    this.dataCursor?.processEnd();
  }

  /** Keeps the page where it is, and what could cover the chart out of the way. */
  #take(event: ToolkitTouchEvent): void {
    if (event.getNativeEvent().cancelable) event.preventDefault();
    this.hideTooltip();
    this.setDragButtonsVisible(false);
  }

  /** A chart that moves only sideways leaves it to the page to go up and down. */
  #isForPage(from: Point, to: Point): boolean {
    if (this.getDragMode() !== 'pan' || !isBLAC(this.chart)) return false;
    const [dx, dy] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
    return isHorizontal(this.chart) ? dx > dy : dy > dx;
  }
}
