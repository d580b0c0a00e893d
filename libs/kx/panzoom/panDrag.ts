import { isMotionReduced } from '../kernel/animation/motion.ts';
import { Timer } from '../plx/anim/timer.ts';
import type { Point } from '../plx/geom/point.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { COUNTED_STEPS, type DragStep, type Fling, flingOf, LAST_TICK, paceAt } from './fling.ts';
import { isSame } from './limits.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

/** Within so many pixels on either axis a press is a click. */
export const SLACK = 3;
/** For so long after its last move a pointer counts as moving, in milliseconds. */
const REST_TIME = 60;

/**
 * Moves the content with a pointer. When the user lets go of it in motion, it glides on. Points are in any space that moves with the
 * page, as long as it is the same for all of one drag.
 */
export class PanDrag {
  readonly #canvas: PanZoomCanvas;
  readonly #rest = new Timer(REST_TIME, () => this.#tellReady(), 1);
  #glide: Timer | undefined;
  /** Where gliding content would be without limits. */
  #glideAt = { x: 0, y: 0 };
  #press: Point | undefined;
  /** Where the content was when the drag began; undefined before the first move. */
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

  hasLeftPress({ x, y }: Point): boolean {
    return !!this.#press && Math.max(Math.abs(x - this.#press.x), Math.abs(y - this.#press.y)) > SLACK;
  }

  /** Content that glides stops under the pointer. */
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

  /** Lets go. Without any motion the content only returns to where it may be. */
  release(): void {
    const isMoving = this.#rest.isRunning() && !isMotionReduced();
    const fling = isMoving ? flingOf(this.#steps) : undefined;
    const { x, y } = this.#target();
    if (this.isPanning()) this.#endPanning();
    this.#press = undefined;
    if (fling && this.#canvas.isPanningEnabled()) this.#glideOn(x, y, fling);
    else this.settle();
  }

  /** Ends the drag where it is, since the pointer does something else from here on. */
  abandon(): void {
    if (this.isPanning()) this.#endPanning();
    this.#press = undefined;
  }

  /** For content that its owner has moved in the middle of a drag, which goes on from there. */
  shift(dx: number, dy: number): void {
    if (this.#from) this.#from = { x: this.#from.x + dx, y: this.#from.y + dy };
    this.#glideAt = { x: this.#glideAt.x + dx, y: this.#glideAt.y + dy };
  }

  stopGliding(): void {
    if (!this.#glide) return;
    this.#glide.stop();
    this.#glide = undefined;
    this.#tellReady();
  }

  /** Takes content back that was left beyond its limits, once it no longer glides. */
  settle(): void {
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

  /** Where the content would be without limits. */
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
      const [dx, dy] = [paceAt(tick) * vx * interval, paceAt(tick) * vy * interval];
      this.shift(dx, dy);
      const { x, y } = this.#glideAt;
      canvas.panTo(x, y, undefined, true);
      const direction = canvas.getPanDir();
      const isSideways = direction === 'auto' ? Math.abs(vx) > Math.abs(vy) : direction === 'x';
      // Along the other axis, content that is smaller than the canvas is always at a limit.
      const [behind, step] = isSideways ? [canvas.getPanX() - x, dx] : [canvas.getPanY() - y, dy];
      const isStopped = Math.abs(behind) > Math.abs(step) && !isSame(behind, 0);
      if (tick < LAST_TICK && !isStopped) return;
      glide.stop();
      this.#glide = undefined;
      this.settle();
    });
    this.#glide = glide;
    glide.start();
  }

  #tellReady(): void {
    this.#canvas.getView().dispatchEvent(EventFactory.newReadyEvent());
  }
}
