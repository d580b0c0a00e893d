import { isMotionReduced } from '../kernel/animation/motion.ts';
import { Timer } from '../plx/anim/timer.ts';
import type { Point } from '../plx/geom/point.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { COUNTED_STEPS, calculateFling, type DragStep, type Fling, LAST_TICK, remainingSpeedAt } from './fling.ts';
import { isAlmostEqual } from './limits.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

/** Movement tolerance of a click along each axis, in pixels. */
export const CLICK_TOLERANCE = 3;
/** Time after its last move until a pointer counts as resting, in milliseconds. */
const REST_TIME = 60;

/**
 * Pans the content with a pointer. Content that is released in motion glides on. Points can be in any coordinate space
 * that scrolls with the page, but all points of a drag must use the same one.
 */
export class PanDrag {
  readonly #canvas: PanZoomCanvas;
  readonly #restTimer = new Timer(REST_TIME, () => this.#reportReady(), 1);
  #glideTimer: Timer | undefined;
  /** Position that gliding content would have without limits. */
  #glidePosition = { x: 0, y: 0 };
  #pressPoint: Point | undefined;
  /** Position of the content when the drag began. Undefined before the first move. */
  #startPosition: { readonly x: number; readonly y: number } | undefined;
  #lastMove: { readonly at: Point; readonly time: number } | undefined;
  #steps: DragStep[] = [];

  constructor(canvas: PanZoomCanvas) {
    this.#canvas = canvas;
  }

  isPanning(): boolean {
    return this.#startPosition !== undefined;
  }

  getPress(): Point | undefined {
    return this.#pressPoint;
  }

  exceedsClickTolerance({ x, y }: Point): boolean {
    return (
      !!this.#pressPoint &&
      Math.max(Math.abs(x - this.#pressPoint.x), Math.abs(y - this.#pressPoint.y)) > CLICK_TOLERANCE
    );
  }

  /** Starts a new drag at this point, and stops gliding content. */
  press(at: Point): void {
    this.stopGliding();
    if (this.isPanning()) this.#endPanning();
    this.#pressPoint = at;
    this.#lastMove = { at, time: performance.now() };
  }

  moveTo(at: Point): void {
    const [press, lastMove] = [this.#pressPoint, this.#lastMove];
    if (!press || !lastMove) return;
    const start = this.#startPosition ?? this.#beginPanning();
    this.#canvas.panTo(start.x + at.x - press.x, start.y + at.y - press.y, undefined, true);
    const time = performance.now();
    this.#lastMove = { at, time };
    this.#steps = [
      ...this.#steps.slice(1 - COUNTED_STEPS),
      { dt: time - lastMove.time, dx: at.x - lastMove.at.x, dy: at.y - lastMove.at.y },
    ];
    if (!this.#restTimer.isRunning()) this.#canvas.getView().dispatchEvent({ type: 'notready' });
    this.#restTimer.reset();
    this.#restTimer.start();
  }

  /** Ends the drag. Content that isn't moving only returns to its limits. */
  release(): void {
    const isMoving = this.#restTimer.isRunning() && !isMotionReduced();
    const fling = isMoving ? calculateFling(this.#steps) : undefined;
    const { x, y } = this.#getUnlimitedPosition();
    if (this.isPanning()) this.#endPanning();
    this.#pressPoint = undefined;
    if (fling && this.#canvas.isPanningEnabled()) this.#glideOn(x, y, fling);
    else this.returnToLimits();
  }

  /** Ends the drag without gliding, because the pointer now does something else. */
  abandon(): void {
    if (this.isPanning()) this.#endPanning();
    this.#pressPoint = undefined;
  }

  /** Adjusts a drag after the owner has moved the content, so that it continues from there. */
  shift(dx: number, dy: number): void {
    if (this.#startPosition) this.#startPosition = { x: this.#startPosition.x + dx, y: this.#startPosition.y + dy };
    this.#glidePosition = { x: this.#glidePosition.x + dx, y: this.#glidePosition.y + dy };
  }

  stopGliding(): void {
    if (!this.#glideTimer) return;
    this.#glideTimer.stop();
    this.#glideTimer = undefined;
    this.#reportReady();
  }

  /** Returns content to its limits, unless it's still gliding. */
  returnToLimits(): void {
    if (!this.#glideTimer && this.#canvas.IsElasticConstraints()) this.#canvas.SetElasticConstraints(false);
  }

  destroy(): void {
    this.#restTimer.stop();
    this.#glideTimer?.stop();
    this.#glideTimer = undefined;
  }

  #beginPanning(): { readonly x: number; readonly y: number } {
    const canvas = this.#canvas;
    canvas.FireListener(EventFactory.newPanEvent('dragPanBegin'));
    canvas.SetElasticConstraints(true);
    this.#steps = [];
    this.#startPosition = { x: canvas.getPanX(), y: canvas.getPanY() };
    return this.#startPosition;
  }

  #endPanning(): void {
    this.#canvas.FireListener(EventFactory.newPanEvent('dragPanEnd'));
    this.#startPosition = undefined;
    this.#restTimer.reset();
  }

  /** Returns the position that the content would have without limits. */
  #getUnlimitedPosition(): { readonly x: number; readonly y: number } {
    const [start, press, at] = [this.#startPosition, this.#pressPoint, this.#lastMove?.at];
    if (!start || !press || !at) return { x: this.#canvas.getPanX(), y: this.#canvas.getPanY() };
    return { x: start.x + at.x - press.x, y: start.y + at.y - press.y };
  }

  #glideOn(startX: number, startY: number, { vx, vy, interval }: Fling): void {
    const canvas = this.#canvas;
    this.#glidePosition = { x: startX, y: startY };
    let tick = 0;
    const glide = new Timer(interval, () => {
      tick++;
      const [dx, dy] = [remainingSpeedAt(tick) * vx * interval, remainingSpeedAt(tick) * vy * interval];
      this.shift(dx, dy);
      const { x, y } = this.#glidePosition;
      canvas.panTo(x, y, undefined, true);
      const direction = canvas.getPanDir();
      const isHorizontal = direction === 'auto' ? Math.abs(vx) > Math.abs(vy) : direction === 'x';
      // Checks only the main axis: along the other one, content that is smaller than the canvas is always at a limit.
      const [overshoot, step] = isHorizontal ? [canvas.getPanX() - x, dx] : [canvas.getPanY() - y, dy];
      const isAtLimit = Math.abs(overshoot) > Math.abs(step) && !isAlmostEqual(overshoot, 0);
      if (tick < LAST_TICK && !isAtLimit) return;
      glide.stop();
      this.#glideTimer = undefined;
      this.returnToLimits();
    });
    this.#glideTimer = glide;
    glide.start();
  }

  #reportReady(): void {
    this.#canvas.getView().dispatchEvent(EventFactory.newReadyEvent());
  }
}
