/*
 * Draws the marker of a range as two circles with a waist between them, and keeps its path in step
 * with the two ends while they are animated. A marker is either visible or invisible for its whole
 * life. A visible one leaves hovering and selection to `Path`. An invisible one keeps the same two
 * flags but paints itself through `#showHidden`, with a hover stroke that `setStyleProperties` has
 * to create first.
 */
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Context } from '../../../plx/scene/context.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { PlotPoint } from '../contract.ts';
import { createHoverStroke, paintHidden } from './chartMarker.ts';

/** Half of the angle that the waist takes up on each circle. */
const WAIST_ANGLE = Math.PI / 8;

/** Returns the path data of two circles, one at each end of the range, joined by a waist. */
export function drawRangeMarker(low: PlotPoint, high: PlotPoint, size: number): string {
  const radius = size / 2;
  const angle = Math.atan2(high.y - low.y, high.x - low.x);
  // Side 1 gives the point in the direction of the angle, and side -1 the opposite one. The waist
  // thus leaves the low circle towards the high one, and meets the high circle on the side that
  // faces the low one.
  const pointOnCircle = ({ x, y }: PlotPoint, pointAngle: number, side: 1 | -1): readonly [number, number] => [
    x + side * radius * Math.cos(pointAngle),
    y + side * radius * Math.sin(pointAngle),
  ];
  // Each arc goes the long way round, over 2 * (π - π / 8) or 315 degrees, and leaves out the 45
  // degrees where the waist is attached.
  const arc = (to: readonly [number, number]) =>
    PathUtils.arcTo(radius, radius, 2 * (Math.PI - WAIST_ANGLE), 1, to[0], to[1]);
  // For a size of 10, a low end at (0, 0) and a high end at (0, -50), the path starts near (1.91,
  // -4.62) and circles to (-1.91, -4.62). A line leads up to (-1.91, -45.38), the second arc ends
  // at (1.91, -45.38), and `Z` draws the other side of the waist.
  return [
    PathUtils.moveTo(...pointOnCircle(low, angle + WAIST_ANGLE, 1)),
    arc(pointOnCircle(low, angle - WAIST_ANGLE, 1)),
    PathUtils.lineTo(...pointOnCircle(high, angle + WAIST_ANGLE, -1)),
    arc(pointOnCircle(high, angle - WAIST_ANGLE, -1)),
    'Z',
  ].join('');
}

/** Marker of an item that ranges from a low to a high value. */
export class ChartRangeMarker extends Path {
  readonly #size: number;
  readonly #isInvisible: boolean;
  #low: PlotPoint;
  #high: PlotPoint;
  #dataColor = '#000000';
  /**
   * Stays undefined for a visible marker, whose hover strokes are handed to `Path`.
   */
  #hoverStroke: Stroke | undefined;

  constructor(
    context: Context,
    x1: number,
    y1: number,
    x2: number,
    y2: number,
    markerSize: number,
    isInvisible: boolean,
  ) {
    const [low, high] = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ];
    super(context, drawRangeMarker(low, high, markerSize));
    this.#size = markerSize;
    this.#isInvisible = isInvisible;
    this.#low = low;
    this.#high = high;
  }

  setStyleProperties(
    fill: Fill,
    stroke: Stroke | undefined,
    dataColor: string,
    innerColor: string,
    outerColor: string,
  ): void {
    this.#dataColor = dataColor;
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(dataColor);
    // An invisible marker ignores `fill`, `stroke` and the inner and outer colors. It needs just
    // the hover stroke, without which hovering would pass undefined to `paintHidden`.
    if (this.#isInvisible) {
      this.setInvisibleFill();
      this.#hoverStroke = createHoverStroke(hoverColor);
      return;
    }
    this.setFill(fill);
    this.setStroke(stroke);
    this.setHoverStroke(new Stroke(innerColor, 1, 1), new Stroke(hoverColor, 1, 3.5));
    this.setSelectedStroke(new Stroke(innerColor, 1, 1.5), new Stroke(outerColor, 1, 4.5));
    this.setSelectedHoverStroke(new Stroke(innerColor, 1, 1.5), new Stroke(hoverColor, 1, 4.5));
  }

  getDataColor(): string {
    return this.#dataColor;
  }

  isInvisible(): boolean {
    return this.#isInvisible;
  }

  override showHoverEffect(): void {
    // Changes one flag and passes the other on as it is, so a selected marker stays selected while
    // the pointer enters and leaves.
    if (this.#isInvisible) this.#showHidden(true, this.IsSelected);
    else super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    if (this.#isInvisible) this.#showHidden(false, this.IsSelected);
    else super.hideHoverEffect();
  }

  override setSelected(isSelected: boolean): void {
    if (this.#isInvisible) this.#showHidden(this.IsShowingHoverEffect, isSelected);
    else super.setSelected(isSelected);
  }

  override UpdateSelectionEffect(): void {
    // `#showHidden` has already painted an invisible marker, so the effect of the superclass must
    // not be applied on top.
    if (!this.#isInvisible) super.UpdateSelectionEffect();
  }

  getAnimParams(): number[] {
    return [this.#low.x, this.#low.y, this.#high.x, this.#high.y];
  }

  /**
   * Expects the order of `getAnimParams`. The path is rebuilt with the original size, so the
   * circles move without being scaled.
   */
  setAnimParams([x1 = 0, y1 = 0, x2 = 0, y2 = 0]: readonly number[]): void {
    this.#low = { x: x1, y: y1 };
    this.#high = { x: x2, y: y2 };
    this.setCmds(drawRangeMarker(this.#low, this.#high, this.#size));
  }

  getBoundingBox(): Rectangle {
    // With a size of 10 and ends at (0, 0) and (0, -50), the union starts at (-5, -55) and
    // measures 10 by 60.
    return this.getBoundingBox1().getUnion(this.getBoundingBox2());
  }

  /** Returns the bounds of the low end. */
  getBoundingBox1(): Rectangle {
    return this.#boxAround(this.#low);
  }

  /** Returns the bounds of the high end. */
  getBoundingBox2(): Rectangle {
    return this.#boxAround(this.#high);
  }

  #boxAround({ x, y }: PlotPoint): Rectangle {
    return new Rectangle(x - this.#size / 2, y - this.#size / 2, this.#size, this.#size);
  }

  #showHidden(isHovered: boolean, isSelected: boolean): void {
    // Both flags must be stored, because the next call reads the one that it doesn't change.
    this.IsShowingHoverEffect = isHovered;
    this.IsSelected = isSelected;
    paintHidden(this, isSelected, isHovered ? this.#hoverStroke : undefined);
  }
}
