/*
 * Translates mouse drags, wheel turns and two-finger pinches into calls on a `BarStage`. A drag
 * builds a marquee and reports the bars that it touches through `selectBars`. Wheel and pinch go
 * through a `PanZoomHandler`, whose result `#zoomScale` converts from pixels to fractions before
 * it calls `showPart`. Page coordinates pass through `#toStage` first, so the handlers work in the
 * coordinates of the drawing. The owner has to call `destroy` to cancel a marquee and remove the
 * drag listeners.
 */
import * as toolkit from 'kxs/kxplx-toolkit';
import type { Bar } from './bar.ts';

/** The component that the gestures change. `shownPart` is the visible part of the scale, from 0 to 1. */
export interface BarStage extends toolkit.Container {
  readonly bars: readonly Bar[];
  readonly scaleArea: toolkit.Rectangle;
  readonly shownPart: readonly [from: number, to: number];
  showPart(from: number, to: number): void;
}

const PINCH = 'pinch';
const ZOOM_RATE = 0.05;
/**
 * Limits zooming to a fifth of the scale, which makes the bars at most five times as long.
 */
const MIN_PART = 0.2;

/** Selects bars with a marquee that the mouse draws, and zooms the scale with the mouse wheel or two fingers. */
export class BarGestures {
  readonly #stage: BarStage;
  readonly #selectBars: (bars: readonly Bar[], isAdding: boolean, isDone: boolean) => void;
  /**
   * Stays undefined on touch devices, where the constructor returns early.
   */
  readonly #endDrags: (() => void) | undefined;
  #marquee: toolkit.MarqueeHandler | undefined;
  #panZoom: toolkit.PanZoomHandler | undefined;

  constructor(
    stage: BarStage,
    isBesideBars: (event: toolkit.PointerEvents) => boolean,
    selectBars: (bars: readonly Bar[], isAdding: boolean, isDone: boolean) => void,
  ) {
    this.#stage = stage;
    this.#selectBars = selectBars;
    // On touch devices, dragging scrolls the page.
    if (toolkit.Agent.isTouchDevice()) return;
    this.#endDrags = toolkit.SvgDocumentUtils.addDragListeners(stage, {
      // The test for bars comes first, so a press on a bar creates no marquee.
      start: (event) => isBesideBars(event) && this.#begin(event),
      move: (event) => this.#drag(event, false),
      end: (event) => this.#drag(event, true),
    });
  }

  destroy(): void {
    this.#marquee?.cancelMarquee();
    this.#endDrags?.();
  }

  /** Returns whether the event was over the scale. */
  turnWheel({ pageX, pageY, wheelDelta = 0 }: toolkit.MouseEvent): boolean {
    // Each wheel event gets a new handler, because a redraw replaces `scaleArea` and an older
    // handler would keep the former bounds.
    const event = this.#newPanZoom().processMouseWheel(this.#toStage({ pageX, pageY }), wheelDelta);
    if (event) this.#zoomScale(event);
    return event !== undefined;
  }

  beginPinch(event: toolkit.TouchEvent, touches: toolkit.TouchManager): void {
    const [one, other, ...rest] = event.touches;
    // Only exactly two fingers count as a pinch. A third one starts nothing.
    if (!one || !other || rest.length > 0) return;
    this.#panZoom = this.#newPanZoom();
    if (!this.#panZoom.processPinchStart(this.#toStage(one), this.#toStage(other))) return;
    // The block is set only after the pinch has been accepted, and `end` lifts it again.
    touches.blockTouchHold();
    const move = (moved: toolkit.TouchEvent) => {
      const [first, second] = moved.touches;
      const step = first && second && this.#panZoom?.processPinchMove(this.#toStage(first), this.#toStage(second));
      // Runs even if this move doesn't change the zoom, so the browser doesn't scroll the page
      // during the pinch.
      moved.preventDefault();
      if (step) this.#zoomScale(step);
    };
    const end = () => {
      this.#panZoom?.processPinchEnd();
      touches.unblockTouchHold();
    };
    // Both fingers share the callbacks. `followPinch` passes the same name to the touch manager to
    // reach them.
    for (const { identifier } of [one, other]) touches.saveProcessedTouch(identifier, PINCH, { move, end });
  }

  followPinch(event: toolkit.TouchEvent, touches: toolkit.TouchManager): void {
    // Every type other than a move is treated as the end of the touch.
    if (event.type === toolkit.TouchEvent.TOUCHMOVE) touches.processAssociatedTouchMove(event, PINCH);
    else touches.processAssociatedTouchEnd(event, PINCH);
  }

  #begin(event: toolkit.PointerEvents): boolean {
    if (!(event instanceof toolkit.MouseEvent)) return false;
    // Reaches from the left edge of the drawing to the right end of the scale, not just across the
    // scale itself.
    const bounds = new toolkit.Rectangle(
      0,
      0,
      this.#stage.scaleArea.x + this.#stage.scaleArea.w,
      this.#stage.scaleArea.h,
    );
    this.#marquee = new toolkit.MarqueeHandler(this.#stage, bounds, bounds, {
      fill: new toolkit.SolidFill('var(--accent)', 0.12),
      stroke: new toolkit.Stroke('var(--accent)'),
    });
    return this.#marquee.processDragStart(this.#toStage(event), event.ctrlKey) !== undefined;
  }

  #drag(event: toolkit.PointerEvents, isDone: boolean): void {
    if (!(event instanceof toolkit.MouseEvent)) return;
    const point = this.#toStage(event);
    const area = isDone
      ? this.#marquee?.processDragEnd(point, event.ctrlKey)
      : this.#marquee?.processDragMove(point, event.ctrlKey);
    if (!area) return;
    const box = new toolkit.Rectangle(area.x, area.y, area.w, area.h);
    // Bars are measured in the coordinates of the stage, like the marquee. Touching the box is
    // enough; a bar needn't lie inside it.
    const touchedBars = this.#stage.bars.filter(({ node }) => node.getDimensions(this.#stage).intersects(box));
    this.#selectBars(touchedBars, area.ctrlKey, isDone);
  }

  #newPanZoom(): toolkit.PanZoomHandler {
    const { scaleArea } = this.#stage;
    return new toolkit.PanZoomHandler(this.#stage, scaleArea, scaleArea, ZOOM_RATE);
  }

  /**
   * Converts shifts of both ends in pixels to a new visible part. With the whole scale visible on
   * 400 pixels, one pixel is 0.0025. For `dxMin` 40 and `dxMax` -40, the part becomes 1 - 80 ×
   * 0.0025 = 0.8 and the start 0.1, so 0.1 to 0.9 is shown.
   */
  #zoomScale({ dxMin, dxMax }: toolkit.PanZoomEvent): void {
    const { shownPart, scaleArea } = this.#stage;
    const [from, to] = shownPart;
    const isRightToLeft = toolkit.Agent.isRightToLeft(this.#stage.getCtx());
    // In right-to-left languages the scale runs the other way, so the two shifts swap places and
    // signs.
    const [first, last] = isRightToLeft ? [-dxMax, -dxMin] : [dxMin, dxMax];
    const perPixel = (to - from) / scaleArea.w;
    const part = Math.min(1, Math.max(MIN_PART, to - from + (last - first) * perPixel));
    // The size is settled before the start, so that the end can't pass 1. For a part of 0.2, a
    // start of 0.9 is pulled back to 0.8.
    const start = Math.min(1 - part, Math.max(0, from + first * perPixel));
    this.#stage.showPart(start, start + part);
  }

  #toStage({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): toolkit.Point {
    return this.#stage.getCtx().pageToStageCoords(pageX, pageY);
  }
}
