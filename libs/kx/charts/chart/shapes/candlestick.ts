/*
 * Draws a candlestick as a box for the change from open to close, in front of a thinner box for
 * the range from low to high. Coordinates are kept in one object, and each new set of them goes
 * through `#layOut`, which resizes the existing boxes. Styles, selection and hover are passed on
 * to whichever boxes exist. Animations use a list of six numbers that has the same length with or
 * without a range.
 */
import type { Playable } from '../../../plx/anim/playable.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import type { Stroke } from '../../../plx/scene/stroke.ts';
import type { ChartView } from '../contract.ts';
import { growFrom, moveFrom, shrinkTo } from './barAnimations.ts';
import { FramedRect } from './framedRect.ts';

/** Coordinates of a candlestick. Without `low` and `high`, only the change is drawn. */
export interface CandlestickCoords {
  /** Center of the candlestick. */
  readonly x: number;
  readonly width: number;
  readonly open: number;
  readonly close: number;
  readonly low?: number | undefined;
  readonly high?: number | undefined;
}

/**
 * Share of the candlestick's width that the range takes up. A width of 20 gives 2 * floor(4 / 2) +
 * 1 = 5 pixels, and a width of 4 gives 1, which is the minimum.
 */
const RANGE_SHARE = 0.2;

/** Returns an odd number of pixels, so that the range has a middle. */
const widthOfRange = (width: number) => 2 * Math.floor((width * RANGE_SHARE) / 2) + 1;

/** Returns a box between two y coordinates. It is at least one pixel high. */
function createBox(x: number, width: number, one: number, other: number): Rectangle {
  // The y coordinates can come in either order. If they are equal, as when open equals close, the
  // box is still one pixel high and stays visible.
  const top = Math.min(one, other);
  return new Rectangle(x - width / 2, top, width, Math.max(1, Math.abs(one - other)));
}

/** Shows the change of a price from open to close, in front of the whole range that it reached. */
export class ChartCandlestick extends Container {
  /**
   * Decided once in the constructor. Later coordinates can move the range but can't add or remove
   * it.
   */
  readonly #range: FramedRect | undefined;
  readonly #change: FramedRect;
  #coords: CandlestickCoords;

  constructor(chart: ChartView, coords: CandlestickCoords) {
    super(chart.getCtx());
    this.#coords = coords;
    this.#range = coords.low === undefined || coords.high === undefined ? undefined : new FramedRect(chart.getCtx());
    this.#change = new FramedRect(chart.getCtx());
    // The range is added first so that the change is in front of it.
    if (this.#range) this.addChild(this.#range);
    this.addChild(this.#change);
    this.#layOut();
  }

  getChangeShape(): FramedRect {
    return this.#change;
  }

  setChangeStyle(
    fill: Fill,
    stroke: Stroke | undefined,
    dataColor: string,
    innerColor: string,
    outerColor: string,
  ): void {
    this.#change.setFill(fill);
    if (stroke) this.#change.setStroke(stroke);
    this.#change.setFrameColors(dataColor, innerColor, outerColor);
  }

  setRangeStyle(fill: Fill, stroke: Stroke | undefined, dataColor: string, outerColor: string): void {
    this.#range?.setFill(fill);
    if (stroke) this.#range?.setStroke(stroke);
    // The range uses the outer color for both lines of its frame, unlike the change, which has a
    // separate inner color.
    this.#range?.setFrameColors(dataColor, outerColor, outerColor);
  }

  setSelected(isSelected: boolean): void {
    for (const shape of this.#getShapes()) shape.setSelected(isSelected);
  }

  showHoverEffect(): void {
    for (const shape of this.#getShapes()) shape.showHoverEffect();
  }

  hideHoverEffect(): void {
    for (const shape of this.#getShapes()) shape.hideHoverEffect();
  }

  getAnimParams(): number[] {
    // Without a range, open and close stand in for low and high, so that the list always has six
    // numbers. If an old item without a range is updated to one with a range, the range grows out
    // of the old change.
    const { x, width, open, close, low = open, high = close } = this.#coords;
    return [x, width, open, close, low, high];
  }

  setAnimParams([x = 0, width = 0, open = 0, close = 0, low = open, high = close]: readonly number[]): void {
    this.#coords = { x, width, open, close, low, high };
    this.#layOut();
  }

  getDisplayAnim(duration: number): Playable {
    return this.getInsertAnim(duration);
  }

  getInsertAnim(duration: number): Playable {
    return growFrom(this, duration, this.#getCollapsedParams());
  }

  getDeleteAnim(duration: number): Playable {
    return shrinkTo(this, duration, this.#getCollapsedParams());
  }

  getUpdateAnim(duration: number, old: ChartCandlestick): Playable {
    return moveFrom(this, duration, old.getAnimParams());
  }

  /**
   * Collapses everything to the middle between open and close. With open at 100 and close at 60,
   * all four values become 80, and each box is one pixel high.
   */
  #getCollapsedParams(): readonly number[] {
    const { x, width, open, close } = this.#coords;
    const middle = (open + close) / 2;
    return [x, width, middle, middle, middle, middle];
  }

  #getShapes(): readonly FramedRect[] {
    return this.#range ? [this.#range, this.#change] : [this.#change];
  }

  #layOut(): void {
    const { x, width, open, close, low, high } = this.#coords;
    this.#change.setBox(createBox(x, width, open, close));
    // After an animation step low and high are set even if there is no range, so the shape has to
    // be checked as well.
    if (low !== undefined && high !== undefined) this.#range?.setBox(createBox(x, widthOfRange(width), low, high));
  }
}
