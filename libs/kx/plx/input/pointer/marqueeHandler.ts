import './marquee.css';
import type { Point } from '../../geom/point.ts';
import { Rectangle } from '../../geom/rectangle.ts';
import type { Container } from '../../scene/container.ts';
import type { SolidFill } from '../../scene/solidFill.ts';
import { Stroke } from '../../scene/stroke.ts';
import { Rect } from '../../shapes/rect.ts';
import { EventFactory, type MarqueeArea } from '../eventFactory.ts';
import { GlassPane } from './glassPane.ts';

export type MarqueeEvent = ReturnType<typeof EventFactory.newMarqueeEvent>;

export interface MarqueeOptions {
  readonly fill: SolidFill;
  /** Only the color and opacity are used. */
  readonly stroke: Stroke;
  /** A marquee that can't be resized along an axis covers the whole bounds there. */
  readonly isHorizontalAllowed?: boolean;
  readonly isVerticalAllowed?: boolean;
  /**
   * Areas beside the bounds, such as the axes of a chart. A marquee that begins there can be resized only along that
   * axis.
   */
  readonly horizontalAxisBounds?: Rectangle;
  readonly verticalAxisBounds?: Rectangle;
}

interface Drag {
  readonly origin: Point;
  readonly isHorizontal: boolean;
  readonly isVertical: boolean;
  readonly outer: Rect;
  readonly inner: Rect;
}

const STROKE_WIDTH = 1;

const contains = (box: Rectangle | undefined, { x, y }: Point) => !!box?.containsPoint(x, y);

/** Returns the range between two positions, limited to the bounds. */
function spanBetween(from: number, to: number, min: number, extent: number): readonly [start: number, extent: number] {
  const end = Math.max(min, Math.min(min + extent, to));
  return [Math.min(from, end), Math.abs(end - from)];
}

/**
 * Draws the rectangle with which the user selects items or zooms in, and reports its position. Points are in the
 * coordinates of the stage, everything else in those of the container.
 */
export class MarqueeHandler {
  readonly #container: Container;
  readonly #bounds: Rectangle;
  readonly #options: MarqueeOptions;
  readonly #glassPane: GlassPane;
  #drag: Drag | undefined;

  constructor(container: Container, bounds: Rectangle, glassPaneBounds: Rectangle, options: MarqueeOptions) {
    this.#container = container;
    this.#bounds = bounds;
    this.#options = options;
    this.#glassPane = new GlassPane(container, glassPaneBounds);
  }

  /** Whether the user is drawing a marquee. */
  isActive(): boolean {
    return this.#drag !== undefined;
  }

  /** Continues a marquee that the user began in the previous drawing. */
  takeOver(previousHandler: MarqueeHandler): void {
    const drag = previousHandler.#drag;
    this.#drag = drag;
    if (!drag || !previousHandler.cancelMarquee()) return;
    this.#showMarquee(drag);
  }

  getGlassPane(): Rect {
    return this.#glassPane.node;
  }

  getCursor(point: Point): string {
    const local = this.#container.stageToLocal(point);
    const { horizontalAxisBounds, verticalAxisBounds } = this.#options;
    const isInside = [this.#bounds, horizontalAxisBounds, verticalAxisBounds].some((box) => contains(box, local));
    return isInside ? 'crosshair' : 'inherit';
  }

  processDragStart(point: Point, isAdding: boolean): MarqueeEvent | undefined {
    if (this.#drag) return undefined;
    const origin = this.#container.stageToLocal(point);
    const { isHorizontalAllowed = true, isVerticalAllowed = true } = this.#options;
    const isInside = contains(this.#bounds, origin);
    const isInVerticalAxis = !isInside && contains(this.#options.verticalAxisBounds, origin);
    const isInHorizontalAxis = !isInside && !isInVerticalAxis && contains(this.#options.horizontalAxisBounds, origin);
    if (!isInside && !isInVerticalAxis && !isInHorizontalAxis) return undefined;
    this.#drag = {
      origin,
      isHorizontal: isHorizontalAllowed && !isInVerticalAxis,
      isVertical: isVerticalAllowed && !isInHorizontalAxis,
      outer: this.#createOuter(),
      inner: this.#createInner(),
    };
    return this.#newEvent('start', this.#drag, new Rectangle(origin.x, origin.y), isAdding);
  }

  processDragMove(point: Point, isAdding: boolean): MarqueeEvent | undefined {
    const drag = this.#drag;
    if (!drag) return undefined;
    const { outer, inner, origin } = drag;
    this.#showMarquee(drag);
    const { x, y } = this.#container.stageToLocal(point);
    const area = this.#bounds.clone();
    const innerArea = area.clone();
    if (drag.isHorizontal) {
      [area.x, area.w] = spanBetween(origin.x, x, area.x, area.w);
      [innerArea.x, innerArea.w] = [area.x + STROKE_WIDTH, Math.max(0, area.w - 2 * STROKE_WIDTH)];
    }
    if (drag.isVertical) {
      [area.y, area.h] = spanBetween(origin.y, y, area.y, area.h);
      [innerArea.y, innerArea.h] = [area.y + STROKE_WIDTH, Math.max(0, area.h - 2 * STROKE_WIDTH)];
    }
    outer.setRect(area);
    inner.setRect(innerArea);
    return this.#newEvent('move', drag, area, isAdding);
  }

  /** Reports the area of the last move. Returns undefined if there was none. */
  processDragEnd(_point: Point | undefined, isAdding: boolean): MarqueeEvent | undefined {
    const drag = this.#drag;
    if (!drag || !this.cancelMarquee()) return undefined;
    const { outer } = drag;
    const area = new Rectangle(outer.getX(), outer.getY(), outer.getWidth(), outer.getHeight());
    return this.#newEvent('end', drag, area, isAdding);
  }

  /** Removes the marquee without an event. Returns whether it was visible. */
  cancelMarquee(): boolean {
    this.#drag = undefined;
    if (!this.#glassPane.isShown()) return false;
    this.getGlassPane().removeChildren();
    this.#glassPane.hide();
    return true;
  }

  #showMarquee({ outer, inner }: Drag): void {
    if (this.#glassPane.isShown()) return;
    this.#glassPane.show();
    for (const node of [outer, inner]) this.getGlassPane().addChild(node);
  }

  #newEvent(subtype: MarqueeEvent['subtype'], drag: Drag, { x, y, w, h }: Rectangle, isAdding: boolean): MarqueeEvent {
    const area: MarqueeArea = {
      x: drag.isHorizontal ? x : undefined,
      w: drag.isHorizontal ? w : undefined,
      y: drag.isVertical ? y : undefined,
      h: drag.isVertical ? h : undefined,
    };
    return EventFactory.newMarqueeEvent(subtype, area, isAdding);
  }

  #createOuter(): Rect {
    const { fill, stroke } = this.#options;
    const outer = this.#createRect('kx-plx-marquee');
    outer.setFill(fill);
    outer.setStroke(new Stroke(stroke.getColor(), stroke.getAlpha(), STROKE_WIDTH));
    return outer;
  }

  #createInner(): Rect {
    const inner = this.#createRect('kx-plx-marquee-inner-area');
    inner.setFill();
    return inner;
  }

  #createRect(className: string): Rect {
    const rect = new Rect(this.#container.getCtx());
    rect.setClassName(className);
    rect.setMouseEnabled(false);
    rect.setPixelHinting(true);
    return rect;
  }
}
