/*
 * Draws a box plot from lines and polygons and keeps it in step with animation, hover and
 * selection. Layout works as in a vertical chart, with x on the group axis and y on the value
 * axis, and coordinates are swapped for horizontal charts only when a part is placed. Animations
 * pass new coordinates to `setAnimParams`, which lays everything out again. Hover and selection
 * change the borders, whose total width becomes the inset of the box, so they need a new layout
 * too. The outer bounds stay the same, because borders grow inwards.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import type { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Polygon } from '../../../plx/shapes/polygon.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { StyleOption } from '../../axis/axisOptions.ts';
import { isHorizontal } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import type { BoxPlotLook } from '../style/boxPlots.ts';
import { getDataItemGaps, getSelectedInnerColor, getSelectedOuterColor } from '../style/colors.ts';
import { asStyle } from '../style/levels.ts';
import { getSizeInPixels } from '../style/sizes.ts';
import { MIN_BAR_WIDTH_FOR_GAPS } from './bar.ts';
import { growFrom, moveFrom, shrinkTo } from './barAnimations.ts';
import { getRectangleFill } from './fills.ts';
import { applyCustomStyle } from './look.ts';

/** Coordinates on the value axis. The second quartile is the median. */
export interface BoxPlotValues {
  readonly low: number;
  readonly q1: number;
  readonly q2: number;
  readonly q3: number;
  readonly high: number;
}

interface Border {
  readonly color: string;
  readonly width: number;
}

const OUTER_BORDER_WIDTH = 2;
const OUTER_BORDER_WIDTH_HOVER = 1.25;
const INNER_BORDER_WIDTH = 2;

/** Returns an odd number of pixels, so that the whisker is in the middle. At most the width of the box. */
export function getWhiskerEndLength(length: number | string | undefined, boxWidth: number): number {
  // For example, a length of 10 in a box 20 wide gives 2 * floor(9 / 2) + 1 = 9, and a length of
  // 30 is first cut to 20 and gives 19.
  return 2 * Math.floor((Math.min(getSizeInPixels(length, boxWidth), boxWidth) - 1) / 2) + 1;
}

/** Shows the distribution of an item's values, with a box for the middle half and whiskers to the extremes. */
export class ChartBoxAndWhisker extends Container {
  readonly #chart: ChartView;
  readonly #look: BoxPlotLook;
  readonly #isHorizontal: boolean;
  readonly #whisker: Line;
  readonly #whiskerEnds: readonly [low: Line, high: Line];
  readonly #lowerBox: Polygon;
  readonly #upperBox: Polygon;
  readonly #median: Line;
  /** Borders are drawn as boxes behind the actual box, so that they never cover its neighbors. */
  #borders: readonly [outer: Polygon, inner: Polygon] | undefined;
  /**
   * Total width of the visible borders. `#showBorders` sets it, and `#layOut` shrinks the box by
   * it.
   */
  #insetOfBox = 0;
  #x1: number;
  #x2: number;
  #values: BoxPlotValues;
  #isSelected = false;
  #isHovered = false;

  constructor(chart: ChartView, center: number, width: number, values: BoxPlotValues, look: BoxPlotLook) {
    super(chart.getCtx());
    const context = chart.getCtx();
    this.#chart = chart;
    this.#look = look;
    this.#isHorizontal = isHorizontal(chart);
    this.#x1 = center - width / 2;
    // Leaves one pixel free on the far side if the chart has gaps and the box is wide enough. With
    // center 50 and width 20, the box goes from 40 to 59, but with width 8 it keeps its full
    // width.
    this.#x2 = center + width / 2 - (getDataItemGaps(chart) > 0 && width > MIN_BAR_WIDTH_FOR_GAPS ? 1 : 0);
    this.#values = values;
    this.#whisker = new Line(context);
    this.#whiskerEnds = [new Line(context), new Line(context)];
    this.#lowerBox = new Polygon(context);
    this.#upperBox = new Polygon(context);
    this.#median = new Line(context);
    this.#median.setPixelHinting(true);
    // Later children are in front. The whisker is one line from low to high, so the boxes must
    // come after it to cover its middle, and the median must come after the boxes.
    for (const part of [this.#whisker, ...this.#whiskerEnds, this.#lowerBox, this.#upperBox, this.#median]) {
      this.addChild(part);
    }
    this.#applyLook();
    this.#layOut();
    // Needed even without hover or selection, because the look can have a border of its own.
    this.#showBorders();
  }

  getMedianLine(): Line {
    return this.#median;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    if (isSelected === this.#isSelected) return;
    this.#isSelected = isSelected;
    this.#showBorders();
  }

  showHoverEffect(): void {
    if (this.#isHovered) return;
    this.#isHovered = true;
    this.#showBorders();
  }

  hideHoverEffect(): void {
    if (!this.#isHovered) return;
    this.#isHovered = false;
    this.#showBorders();
  }

  /**
   * The order must match `setAnimParams` and `#getCollapsedParams`: both sides first, then the
   * values from low to high.
   */
  getAnimParams(): number[] {
    const { low, q1, q2, q3, high } = this.#values;
    return [this.#x1, this.#x2, low, q1, q2, q3, high];
  }

  setAnimParams([x1 = 0, x2 = 0, low = 0, q1 = 0, q2 = 0, q3 = 0, high = 0]: readonly number[]): void {
    this.#x1 = x1;
    this.#x2 = x2;
    this.#values = { low, q1, q2, q3, high };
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

  /**
   * Starts at the old item's position and with its fills. The fades are added to the same animator
   * as the movement, so that they run together.
   */
  getUpdateAnim(duration: number, old: ChartBoxAndWhisker): Playable {
    const animation = moveFrom(this, duration, old.getAnimParams());
    const pairs = [
      [this.#lowerBox, old.#lowerBox],
      [this.#upperBox, old.#upperBox],
    ] as const;
    for (const [box, oldBox] of pairs) fadeFill(animation, box, oldBox.getFill());
    return animation;
  }

  /**
   * Collapses all five values to the median but keeps the width, so that the item opens from its
   * median line and closes to it.
   */
  #getCollapsedParams(): readonly number[] {
    const { q2 } = this.#values;
    return [this.#x1, this.#x2, q2, q2, q2, q2, q2];
  }

  /**
   * The sides must be set before this runs, because the width decides whether the boxes are big
   * enough for a gradient.
   */
  #applyLook(): void {
    const { q2Color, q3Color, _q2Pattern, _q3Pattern, ...look } = this.#look;
    const width = this.#x2 - this.#x1;
    this.#lowerBox.setFill(getRectangleFill(this.#chart, q2Color, _q2Pattern, width));
    this.#upperBox.setFill(getRectangleFill(this.#chart, q3Color, _q3Pattern, width));
    const styles: readonly (readonly [Line | Polygon, StyleOption | undefined])[] = [
      [this.#whisker, look.whiskerStyle],
      [this.#whiskerEnds[0], look.whiskerEndStyle],
      [this.#whiskerEnds[1], look.whiskerEndStyle],
      [this.#median, look.medianStyle],
      [this.#lowerBox, look.q2Style],
      [this.#upperBox, look.q3Style],
    ];
    for (const [part, style] of styles) applyCustomStyle(part, undefined, asStyle(style));
  }

  #layOut(): void {
    const [x1, x2] = [Math.round(this.#x1), Math.round(this.#x2)];
    const { low, q1, q2, q3, high } = this.#getRoundedValues();
    const length = getWhiskerEndLength(this.#look.whiskerEndLength, this.#x2 - this.#x1);
    // A line one pixel wide is sharp if its center is on half a pixel. Sides at 40 and 59 give
    // floor(49.5) + 0.5 = 49.5. A whisker end of length 9 has a half length of 4.5, so it goes
    // from 45 to 54, on whole pixels.
    const center = Math.floor((x1 + x2) / 2) + 0.5;
    const halfLength = Math.floor(length / 2) + 0.5;
    this.#placeLine(this.#whisker, center, low, center, high);
    this.#placeLine(this.#whiskerEnds[0], center - halfLength, low, center + halfLength, low);
    this.#placeLine(this.#whiskerEnds[1], center - halfLength, high, center + halfLength, high);
    const inset = this.#insetOfBox;
    // The sign makes the inset point into the box in either direction of the value axis. With q1
    // at 200, q3 at 100 and an inset of 4, the edges move to 196 and 104. With q1 at 100 and q3 at
    // 200, they move to 104 and 196. The edges at the median aren't moved, so the two halves still
    // meet.
    const signedInset = Math.sign(q1 - q3) * inset;
    this.#placeBox(this.#lowerBox, x1 + inset, x2 - inset, q1 - signedInset, q2);
    this.#placeBox(this.#upperBox, x1 + inset, x2 - inset, q2, q3 + signedInset);
    this.#placeLine(this.#median, x1 + inset, q2, x2 - inset, q2);
    this.#layOutBorders();
  }

  #getRoundedValues(): BoxPlotValues {
    const { low, q1, q2, q3, high } = this.#values;
    // The defaults are never used, as `map` returns a number for each of the five values. They
    // only satisfy the type checker.
    const [wholeLow = 0, wholeQ1 = 0, wholeQ2 = 0, wholeQ3 = 0, wholeHigh = 0] = [low, q1, q2, q3, high].map(
      Math.round,
    );
    return { low: wholeLow, q1: wholeQ1, q2: wholeQ2, q3: wholeQ3, high: wholeHigh };
  }

  /**
   * Takes x on the group axis and y on the value axis, and swaps them if the chart is horizontal.
   */
  #placeLine(line: Line, x1: number, y1: number, x2: number, y2: number): void {
    const [from, to] = this.#isHorizontal
      ? [
          [y1, x1],
          [y2, x2],
        ]
      : [
          [x1, y1],
          [x2, y2],
        ];
    line
      .setX1(from?.[0] ?? 0)
      .setY1(from?.[1] ?? 0)
      .setX2(to?.[0] ?? 0)
      .setY2(to?.[1] ?? 0);
  }

  /**
   * Lists the corners in order around the box, so that the polygon's edges don't cross.
   */
  #placeBox(box: Polygon, x1: number, x2: number, y1: number, y2: number): void {
    box.setPoints(this.#isHorizontal ? [y1, x1, y1, x2, y2, x2, y2, x1] : [x1, y1, x2, y1, x2, y2, x1, y2]);
  }

  /**
   * Returns the borders from the outside in, at most two. The positions match the polygons in
   * `#borders`, and a missing entry means that its polygon is invisible.
   */
  #getBorders(): readonly (Border | undefined)[] {
    const inner = { color: getSelectedInnerColor(this.#chart), width: INNER_BORDER_WIDTH };
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(this.#look._color);
    if (this.#isSelected) {
      // Hovering a selected item changes the color of its outer border, except in this theme.
      const isPlain = !this.#isHovered || this.getCtx().getThemeBehavior() === 'fernwick';
      const color = isPlain ? getSelectedOuterColor(this.#chart) : hoverColor;
      return [{ color, width: OUTER_BORDER_WIDTH }, inner];
    }
    if (this.#isHovered) return [{ color: hoverColor, width: OUTER_BORDER_WIDTH_HOVER }, inner];
    const { borderColor, borderWidth } = this.#look;
    // The look's own border is only shown while the item is neither selected nor hovered. It uses
    // the outer polygon alone.
    return borderColor ? [{ color: borderColor, width: borderWidth }] : [];
  }

  #showBorders(): void {
    const borders = this.#getBorders();
    // A selected item has an inset of 2 + 2 = 4, and one that is only hovered has 1.25 + 2 = 3.25.
    this.#insetOfBox = borders.reduce((sum, border) => sum + (border?.width ?? 0), 0);
    for (const [index, polygon] of (this.#borders ?? this.#createBorders()).entries()) {
      const color = borders[index]?.color;
      if (color) polygon.setSolidFill(color);
      else polygon.setInvisibleFill();
    }
    // Must come last, because the layout reads the new inset and places the polygons.
    this.#layOut();
  }

  #createBorders(): readonly [Polygon, Polygon] {
    const borders = [new Polygon(this.getCtx()), new Polygon(this.getCtx())] as const;
    // Each border goes directly behind the lower box, so the inner one ends up in front of the
    // outer one, and both are in front of the whiskers. The index is looked up each time because
    // the first insertion shifts it.
    for (const border of borders) this.addChildAt(border, this.getChildIndex(this.#lowerBox));
    this.#borders = borders;
    return borders;
  }

  #layOutBorders(): void {
    // The constructor's first layout runs before the borders exist.
    if (!this.#borders) return;
    const [x1, x2] = [Math.round(this.#x1), Math.round(this.#x2)];
    const { q1, q3 } = this.#getRoundedValues();
    const outerWidth = this.#getBorders()[0]?.width ?? 0;
    for (const [index, border] of this.#borders.entries()) {
      // The outer polygon fills the full bounds and the inner one starts where the outer border
      // ends. While only hovered, the inner polygon is inset by 1.25 and the box by 3.25, which
      // leaves a visible ring of 2.
      const inset = index * outerWidth;
      const signedInset = Math.sign(q1 - q3) * inset;
      this.#placeBox(border, x1 + inset, x2 - inset, q1 - signedInset, q3 + signedInset);
    }
  }
}

function fadeFill(animation: CustomAnimation, box: Polygon, oldFill: Fill | undefined): void {
  const fill = box.getFill();
  // Without two different fills there is nothing to fade.
  if (!fill || !oldFill || fill.equals(oldFill)) return;
  // The new fill was read above as the target, so the old one can now replace it as the start.
  box.setFill(oldFill);
  animation.getAnimator().addProp(Animator.TYPE_FILL, box, box.getFill, box.setFill, fill);
}
