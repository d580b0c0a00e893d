import type { Point } from '../../../plx/geom/point.ts';
import type { ToolkitTouchEvent } from '../../../plx/input/touch/touchEvent.ts';
import { isBLAC, isHorizontal } from '../chartTypes.ts';
import { isZoomable } from '../interactionOptions.ts';
import type { ChartEventManager } from './chartEventManager.ts';

interface Finger {
  readonly origin: Point;
  /** True if the finger drags the chart. Until its first move, it may also scroll the page. */
  isDragging: boolean;
}

/**
 * Lets one finger drag the chart, and two fingers zoom it. Leaves other gestures to the page, so that lists with charts
 * can be scrolled.
 */
export class ChartFingerDrag {
  #finger: Finger | undefined;
  #isPinched = false;

  constructor(private readonly manager: ChartEventManager) {}

  /** Returns whether the chart can follow the fingers. */
  start(event: ToolkitTouchEvent): boolean {
    const { manager } = this;
    const [first, second, ...others] = event.touches;
    if (!first || others.length > 0) return false;
    const point = manager.pointOf(first);
    if (second) {
      if (!manager.panZoom || !isZoomable(manager.chart)) return false;
      manager.endDrag();
      this.#isPinched = manager.emit(manager.panZoom.processPinchStart(point, manager.pointOf(second)));
      if (this.#isPinched) this.#claimTouch(event);
      return this.#isPinched;
    }
    const hasBegun = manager.emit(manager._getDragHandler()?.processDragStart(point, true));
    this.#finger = hasBegun ? { origin: point, isDragging: false } : undefined;
    return hasBegun;
  }

  move(event: ToolkitTouchEvent): void {
    const { manager } = this;
    const [first, second] = event.touches;
    if (!first) return;
    const point = manager.pointOf(first);
    if (this.#isPinched) {
      if (!second) return;
      this.#claimTouch(event);
      manager.emit(manager.panZoom?.processPinchMove(point, manager.pointOf(second)));
      return;
    }
    if (!this.#finger) return;
    // Scrolling of the page can't be stopped once it has begun.
    if (
      !this.#finger.isDragging &&
      (!event.getNativeEvent().cancelable || this.#isForPage(this.#finger.origin, point))
    ) {
      manager.endDrag();
      return;
    }
    this.#finger.isDragging = true;
    this.#claimTouch(event);
    manager.emit(manager._getDragHandler()?.processDragMove(point, true));
  }

  end(event: ToolkitTouchEvent): void {
    const { manager } = this;
    const hasDragged = manager.endDrag();
    const wasPinched = this.#isPinched && manager.emit(manager.panZoom?.processPinchEnd());
    this.#isPinched = false;
    if (hasDragged || wasPinched) this.#claimTouch(event);
    manager.setDragButtonsVisible(true);
  }

  /** Stops following a single finger. The caller must end the drag. */
  stop(): void {
    this.#finger = undefined;
  }

  /** Prevents the page from scrolling, and hides anything that could cover the chart. */
  #claimTouch(event: ToolkitTouchEvent): void {
    if (event.getNativeEvent().cancelable) event.preventDefault();
    this.manager.hideTooltip();
    this.manager.setDragButtonsVisible(false);
  }

  /** A chart that only moves along one axis lets the page scroll in the other direction. */
  #isForPage(from: Point, to: Point): boolean {
    const { chart } = this.manager;
    if (this.manager.getDragMode() !== 'pan' || !isBLAC(chart)) return false;
    const [dx, dy] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
    return isHorizontal(chart) ? dx > dy : dy > dx;
  }
}
