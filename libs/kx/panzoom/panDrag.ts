import { isMotionReduced } from '../kernel/animation/motion.ts';
import { Timer } from '../plx/anim/timer.ts';
import type { Point } from '../plx/geom/point.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { COUNTED_STEPS, calculateFling, type DragStep, type Fling, LAST_TICK, remainingSpeedAt } from './fling.ts';
import { isAlmostEqual } from './limits.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

/** Movement tolerance of a click along each axis, in pixels. */
export const SLACK = 3;
/** Time after its last move until a pointer counts as resting, in milliseconds. */
const REST_TIME = 60;

/**
 * Pans the content with a pointer. Content that is released in motion glides on. Points can be in any coordinate space
 * that scrolls with the page, but all points of a drag must use the same one.
 */
export class PanDrag {
  readonly #canvas: PanZoomCanvas;
  readonly #rest = new Timer(REST_TIME, () => this.#reportReady(), 1);
  #glide: Timer | undefined;
  /** Position that gliding content would have without limits. */
  #glideAt = { x: 0, y: 0 };
  #press: Point | undefined;
  /** Position of the content when the drag began. Undefined before the first move. */
  #from: { readonly x: number; readonly y: number } | undefined;
  #last: { readonly at: Point; readonly time: number } | undefined;
  #steps: DragStep[] = [];

  constructor(canvas: PanZoomCanvas) {
    this.#canvas = canvas;
  }

  isPanning(): boolean {
    return this.#from !== undefined;
  }

  getPress(): Point | undefined {
    return this.#press;
  }

  exceedsClickTolerance({ x, y }: Point): boolean {
    return !!this.#press && Math.max(Math.abs(x - this.#press.x), Math.abs(y - this.#press.y)) > SLACK;
  }

  /** Starts a new drag at this point, and stops gliding content. */
  press(at: Point): void {
    this.stopGliding();
    if (this.isPanning()) this.#endPanning();
    this.#press = at;
    this.#last = { at, time: performance.now() };
  }

  moveTo(at: Point): void {
    const [press, last] = [this.#press, this.#last];
    if (!press || !last) return;
    const from = this.#from ?? this.#beginPanning();
    this.#canvas.panTo(from.x + at.x - press.x, from.y + at.y - press.y, undefined, true);
    const time = performance.now();
    this.#last = { at, time };
    this.#steps = [
      ...this.#steps.slice(1 - COUNTED_STEPS),
      { dt: time - last.time, dx: at.x - last.at.x, dy: at.y - last.at.y },
    ];
    if (!this.#rest.isRunning()) this.#canvas.getView().dispatchEvent({ type: 'notready' });
    this.#rest.reset();
    this.#rest.start();
  }

  /** Ends the drag. Content that isn't moving only returns to its limits. */
  release(): void {
    const isMoving = this.#rest.isRunning() && !isMotionReduced();
    const fling = isMoving ? calculateFling(this.#steps) : undefined;
    const { x, y } = this.#target();
    if (this.isPanning()) this.#endPanning();
    this.#press = undefined;
    if (fling && this.#canvas.isPanningEnabled()) this.#glideOn(x, y, fling);
    else this.returnToLimits();
  }

  /** Ends the drag without gliding, because the pointer now does something else. */
  abandon(): void {
    if (this.isPanning()) this.#endPanning();
    this.#press = undefined;
  }

  /** Adjusts a drag after the owner has moved the content, so that it continues from there. */
  shift(dx: number, dy: number): void {
    if (this.#from) this.#from = { x: this.#from.x + dx, y: this.#from.y + dy };
    this.#glideAt = { x: this.#glideAt.x + dx, y: this.#glideAt.y + dy };
  }

  stopGliding(): void {
    if (!this.#glide) return;
    this.#glide.stop();
    this.#glide = undefined;
    this.#reportReady();
  }

  /** Returns content to its limits, unless it's still gliding. */
  returnToLimits(): void {
    if (!this.#glide && this.#canvas.IsElasticConstraints()) this.#canvas.SetElasticConstraints(false);
  }

  destroy(): void {
    this.#rest.stop();
    this.#glide?.stop();
    this.#glide = undefined;
  }

  #beginPanning(): { readonly x: number; readonly y: number } {
    const canvas = this.#canvas;
    canvas.FireListener(EventFactory.newPanEvent('dragPanBegin'));
    canvas.SetElasticConstraints(true);
    this.#steps = [];
    this.#from = { x: canvas.getPanX(), y: canvas.getPanY() };
    return this.#from;
  }

  #endPanning(): void {
    this.#canvas.FireListener(EventFactory.newPanEvent('dragPanEnd'));
    this.#from = undefined;
    this.#rest.reset();
  }

  /** Returns the position that the content would have without limits. */
  #target(): { readonly x: number; readonly y: number } {
    const [from, press, at] = [this.#from, this.#press, this.#last?.at];
    if (!from || !press || !at) return { x: this.#canvas.getPanX(), y: this.#canvas.getPanY() };
    return { x: from.x + at.x - press.x, y: from.y + at.y - press.y };
  }

  #glideOn(startX: number, startY: number, { vx, vy, interval }: Fling): void {
    const canvas = this.#canvas;
    this.#glideAt = { x: startX, y: startY };
    let tick = 0;
    const glide = new Timer(interval, () => {
      tick++;
      const [dx, dy] = [remainingSpeedAt(tick) * vx * interval, remainingSpeedAt(tick) * vy * interval];
      this.shift(dx, dy);
      const { x, y } = this.#glideAt;
      canvas.panTo(x, y, undefined, true);
      const direction = canvas.getPanDir();
      const isSideways = direction === 'auto' ? Math.abs(vx) > Math.abs(vy) : direction === 'x';
      // Along the other axis, content that is smaller than the canvas is always at a limit.
      const [behind, step] = isSideways ? [canvas.getPanX() - x, dx] : [canvas.getPanY() - y, dy];
      const isStopped = Math.abs(behind) > Math.abs(step) && !isAlmostEqual(behind, 0);
      if (tick < LAST_TICK && !isStopped) return;
      glide.stop();
      this.#glide = undefined;
      this.returnToLimits();
    });
    this.#glide = glide;
    glide.start();
  }

  #reportReady(): void {
    this.#canvas.getView().dispatchEvent(EventFactory.newReadyEvent());
  }
}
