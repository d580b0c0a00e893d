/*
 * Draws a bar of a polar chart as a sector of a ring. Two radii and two angles describe the bar,
 * and `sectorOf` turns them into the sector, both at construction and for each step of an
 * animation. The axis coordinate, the gap and the plot area stay the same throughout.
 */
import type { Playable } from '../../../plx/anim/playable.ts';
import { PolygonUtils } from '../../../plx/geom/polygonUtils.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import type { RingSector } from '../../shapes/ringSector.ts';
import type { ChartView } from '../contract.ts';
import { polarToCartesian } from '../plotCoords.ts';
import { getDataItemGaps } from '../style/colors.ts';
import { growFrom, moveFrom, shrinkTo } from './barAnimations.ts';
import { ChartSelectableWedge } from './selectableWedge.ts';

/**
 * Shorter bars get no gap at their inner end, as it would take up too much of their length.
 */
const MIN_BAR_LENGTH_FOR_GAPS = 4;
/**
 * The gap for a factor of 1 from `getDataItemGaps`.
 */
const MAX_DATA_ITEM_GAP = 3;

/**
 * Coordinates of a bar in a polar chart. `baseline` and `end` are radii, `x1` and `x2` are angles clockwise from the
 * top.
 */
interface PolarBarCoords {
  readonly baseline: number;
  readonly end: number;
  readonly x1: number;
  readonly x2: number;
}

const toDegrees = (radians: number) => (radians * 180) / Math.PI;

function sectorOf(
  { baseline, end, x1, x2 }: PolarBarCoords,
  axisCoord: number,
  gap: number,
  space: Rectangle,
): RingSector {
  const { x: cx, y: cy } = space.getCenter();
  // A bar that starts on the axis has nothing below it to keep apart from. With the axis at 0 and
  // a gap of 3, a bar from 50 to 80 gets an inner radius of 53, and one from 0 to 30 keeps 0.
  const startsOnOtherBar = Math.abs(end - baseline) >= MIN_BAR_LENGTH_FOR_GAPS && baseline !== axisCoord;
  // The radii may come in either order, as may the angles. Angles change from clockwise radians to
  // counterclockwise degrees: for 0 to π / 2, `start` is 360 - 90 + 90 = 360, which is the
  // right-hand side, and an `extent` of 90 leads back to the top.
  return {
    cx,
    cy,
    radius: Math.max(baseline, end),
    innerRadius: Math.min(baseline, end) + (startsOnOtherBar ? gap : 0),
    start: 360 - toDegrees(Math.max(x1, x2)) + 90,
    extent: toDegrees(Math.abs(x2 - x1)),
    gap,
  };
}

export class ChartPolarBar extends ChartSelectableWedge {
  readonly #axisCoord: number;
  readonly #gap: number;
  readonly #space: Rectangle;
  #coords: PolarBarCoords;

  constructor(
    chart: ChartView,
    axisCoord: number,
    baseline: number,
    end: number,
    x1: number,
    x2: number,
    space: Rectangle,
  ) {
    const gap = getDataItemGaps(chart) * MAX_DATA_ITEM_GAP;
    super(chart.getCtx(), sectorOf({ baseline, end, x1, x2 }, axisCoord, gap, space));
    this.#axisCoord = axisCoord;
    this.#gap = gap;
    this.#space = space.clone();
    this.#coords = { baseline, end, x1, x2 };
  }

  getAnimParams(): number[] {
    const { baseline, end, x1, x2 } = this.#coords;
    return [baseline, end, x1, x2];
  }

  /**
   * Takes the numbers in the order of `getAnimParams`. Missing ones count as 0.
   */
  setAnimParams([baseline = 0, end = 0, x1 = 0, x2 = 0]: readonly number[]): void {
    this.#coords = { baseline, end, x1, x2 };
    this.setSector(sectorOf(this.#coords, this.#axisCoord, this.#gap, this.#space));
  }

  getPrimaryFill(): Fill | undefined {
    return this.getFill();
  }

  getDisplayAnim(duration: number): Playable {
    // Starts with no length and no angle, so the bar unfolds from the top of the circle as well as
    // outwards from the axis.
    return moveFrom(this, duration, [this.#axisCoord, this.#axisCoord, 0, 0]);
  }

  getInsertAnim(duration: number): Playable {
    return growFrom(this, duration, this.#getCollapsedParams());
  }

  getDeleteAnim(duration: number): Playable {
    return shrinkTo(this, duration, this.#getCollapsedParams());
  }

  getBoundingBox(): Rectangle {
    // Uses the plain coordinates, so the gap at the inner end doesn't make the box smaller.
    const { baseline, end, x1, x2 } = this.#coords;
    const corners = [x1, x2].flatMap((angle) =>
      [baseline, end].map((radius) => polarToCartesian(radius, angle, this.#space)),
    );
    return PolygonUtils.getDimensions(corners.flatMap(({ x, y }) => [x, y]));
  }

  getOriginalBarSize(): number {
    return this.getBoundingBox().w;
  }

  #getCollapsedParams(): readonly number[] {
    // Both radii are the baseline, while the angles are kept. An inserted or deleted bar therefore
    // changes only in length.
    const { baseline, x1, x2 } = this.#coords;
    return [baseline, baseline, x1, x2];
  }
}
