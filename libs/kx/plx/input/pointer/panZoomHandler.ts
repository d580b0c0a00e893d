import type { Point } from '../../geom/point.ts';
import type { Rectangle } from '../../geom/rectangle.ts';
import type { Container } from '../../scene/container.ts';
import { ToolkitUtils } from '../../scene/toolkitUtils.ts';
import { Agent } from '../../util/agent.ts';
import { EventFactory } from '../eventFactory.ts';
import { GlassPane } from './glassPane.ts';
import { NO_STEPS, stepsOfPan, stepsOfPinch, stepsTowards, withTotals } from './rangeSteps.ts';

export type PanZoomEvent = ReturnType<typeof EventFactory.newPanZoomEvent>;

type Fingers = readonly [Point, Point];

/**
 * Calculates how far the edges of the visible range move when the user drags, pinches, turns the wheel or presses a
 * key. Doesn't move anything itself. Points are in the coordinates of the stage, the bounds in those of the container.
 */
export class PanZoomHandler {
  readonly #container: Container;
  readonly #bounds: Rectangle;
  readonly #glassPane: GlassPane;
  readonly #zoomRate: number;
  #pan: { readonly origin: Point; last: Point } | undefined;
  #pinch: { readonly origin: Fingers; last: Fingers } | undefined;

  /** `zoomRate` is the share by which one line of the wheel moves the edges closer together. */
  constructor(container: Container, bounds: Rectangle, glassPaneBounds: Rectangle, zoomRate: number) {
    this.#container = container;
    this.#bounds = bounds;
    this.#glassPane = new GlassPane(container, glassPaneBounds);
    this.#zoomRate = zoomRate;
  }

  /** Whether the user is panning or pinching. */
  isActive(): boolean {
    return this.#pan !== undefined || this.#pinch !== undefined;
  }

  /** Continues a gesture that the user began in the previous drawing. */
  takeOver(previousHandler: PanZoomHandler): void {
    this.#pan = previousHandler.#pan;
    this.#pinch = previousHandler.#pinch;
    if (!previousHandler.#glassPane.isShown()) return;
    previousHandler.#glassPane.hide();
    this.#glassPane.show();
  }

  isWithinBounds(point: Point): boolean {
    return this.#isInside(this.#toLocal(point));
  }

  getCursor(point?: Point): string {
    if (point && !this.isWithinBounds(point)) return 'inherit';
    return this.#pan ? ToolkitUtils.getGrabbingCursor() : ToolkitUtils.getGrabCursor();
  }

  processDragStart(point: Point): PanZoomEvent | undefined {
    const local = this.#toLocal(point);
    if (this.#pan || !this.#isInside(local)) return undefined;
    this.#pan = { origin: local, last: local };
    return EventFactory.newPanZoomEvent('panStart', withTotals(NO_STEPS));
  }

  processDragMove(point: Point): PanZoomEvent | undefined {
    if (!this.#pan) return undefined;
    this.#glassPane.show();
    return this.#panTo('panMove', this.#pan, this.#toLocal(point));
  }

  /** Returns undefined after a press without a move. */
  processDragEnd(point?: Point): PanZoomEvent | undefined {
    const pan = this.#pan;
    this.#pan = undefined;
    if (!pan || !this.#glassPane.isShown()) return undefined;
    this.#glassPane.hide();
    return this.#panTo('panEnd', pan, point ? this.#toLocal(point) : pan.last);
  }

  processMouseWheel(point: Point, delta: number): PanZoomEvent | undefined {
    const local = this.#toLocal(point);
    if (!this.#isInside(local)) return undefined;
    return EventFactory.newPanZoomEvent('zoom', withTotals(stepsTowards(local, delta * this.#zoomRate, this.#bounds)));
  }

  processPinchStart(one: Point, other: Point): PanZoomEvent | undefined {
    const fingers: Fingers = [this.#toLocal(one), this.#toLocal(other)];
    if (this.#pinch || !fingers.every((point) => this.#isInside(point))) return undefined;
    this.#pinch = { origin: fingers, last: fingers };
    return EventFactory.newPanZoomEvent('pinchStart', withTotals(NO_STEPS));
  }

  processPinchMove(one: Point, other: Point): PanZoomEvent | undefined {
    const pinch = this.#pinch;
    if (!pinch) return undefined;
    const fingers: Fingers = [this.#toLocal(one), this.#toLocal(other)];
    const steps = stepsOfPinch(pinch.last, fingers, this.#bounds);
    pinch.last = fingers;
    return EventFactory.newPanZoomEvent(
      'pinchMove',
      withTotals(steps, stepsOfPinch(pinch.origin, fingers, this.#bounds)),
    );
  }

  processPinchEnd(): PanZoomEvent | undefined {
    const pinch = this.#pinch;
    this.#pinch = undefined;
    if (!pinch) return undefined;
    const totals = stepsOfPinch(pinch.origin, pinch.last, this.#bounds);
    return EventFactory.newPanZoomEvent('pinchEnd', withTotals(NO_STEPS, totals));
  }

  /** Zooms around the center. Factors above 1 enlarge the content. */
  zoomBy(factor: number): PanZoomEvent {
    const steps = stepsTowards(this.#bounds.getCenter(), 1 - 1 / factor, this.#bounds);
    return EventFactory.newPanZoomEvent('zoom', withTotals(steps));
  }

  /** Pans by shares of the width and height. `shareX` follows the reading direction. */
  panBy(shareX: number, shareY: number): PanZoomEvent {
    const dx = shareX * this.#bounds.w * (Agent.isRightToLeft(this.#container.getCtx()) ? -1 : 1);
    const dy = shareY * this.#bounds.h;
    return EventFactory.newPanZoomEvent('panEnd', withTotals({ dxMin: dx, dxMax: dx, dyMin: dy, dyMax: dy }));
  }

  #panTo(subtype: 'panMove' | 'panEnd', pan: { readonly origin: Point; last: Point }, to: Point): PanZoomEvent {
    const { origin, last } = pan;
    pan.last = to;
    return EventFactory.newPanZoomEvent(subtype, withTotals(stepsOfPan(last, to), stepsOfPan(origin, to)));
  }

  #toLocal(point: Point): Point {
    return this.#container.stageToLocal(point);
  }

  #isInside({ x, y }: Point): boolean {
    return this.#bounds.containsPoint(x, y);
  }
}
